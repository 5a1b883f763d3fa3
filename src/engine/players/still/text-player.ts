import type { PlayerContext, PlayerEvents, SlidePlayer } from '../protocol';
import { createTextOverlayElement } from './text-overlay';

/**
 * Draws a slide's words over what another player shows, and leaves all the rest to that player. The words keep within
 * the picture's own shape, however it is fitted: never in the bars beside it.
 */
export function createTextPlayer({ container }: Pick<PlayerContext, 'container'>, base: SlidePlayer): SlidePlayer {
  const stage = document.createElement('div');
  Object.assign(stage.style, {
    position: 'absolute',
    inset: '0',
    zIndex: '10',
    pointerEvents: 'none',
    containerType: 'size',
  });
  const box = document.createElement('div');
  box.className = 'playback-text-fit';
  Object.assign(box.style, {
    position: 'absolute',
    inset: '0',
    margin: 'auto',
    width: '100%',
    height: '100%',
    overflow: 'hidden',
    containerType: 'inline-size',
  });
  stage.append(box);
  let tornDown = false;

  function fitTo({ width, height }: PlayerEvents['firstFrame'][0]) {
    // A drawing without a size of its own fills the slide.
    if (!width || !height) return;
    box.style.width = `min(100cqw, ${width / height} * 100cqh)`;
    box.style.height = `min(100cqh, ${height / width} * 100cqw)`;
  }

  base.on('firstFrame', fitTo);

  return {
    ...base,
    async prepare(slide, context) {
      await base.prepare(slide, context);
      const words = createTextOverlayElement(slide);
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
