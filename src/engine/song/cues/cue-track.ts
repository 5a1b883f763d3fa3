import type { StemPiece } from '../pieces/stem-piece';
import type { CueEvent, CueSounds } from './cue-event';
import { type CuePlay, cuePlan } from './cue-plan';
import type { CueSoundLibrary } from './cue-sounds';
import { type CuePlanes, renderCues, silentCuePlanes } from './render-cues';

/** One song's click and calls beside its stems, a step at a time. */
export interface CueTrack {
  /** Takes the sounds at the rate at which the song's recording is read; answers the files that couldn't be read. */
  load(library: CueSoundLibrary, sampleRate: number): Promise<readonly string[]>;
  /** Silent until the next load. */
  clear(): void;
  /** What sounds while the band plays its piece from `fromPlanSec` on; null lies outside the plan, where nothing does. */
  planes(band: StemPiece, fromPlanSec: number | null, play: CuePlay): CuePlanes;
}

export function createCueTrack(): CueTrack {
  let sounds: CueSounds | null = null;
  let planned: { play: CuePlay; sounds: CueSounds; events: CueEvent[] } | null = null;
  let reads = 0;

  function clear() {
    reads += 1;
    sounds = null;
    planned = null;
  }

  function eventsOf(play: CuePlay, sounds: CueSounds): CueEvent[] {
    if (planned?.sounds !== sounds || !samePlay(planned.play, play)) {
      // The items are the caller's own set, which may change.
      planned = { play: { ...play, padAfter: new Set(play.padAfter) }, sounds, events: cuePlan(play, sounds) };
    }
    return planned.events;
  }

  return {
    async load(library, sampleRate) {
      clear();
      const read = reads;
      const answer = await library.at(sampleRate);
      if (read === reads) sounds = answer.sounds;
      return answer.unread;
    },
    clear,
    planes(band, fromPlanSec, play) {
      if (!sounds || fromPlanSec === null) return silentCuePlanes(band);
      return renderCues(eventsOf(play, sounds), fromPlanSec, band, sounds, play.tempoRate);
    },
  };
}

/** A plan and a count are made anew whenever they change. */
function samePlay(a: CuePlay, b: CuePlay): boolean {
  return (
    a.plan === b.plan &&
    a.countIn === b.countIn &&
    a.tempoRate === b.tempoRate &&
    a.padAfter.size === b.padAfter.size &&
    [...a.padAfter].every((itemId) => b.padAfter.has(itemId))
  );
}
