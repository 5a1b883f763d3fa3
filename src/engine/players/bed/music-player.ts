import type { PlayerFactory, SlidePlayer } from '../protocol';
import { bedOfSlide } from './bed';
import { type BedPlayer, createBedPlayer } from './bed-player';

/** Has a slide with music of its own play it; the picture's own sound gives way to it. */
export function withOwnMusic(picture: PlayerFactory): PlayerFactory {
  return (context, slide) => {
    const bed = bedOfSlide(slide);
    if (!bed || context.host.muted) return picture(context, slide);
    const silent = { ...context, host: { ...context.host, muted: true } };
    return createMusicPlayer(picture(silent, slide), createBedPlayer(context, bed));
  };
}

/** Plays a picture over its music. The slide lasts as long as the picture: the music has no end. */
function createMusicPlayer(picture: SlidePlayer, bed: BedPlayer): SlidePlayer {
  return {
    ...picture,
    async prepare(slide, context) {
      await Promise.all([picture.prepare(slide, context), bed.prepare(slide, context)]);
    },
    async preload() {
      await Promise.all([picture.preload(), bed.preload()]);
    },
    async start(atSec) {
      await Promise.all([picture.start(atSec), bed.start()]);
    },
    pause() {
      picture.pause();
      bed.pause();
    },
    resume() {
      picture.resume();
      bed.resume();
    },
    stop() {
      picture.stop();
      bed.stop();
    },
    teardown() {
      picture.teardown();
      bed.teardown();
    },
    levelFader: bed.levelFader,
    setPlacement: bed.setPlacement,
  };
}
