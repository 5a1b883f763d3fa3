/*
 * Runs a real output engine through a show whose slides repeat in a cycle of five kinds, from a
 * still image to a group child. `playSlides` picks each slide by its place, and `show` enters or
 * leaves the group, loads or crossfades, and then starts playback. The count of slides shown lives
 * as long as the show, so a second call goes on where the first ended.
 */
import type { PlayableSlide } from '../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { sharedBackgroundOf } from '../group-layer';
import { openOutputEngine, wait } from './output-engine';

/** An output window's engine, with slides of every kind. */
export function openShow() {
  const { engine, groupBackground } = openOutputEngine();
  let shown = 0;

  /** The group goes first, as the session's client has it. */
  function enterGroup(slide: PlayableSlide, landsInSec: number) {
    const shared = sharedBackgroundOf(slide);
    if (shared) engine.enterGroup(shared.key, groupBackground(shared), slide);
    else if (landsInSec > 0) void engine.exitGroup(landsInSec);
  }

  async function show(slide: PlayableSlide) {
    // Places 3, 7, 11 and so on overlap by 0.1 seconds; the others are loaded without a crossfade.
    const overlapSec = shown % 4 === 3 ? 0.1 : 0;
    enterGroup(slide, overlapSec);
    if (overlapSec > 0) {
      const fades = { overlapDuration: overlapSec, fadeInDuration: null, fadeOutDuration: null };
      await engine.crossfadeTo(slide, slide.id, { type: 'crossfade', ...fades, autoPadConfig: null });
    } else await engine.load(slide, slide.id);
    void engine.play();
    await wait(20);
  }

  return {
    /** Every fourth slide comes in a crossfade, and every third is told ahead. */
    async playSlides(count: number) {
      // `last` is fixed at the start because `shown` grows: after 10 slides, a call for 5 plays
      // places 10 to 14.
      for (const last = shown + count; shown < last; shown += 1) {
        // At places 0, 3, 6 and so on the next slide is preloaded before this one is shown, and
        // nobody waits for it.
        if (shown % 3 === 0) void engine.preload(slideAt(shown + 1), String(shown));
        await show(slideAt(shown));
      }
      await wait(200);
    },
  };
}

function slideAt(place: number): PlayableSlide {
  const film = `${location.origin}/film.mp4`;
  const tone = `${location.origin}/tone.wav`;
  const bed = { fileId: 'tone', mediaUrl: tone, title: null, volume: 1, crossfadeSeconds: 1, key: null };
  const moving = { type: 'video', mediaUrl: film, color: null, fit: null, loopCrossfade: 1 } as const;
  const groupBackground = { visual: { ...moving, title: null, thumbnailUrl: null }, audio: bed };
  const kinds: Partial<PlayableSlide>[] = [
    { mediaType: 'image', mediaUrl: 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>', textContent: 'Hi' },
    { mediaType: 'video', mediaUrl: film, loop: true, loopCrossfade: 0.5 },
    { audioBackground: { mediaUrl: tone, title: null, fileId: 'tone' }, ccliOverlayText: 'CCLI # 1' },
    {
      mediaType: 'audio',
      mediaUrl: tone,
      keyOffset: 2,
      audioBackdrop: { kind: 'video', mediaUrl: film, loopCrossfadeSec: 0, fileId: 'film' },
    },
    { isGroupChild: true, groupId: 'group', volume: 0, groupBackground },
  ];
  // Place 7 gives `slide-7` with the kind at index 2, the one with an audio background. Ids don't
  // repeat within a show, although kinds do.
  return preparedSlide({ id: `slide-${place}`, ...kinds[place % kinds.length] });
}
