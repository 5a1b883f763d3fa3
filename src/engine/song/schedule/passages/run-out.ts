import { silenceOf } from '../../pieces/opening-run';
import type { RecordedSong } from '../recorded-song';
import { ending } from './envelopes';
import { lastSinging } from './last-singing';
import type { Passage, PassageParts } from './passage';
import { tailsFrom } from './tails';

const RUN_OUT_DB = -30;

/** The last item of a plan that doesn't end on End: the band plays on past its bar line while it fades. */
export function runOut(song: RecordedSong, passage: Passage, runOutEnd: number): PassageParts {
  const { item, cursor, at, fadeIn } = passage;
  const sec = (runOutEnd - item.end) / song.sampleRate;
  const { pieces, ringEnd } = lastSinging(song, passage);
  const outAt = Math.max(cursor, item.end);
  // Started inside the run-out, nobody has heard the note begin.
  const rings = ringEnd !== null && !(fadeIn && cursor > item.end);
  const release = { leave: item.end, cutAt: null, tailEnd: Math.min(ringEnd ?? 0, runOutEnd) };
  return {
    band: ending(song, passage, runOutEnd, { kind: 'down', sec, db: RUN_OUT_DB, closeSec: sec / 4 }),
    vocals: [...pieces, ...silenceOf(runOutEnd - outAt)],
    tails: rings ? tailsFrom(at + (outAt - cursor), outAt, release) : [],
    bodyEnd: item.end,
    goesOnFrom: null,
    ringOut: [],
  };
}
