import { fullExtrasWanted } from '../../../shared/settings/song-downloads';
import { hasFullMix } from '../../../shared/songs/mix/mix-files';
import { createAfterService } from '../after-service';
import type { SongLibrary } from '../library/song-library';
import type { FullMixes } from './full-mixes';
import { type KeptIds, type WantedMixPorts, withId, withoutId } from './ports';

/** How a song's package landed. */
export interface Landing {
  /** It took the place of a copy that was here. */
  readonly replacedHeldCopy: boolean;
}

/** The Full mixes that songs are owed since they landed while this computer's setting asks for them. Nothing here fails. */
export interface OwedMixes {
  landed(packageFileId: string, landing: Landing): void;
  /** For a song that is here and was asked for again; answers whether its stems are on their way now. */
  downloadAgain(packageFileId: string): Promise<boolean>;
  /** For a launch, and for a network that is back: asks for what is still owed. */
  settle(): Promise<void>;
}

export interface OwedMixPorts extends Pick<WantedMixPorts, 'isServiceActive' | 'after' | 'nowMs' | 'songDownloads'> {
  readonly mixes: FullMixes;
  readonly library: Pick<SongLibrary, 'landedSong'>;
  readonly owed: KeptIds;
}

export function createOwedMixes(ports: OwedMixPorts): OwedMixes {
  const { mixes, library, owed, songDownloads } = ports;
  const afterService = createAfterService(ports, () => void settle());

  function isWanted(packageFileId: string): boolean {
    const song = library.landedSong(packageFileId)?.song;
    return fullExtrasWanted({
      songDownloads: songDownloads(),
      hasFullMix: song !== undefined && hasFullMix(song),
      fullMix: mixes.state(packageFileId).kind,
      stemsStatus: mixes.stems(packageFileId)?.status ?? null,
    });
  }

  async function ask(packageFileId: string): Promise<void> {
    // Another request for it may still fail.
    if (mixes.isAsking(packageFileId)) return;
    if (isWanted(packageFileId) && !(await mixes.download(packageFileId))) return;
    owed.set(withoutId(owed.all(), packageFileId));
  }

  async function settle(): Promise<void> {
    for (const packageFileId of owed.all()) {
      if (afterService.holdsBack()) return;
      await ask(packageFileId);
    }
  }

  return {
    landed(packageFileId, { replacedHeldCopy }) {
      if (replacedHeldCopy) {
        if (owed.all().includes(packageFileId)) void ask(packageFileId);
      } else if (songDownloads() === 'full') {
        owed.set(withId(owed.all(), packageFileId));
        void ask(packageFileId);
      }
    },
    downloadAgain: async (packageFileId) => isWanted(packageFileId) && mixes.download(packageFileId),
    settle,
  };
}
