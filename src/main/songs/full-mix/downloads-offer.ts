import type { SongDownloadsOffer } from '../../../shared/ipc/songs';
import type { Log } from '../../../shared/log';
import type { SongDownloads } from '../../../shared/settings/song-downloads';
import { offersFullMixer } from '../../../shared/songs/mix/full-mixer';
import type { FileRepository } from '../../db/files/file-repository';
import { createAfterService } from '../after-service';
import { isSongPackage } from '../library/song-files';
import type { SongLibrary } from '../library/song-library';
import type { FullMixes } from './full-mixes';
import type { MixAskers } from './mix-askers';
import type { WantedMixPorts } from './ports';

/** What another choice of song downloads would change of the songs already here. */
export interface DownloadsOffer {
  /** Null when it would change nothing. */
  offer(to: SongDownloads): Promise<SongDownloadsOffer | null>;
  /** Answers how many songs it changes; stems are removed once no service runs. */
  take(to: SongDownloads): Promise<number>;
}

export interface DownloadsOfferPorts
  extends Pick<WantedMixPorts, 'isServiceActive' | 'after' | 'nowMs' | 'songDownloads'> {
  readonly files: Pick<FileRepository, 'getCompleted'>;
  readonly library: Pick<SongLibrary, 'landedSong'>;
  readonly mixes: FullMixes;
  readonly askers: Pick<MixAskers, 'has'>;
  readonly log: Log;
}

/** How many songs the store is asked about at once. */
const AT_ONCE = 4;

export function createDownloadsOffer(ports: DownloadsOfferPorts): DownloadsOffer {
  const { files, library, mixes, askers, songDownloads, log } = ports;
  const afterService = createAfterService(ports, () => {
    // The operator may have thought again.
    if (songDownloads() === 'light') removeStems();
  });

  /** The packages of the songs that the choice changes. */
  function packagesFor(to: SongDownloads): string[] {
    return files
      .getCompleted()
      .filter(isSongPackage)
      .filter(({ fileId }) => {
        const song = library.landedSong(fileId)?.song;
        if (!song || !offersFullMixer(song)) return false;
        const { kind } = mixes.state(fileId);
        return to === 'full' ? kind === 'notHere' : kind === 'here' && !askers.has(song);
      })
      .map(({ fileId }) => fileId);
  }

  function converted(to: SongDownloads, answers: readonly boolean[]): number {
    const songs = answers.filter(Boolean).length;
    log.event('songs.downloads.converted', { to, songs });
    return songs;
  }

  const removeStems = () => converted('light', packagesFor('light').map(mixes.remove));

  return {
    async offer(to) {
      const packages = packagesFor(to);
      if (packages.length === 0) return null;
      const sizes = await fewAtOnce(packages, mixes.bytes);
      return { songs: packages.length, bytes: sizes.reduce((sum, bytes) => sum + bytes, 0) };
    },
    async take(to) {
      if (to === 'full') return converted(to, await fewAtOnce(packagesFor(to), mixes.download));
      if (!afterService.holdsBack()) return removeStems();
      log.event('songs.downloads.convert-waits-for-service', { to });
      return packagesFor(to).length;
    },
  };
}

async function fewAtOnce<Item, Answer>(
  items: readonly Item[],
  ask: (item: Item) => Promise<Answer>,
): Promise<Answer[]> {
  const answers: Answer[] = [];
  for (let from = 0; from < items.length; from += AT_ONCE) {
    answers.push(...(await Promise.all(items.slice(from, from + AT_ONCE).map(ask))));
  }
  return answers;
}
