import type { FullMixRemovalAsk, FullMixRemovalOutcome } from '../../../shared/ipc/songs';
import { hasSimpleMix } from '../../../shared/songs/mix/mix-files';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { SongLibrary } from '../library/song-library';
import type { FullMixes } from './full-mixes';
import type { MixAskers } from './mix-askers';

/** The operator takes a song's Full mix off this computer; its Simple mix plays from then on. */
export interface MixRemoval {
  /** What that frees and changes; null when there is nothing to remove. */
  ask(packageFileId: string): Promise<FullMixRemovalAsk | null>;
  remove(packageFileId: string): FullMixRemovalOutcome;
}

export interface MixRemovalPorts {
  readonly library: Pick<SongLibrary, 'landedSong'>;
  readonly mixes: FullMixes;
  readonly askers: Pick<MixAskers, 'arrangementsOf'>;
  readonly isServiceActive: () => boolean;
}

export function createMixRemoval({ library, mixes, askers, isServiceActive }: MixRemovalPorts): MixRemoval {
  /** The song, if something of it would be left. */
  function removable(packageFileId: string): SongPackage | null {
    const song = library.landedSong(packageFileId)?.song;
    return song && hasSimpleMix(song) && mixes.state(packageFileId).kind === 'here' ? song : null;
  }

  return {
    async ask(packageFileId) {
      const song = removable(packageFileId);
      if (!song) return null;
      const playSimple = askers.arrangementsOf(song).map(({ name }) => name);
      return { bytes: await mixes.bytes(packageFileId), playSimple };
    },
    remove(packageFileId) {
      if (isServiceActive()) return 'refusedDuringService';
      return removable(packageFileId) && mixes.removeForGood(packageFileId) ? 'removed' : 'failed';
    },
  };
}
