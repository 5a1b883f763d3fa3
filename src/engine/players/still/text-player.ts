/*
 * Wraps a base player: the words wait until its prepare has finished, then lie over its picture in
 * a box that is fitted anew to each size reported with firstFrame.
 */
import { type PictureSize, textBoxStyle, textStageStyle } from '../../../shared/slides/look/text-overlay';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createTextOverlayElement } from './text-overlay';

/** Draws a slide's words over what another player shows, and leaves all the rest to that player. */
export function createTextPlayer({ container }: Pick<PlayerContext, 'container'>, base: SlidePlayer): SlidePlayer {
  const stage = document.createElement('div');
  Object.assign(stage.style, textStageStyle, { zIndex: '10' });
  const box = document.createElement('div');
  box.className = 'playback-text-fit';
  const fitTo = (picture: PictureSize | null) => Object.assign(box.style, textBoxStyle(picture));
  fitTo(null);
  stage.append(box);
  let tornDown = false;

  base.on('firstFrame', fitTo);

  return {
    ...base,
    async prepare(slide, context) {
      await base.prepare(slide, context);
      const words = createTextOverlayElement(slide);
      // A teardown may come while the base still prepares: without this check, the stage would be
      // appended after its removal and stay in the container.
      if (!words || tornDown) return;
      box.append(words);
      container.append(stage);
    },
    teardown() {
      tornDown = true;
      stage.remove();
      base.teardown();
    },
  };
}
