import { envelopeSec, type PadEnvelope } from '../../pads/envelope';
import type { StemPiece } from '../../pieces/stem-piece';
import { body } from '../body';
import type { RecordedSong } from '../recorded-song';
import type { Passage } from './passage';

/** The recording from one frame to another, under an envelope that begins at a third. */
export function shaped(
  { sampleRate }: RecordedSong,
  start: number,
  end: number,
  envelope: PadEnvelope,
  envelopeStart: number,
): StemPiece[] {
  if (end <= start) return [];
  const secondAt = (frame: number) => (frame - envelopeStart) / sampleRate;
  return [{ kind: 'shaped', start, count: end - start, from: secondAt(start), to: secondAt(end), envelope }];
}

/** The passage up to a frame, going as the envelope does; from within the envelope, as it stands then. */
export function ending(
  song: RecordedSong,
  { cursor, fadeIn }: Passage,
  end: number,
  envelope: PadEnvelope,
): StemPiece[] {
  const envelopeStart = end - Math.trunc(envelopeSec(envelope) * song.sampleRate);
  const start = Math.max(cursor, envelopeStart);
  return [...body(cursor, start, { fadeIn }), ...shaped(song, start, end, envelope, envelopeStart)];
}
