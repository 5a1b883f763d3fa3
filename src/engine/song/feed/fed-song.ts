import type { Log } from '../../../shared/log';
import { reasonOf } from '../../../shared/log';
import { VOCAL_GROUP_ID } from '../../../shared/songs/slide/simple-controls';
import { pieceAudio } from '../pieces/piece-audio';
import type { StemStep } from '../pieces/stem-piece';
import { type Planes, silence } from '../planes';
import { closeMixFiles, type MixFiles } from '../stems/mix-files';

/** The open files of a song, as the deck is fed from them. */
export interface FedSong extends Pick<MixFiles, 'rate'> {
  /** What every stem plays, in the deck's order. A stem that can't be read is silent, which is told once. */
  read(step: StemStep): Promise<Planes[]>;
  /** Whatever is still being read then comes to nothing, which is no fault. */
  close(): void;
}

export function createFedSong(songId: string, mix: MixFiles, log: Log): FedSong {
  const { stems, files, rate } = mix;
  const told = new Set<string>();
  let closed = false;

  async function readStem(index: number, { band, vocals }: StemStep): Promise<Planes> {
    const stem = stems[index];
    const file = files[index];
    const piece = stem?.group === VOCAL_GROUP_ID ? vocals : band;
    if (!stem || !file) return silence(1, piece.count);
    try {
      return await pieceAudio(piece, file);
    } catch (failure) {
      if (!closed && !told.has(stem.file))
        log.warn('engine.song.read-failed', { songId, file: stem.file, reason: reasonOf(failure) });
      told.add(stem.file);
      return silence(file.channelCount, piece.count);
    }
  }

  return {
    rate,
    read: (step) => Promise.all(stems.map((_, index) => readStem(index, step))),
    close() {
      closed = true;
      closeMixFiles(mix);
    },
  };
}
