import type { PadEnvelope } from '../../pads/envelope';
import type { StemStep } from '../../pieces/stem-piece';
import { body } from '../body';
import type { RecordedSong } from '../recorded-song';
import { ending } from './envelopes';
import { lastSinging } from './last-singing';
import type { Passage, PassageParts } from './passage';

/** The item that a pad follows: the band falls into the pad, and a note held at the bar line rings on over it. */
export function intoPad(song: RecordedSong, passage: Passage, fall: PadEnvelope | null): PassageParts {
  const { item, cursor, fadeIn } = passage;
  const close = fall?.kind === 'down' ? Math.max(1, Math.trunc(fall.closeSec * song.sampleRate)) : undefined;
  const { pieces, ringEnd } = lastSinging(song, passage, close);
  return {
    band: fall ? ending(song, passage, item.end, fall) : body(cursor, item.end, { fadeIn, fadeOut: true }),
    vocals: pieces,
    tails: [],
    bodyEnd: item.end,
    goesOnFrom: null,
    ringOut: ringEnd === null ? [] : [ringOutStep(item.end, ringEnd - item.end)],
  };
}

function ringOutStep(outStart: number, count: number): StemStep {
  return {
    band: { kind: 'silence', count },
    vocals: { kind: 'overlap', outStart, inStart: null, count, tailFrom: 0, tailTo: 1 },
  };
}
