import type { SongMix } from '../../../shared/playback/song-on-air';
import type { ArrangementMix } from '../../../shared/songs/mix/channels';
import { mixNotes, notesInOrder } from '../../../shared/songs/mix/mix-notes';

/** Tells the log what the operator does to a song's mix: a run of changes in one line, each channel as it was left. */
export interface MixLog {
  /** Changes are another song's from now on. */
  songLoading(songId: string, mix: SongMix): void;
  changed(from: ArrangementMix, to: ArrangementMix): void;
  /** Writes what has been noted without waiting for more. */
  flush(): void;
}

export interface MixLine {
  readonly songId: string | null;
  readonly mix: SongMix;
  readonly changes: readonly string[];
}

const SETTLE_MS = 700;

export function createMixLog(write: (line: MixLine) => void): MixLog {
  let song: Omit<MixLine, 'changes'> = { songId: null, mix: 'full' };
  const notes = new Map<string, string>();
  let settling: ReturnType<typeof setTimeout>;

  function flush() {
    clearTimeout(settling);
    if (notes.size === 0) return;
    const changes = notesInOrder(notes);
    notes.clear();
    write({ ...song, changes });
  }

  return {
    songLoading(songId, mix) {
      flush();
      song = { songId, mix };
    },
    changed(from, to) {
      const changes = mixNotes(from, to);
      if (changes.size === 0) return;
      for (const [channel, note] of changes) notes.set(channel, note);
      clearTimeout(settling);
      settling = setTimeout(flush, SETTLE_MS);
    },
    flush,
  };
}
