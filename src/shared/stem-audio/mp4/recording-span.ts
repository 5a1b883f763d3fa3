import { StemFileError } from '../byte-source';
import { textAt } from '../bytes';
import { type Box, child, children, entryCount, fieldsOf } from './boxes';

/** Where the recording lies among the frames that its packets decode to. */
export interface RecordingSpan {
  /** Decoded frames before the recording's first. */
  readonly priming: number;
  /** The recording's frames. */
  readonly length: number;
}

interface TrackTiming {
  readonly movieTimescale: number;
  readonly mediaTimescale: number;
  readonly sampleRate: number;
  readonly decodedFrames: number;
}

/** The span that the track's edit list gives, else the iTunes gapless tag, else every decoded frame. */
export function recordingSpan(moov: Box, trak: Box, timing: TrackTiming): RecordingSpan {
  // A length of 0 says nothing of the recording's end.
  const { priming, length } = editList(trak, timing) ?? iTunSMPB(moov) ?? { priming: 0, length: 0 };
  const available = timing.decodedFrames - priming;
  if (available < 0) throw new StemFileError(`the recording begins past its ${timing.decodedFrames} frames`);
  return { priming, length: length > 0 ? Math.min(length, available) : available };
}

/** The first edit that plays some of the media; the empty ones before it only delay the track. */
function editList(trak: Box, { movieTimescale, mediaTimescale, sampleRate }: TrackTiming): RecordingSpan | null {
  const edts = child(trak, 'edts');
  const elst = edts && child(edts, 'elst');
  if (!elst) return null;

  const fields = fieldsOf(elst);
  const wide = fields.getUint8(0) === 1;
  const entryBytes = wide ? 20 : 12;
  const end = 8 + entryCount(fields, 8, entryBytes) * entryBytes;
  for (let at = 8; at < end; at += entryBytes) {
    const duration = wide ? Number(fields.getBigUint64(at)) : fields.getUint32(at);
    const mediaTime = wide ? Number(fields.getBigInt64(at + 8)) : fields.getInt32(at + 4);
    if (mediaTime < 0) continue;
    if (mediaTimescale === 0) throw new StemFileError('an edit list without a media timescale');
    return {
      priming: Math.round((mediaTime * sampleRate) / mediaTimescale),
      length: movieTimescale > 0 ? Math.round((duration * sampleRate) / movieTimescale) : 0,
    };
  }
  return null;
}

/** The gapless tag: hexadecimal numbers, of which the second is the priming and the fourth the length. */
function iTunSMPB(moov: Box): RecordingSpan | null {
  const udta = child(moov, 'udta');
  const meta = udta && child(udta, 'meta');
  if (!meta) return null;
  // QuickTime's "meta" begins with its "hdlr" box, the standard's with a version and flags.
  const ilst = child(meta, 'ilst', textAt(fieldsOf(meta), 4) === 'hdlr' ? 0 : 4);
  if (!ilst) return null;

  for (const item of children(ilst, '----')) {
    const name = child(item, 'name');
    const data = child(item, 'data');
    // One character more than the name has, so that a longer one differs.
    if (!name || !data || textAt(fieldsOf(name), 4, 9) !== 'iTunSMPB') continue;
    // The whole tag has some 110 characters.
    const numbers = textAt(fieldsOf(data), 8, 256).trim().split(/\s+/);
    const priming = Number.parseInt(numbers[1] ?? '', 16);
    const length = Number.parseInt(numbers[3] ?? '', 16);
    if (priming >= 0 && length >= 0) return { priming, length };
  }
  return null;
}
