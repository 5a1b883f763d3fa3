/*
 * Works out, and on request carries out, what another song downloads choice changes for the
 * completed song packages. `offer` and `take` both rest on `isChanged`, so the count offered and
 * the work done follow one rule. Fetching starts at once, while removal goes through
 * `afterService` and is judged again for each package when its turn comes.
 */
import type { SongDownloadsOffer } from '../../../shared/ipc/songs';
import { type Log, reasonOf } from '../../../shared/log';
import type { SongDownloads } from '../../../shared/settings/song-downloads';
import { offersFullMixer } from '../../../shared/songs/mix/full-mixer';
import type { FileRepository } from '../../db/files/file-repository';
import { inTurns } from '../../utils/in-turns';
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
    if (songDownloads() !== 'light') return;
    // Nobody awaits this run, so its failure is logged here; when `take` calls `removeStems`
    // directly, a failure goes to the caller instead.
    removeStems().catch((failure) => log.error('songs.full-mix.settle-failed', { reason: reasonOf(failure) }));
  });

  const packages = () =>
    files
      .getCompleted()
      .filter(isSongPackage)
      .map(({ fileId }) => fileId);

  /** Whether the choice would change the song. */
  function isChanged(fileId: string, to: SongDownloads): boolean {
    const song = library.landedSong(fileId)?.song;
    if (!song || !offersFullMixer(song)) return false;
    const { kind } = mixes.state(fileId);
    // A mix on its way counts for neither choice: 'full' needs 'notHere', and 'light' needs 'here'
    // with no arrangement or playlist asking for it.
    return to === 'full' ? kind === 'notHere' : kind === 'here' && !askers.has(song);
  }

  async function packagesFor(to: SongDownloads): Promise<string[]> {
    const changed = await inTurns(packages(), (fileId) => (isChanged(fileId, to) ? fileId : null));
    return changed.filter((fileId) => fileId !== null);
  }

  function converted(to: SongDownloads, answers: readonly boolean[]): number {
    const songs = answers.filter(Boolean).length;
    log.event('songs.downloads.converted', { to, songs });
    return songs;
  }

  /** Those whose turn comes after a service has begun are left to the next booking. */
  async function removeStems(): Promise<number> {
    const mayRemove = (fileId: string) => !afterService.holdsBack() && isChanged(fileId, 'light');
    // Uses `remove`, not `removeForGood`, so a playlist that comes to want the mix may still fetch
    // it by itself.
    const removed = await inTurns(packages(), (fileId) => mayRemove(fileId) && mixes.remove(fileId));
    return converted('light', removed);
  }

  return {
    async offer(to) {
      const changed = await packagesFor(to);
      if (changed.length === 0) return null;
      // A size that can't be read comes back as 0, so the total may be too low but the offer still
      // stands.
      const sizes = await fewAtOnce(changed, mixes.bytes);
      return { songs: changed.length, bytes: sizes.reduce((sum, bytes) => sum + bytes, 0) };
    },
    async take(to) {
      // `download` answers false where it fails, so one failure doesn't stop the rest and isn't
      // counted.
      if (to === 'full') return converted(to, await fewAtOnce(await packagesFor(to), mixes.download));
      if (!afterService.holdsBack()) return removeStems();
      log.event('songs.downloads.convert-waits-for-service', { to });
      // Nothing is removed yet: this is the count as of now, and the later run may remove fewer or
      // more.
      return (await packagesFor(to)).length;
    },
  };
}

/**
 * Asks in batches and keeps the answers in the order of the items: ten items go out as 4, 4 and 2,
 * each batch waiting for the one before. A rejection ends it with the later batches unasked.
 */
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
