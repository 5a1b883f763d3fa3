import { fallingLevel, risingLevel } from '../../../shared/timing/equal-power';
import { type Planes, silence } from '../planes';
import type { StemFile } from '../stems/stem-file';
import { between, pieceLevel, type StemPiece } from './stem-piece';

/** The sound of a piece of one stem, as many frames as it counts. Rejects when the stem can't be read. */
export async function pieceAudio(piece: StemPiece, file: StemFile): Promise<Planes> {
  const { count } = piece;
  switch (piece.kind) {
    case 'silence':
      return silence(file.channelCount, count);
    case 'segment':
      return file.read(piece.start, count);
    case 'join': {
      const [outgoing, incoming] = await Promise.all([
        file.read(piece.outStart, count),
        file.read(piece.inStart, count),
      ]);
      return sum(under(outgoing, fallingLevel), under(incoming, risingLevel));
    }
    case 'overlap': {
      const { inStart, tailFrom, tailTo } = piece;
      const [note, rest] = await Promise.all([
        file.read(piece.outStart, count),
        inStart === null ? null : file.read(inStart, count),
      ]);
      const dying = under(note, (progress) => fallingLevel(between(tailFrom, tailTo, progress)));
      return rest ? sum(dying, rest) : dying;
    }
    default:
      return under(await file.read(piece.start, count), (progress) => pieceLevel(piece, progress));
  }
}

/** Puts the sound under a level, in place: 0 is the progress of its first frame, 1 of its last. */
function under(planes: Planes, levelAt: (progress: number) => number): Planes {
  const count = planes[0]?.length ?? 0;
  const lastFrame = Math.max(1, count - 1);
  for (let frame = 0; frame < count; frame += 1) {
    const level = levelAt(frame / lastFrame);
    for (const plane of planes) plane[frame] = (plane[frame] ?? 0) * level;
  }
  return planes;
}

/** Adds the second sound to the first, in place. */
function sum(planes: Planes, others: Planes): Planes {
  for (const [channel, plane] of planes.entries()) {
    const other = others[channel];
    for (let frame = 0; frame < plane.length; frame += 1) plane[frame] = (plane[frame] ?? 0) + (other?.[frame] ?? 0);
  }
  return planes;
}
