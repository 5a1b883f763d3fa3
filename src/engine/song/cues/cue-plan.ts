import {
  barGridBeat,
  barSec,
  beatsInBar,
  EDGE_TOLERANCE_SEC,
  firstBar,
  gridBeatAtSec,
  gridBeatSec,
  msPerGridBeat,
  nearestBar,
} from '../../../shared/songs/beats/beat-grid';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { Entry, Plan } from '../../../shared/songs/plan/song-plan';
import type { CountIn } from './count-in';
import type { ClickTone, CueEvent, CueSounds } from './cue-event';
import { countWord, sectionWords } from './cue-words';

/** One play of a song, as far as its cues depend on it. */
export interface CuePlay {
  readonly song: SongPackage;
  readonly plan: Plan;
  /** The items that a pad follows in this play. */
  readonly padAfter: ReadonlySet<string>;
  readonly countIn: CountIn | null;
  /** A multiple of the recorded speed. */
  readonly tempoRate: number;
}

/** A number may be said this much, in real time, before the section's name is over. */
const COUNT_GRACE_SEC = 0.01;

/** Every click and call of a play, in time order; none for a song without a beat grid. */
export function cuePlan({ song, plan, padAfter, countIn, tempoRate }: CuePlay, sounds: CueSounds): CueEvent[] {
  if (!msPerGridBeat(song.bpm, song.timeSignature.label)) return [];
  // The recording is read faster than it was played, so a sound of unchanged length covers more of the plan.
  const wordSec = (word: string) => {
    const samples = sounds.words.get(word);
    return samples ? (samples.length * tempoRate) / sounds.sampleRate : null;
  };
  return [
    ...(countIn?.events ?? []),
    ...clicks(song, plan),
    ...calls(song, plan, padAfter, wordSec, COUNT_GRACE_SEC * tempoRate),
  ].sort((a, b) => a.planSec - b.planSec);
}

/** A click on every grid beat that the band plays; the lead-in and the run-out have none. */
export function clicks(song: SongPackage, { entries }: Plan): CueEvent[] {
  const leadIn = song.preRollBeats ?? 0;
  const measured = new Map(song.cues.click.measured.map(({ gridBeat, tone }) => [beatKey(gridBeat), tone]));
  const toneOf = (beat: number): ClickTone =>
    measured.get(beatKey(beat)) ?? (nearestBar(song, beat).onDownbeat ? 'high' : 'low');

  return entries.flatMap(({ recordingStartSec, planStartSec, durationSec }) => {
    const endSec = recordingStartSec + durationSec - EDGE_TOLERANCE_SEC;
    const firstHeard = gridBeatAtSec(song, recordingStartSec - EDGE_TOLERANCE_SEC);
    const events: CueEvent[] = [];
    for (let beat = leadIn + Math.max(0, Math.ceil(firstHeard - leadIn)); ; beat += 1) {
      const beatSec = gridBeatSec(song, beat);
      if (!(beatSec < endSec)) return events;
      events.push({ planSec: planStartSec + (beatSec - recordingStartSec), sound: { click: toneOf(beat) } });
    }
  });
}

/**
 * The name of each section in the bar before it, and that bar's numbers once the name is over. `wordSec` answers how much
 * of the plan a word covers, null for one that the voice lacks.
 */
export function calls(
  song: SongPackage,
  { entries }: Plan,
  padAfter: ReadonlySet<string>,
  wordSec: (word: string) => number | null,
  graceSec: number,
): CueEvent[] {
  const types = new Map(song.sections.map(({ id, type }) => [id, type]));

  function callInto(entry: Entry, previous: Entry): CueEvent[] {
    // Nobody knows how long a pad holds.
    if (padAfter.has(previous.itemId)) return [];
    const word = sectionWords(types.get(entry.sectionId) ?? '', types.get(previous.sectionId) ?? '').find(
      (candidate) => wordSec(candidate) !== null,
    );
    const beats = lastBarBeats(song, previous, entry.planStartSec);
    const calledAt = beats[0];
    if (word === undefined || calledAt === undefined || calledAt < previous.planStartSec - EDGE_TOLERANCE_SEC)
      return [];

    const namedUntil = calledAt + (wordSec(word) ?? 0);
    const numbers = beats.flatMap((planSec, index) => {
      const number = countWord(index + 1, song.timeSignature.gridBeatsPerBar);
      const isSaid = index > 0 && planSec + graceSec >= namedUntil && wordSec(number) !== null;
      return isSaid ? [{ planSec, sound: { word: number } }] : [];
    });
    return [{ planSec: calledAt, sound: { word } }, ...numbers];
  }

  return entries.flatMap((entry, index) => {
    const previous = entries[index - 1];
    return previous ? callInto(entry, previous) : [];
  });
}

/** When each beat of an item's last recorded bar is heard, the item ending at `endPlanSec`. */
function lastBarBeats(song: SongPackage, { recordingStartSec, durationSec }: Entry, endPlanSec: number): number[] {
  const line = nearestBar(song, gridBeatAtSec(song, recordingStartSec + durationSec)).bar;
  const bar = line - 1;
  if (bar < firstBar(song)) return [];
  const downbeat = barGridBeat(song, bar);
  const lineSec = barSec(song, line);
  return Array.from(
    { length: beatsInBar(song, bar) },
    (_, beat) => endPlanSec - (lineSec - gridBeatSec(song, downbeat + beat)),
  );
}

function beatKey(gridBeat: number): number {
  return Math.round(gridBeat * 1000);
}
