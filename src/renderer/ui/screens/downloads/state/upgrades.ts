import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { notSavedSentence } from '../../../../../shared/customer-copy/not-saved';
import {
  SONG_UPGRADE_COPY,
  songUpgradeAllTitle,
  songUpgradeNotReached,
} from '../../../../../shared/customer-copy/song-upgrades';
import type { SongUpgradeCandidate, TrimmedSong } from '../../../../../shared/ipc/songs';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { fewAtATime } from '../../../../../shared/values/lists/few-at-a-time';
import { type SongLook, upgradeSong } from '../../../window/songs/upgrade-song';
import { latest } from '../../../window/tools/latest';
import type { ConfirmPrompt, Question } from '../../../window/tools/question';
import { type HeldItem, songPackageOf } from '../facts/held-item';
import type { Library } from './library';
import { tell } from './tell';

export interface UpgradesState {
  /** The songs that are here as videos and could be multitrack songs. */
  readonly candidates: readonly SongUpgradeCandidate[];
  /** How many are on their way. */
  readonly underWay: number;
  /** How far "Upgrade all" has got; null while it doesn't run. */
  readonly step: { readonly stage: 'checking' | 'starting'; readonly done: number; readonly total: number } | null;
  /** How many songs it has started, until the last of them has arrived. */
  readonly started: number;
}

/** From songs as videos to multitrack songs. */
export interface Upgrades {
  readonly state: StoreApi<UpgradesState>;
  /** The version of a song that its upgrade is asked for; null for an item that can't have one. */
  lookOf(item: HeldItem): SongLook | null;
  upgrade(item: HeldItem): Promise<void>;
  upgradeAll(): Promise<void>;
  undo(item: HeldItem): Promise<void>;
  /** Until what it answers is called. */
  follow(): Unsubscribe;
}

export interface UpgradesPorts {
  readonly api: Pick<CorvaneAPI, 'songUpgrades' | 'on'>;
  readonly library: Library;
  readonly question: Question;
}

/** Each of them may ask the store. */
const AT_ONCE = 4;

export function createUpgrades({ api: { songUpgrades, on }, library, question }: UpgradesPorts): Upgrades {
  const state = createStore<UpgradesState>(() => ({ candidates: [], underWay: 0, step: null, started: 0 }));
  const { getState: get, setState: set } = state;
  const ask = latest();

  async function read(): Promise<void> {
    const isOpen = ask();
    const answers = await Promise.all([songUpgrades.listCandidates(), songUpgrades.getUnderWayCount()]).catch(
      () => null,
    );
    if (!answers || !isOpen()) return;
    const [candidates, underWay] = answers;
    set({ candidates, underWay, ...(underWay === 0 && { started: 0 }) });
  }

  const lookOf = (item: HeldItem): SongLook | null => {
    const { origin, productId, variantId, files } = item;
    const isSong = files.some(({ media_type }) => media_type === 'video') || songPackageOf(item) !== null;
    if (origin !== 'store' || !productId || !variantId || !isSong) return null;
    return candidateOf(get().candidates, item) ?? { productId, variantId };
  };

  /** Does the same for some songs, and tells how far it has got. Answers for how many it failed. */
  async function forEach(
    stage: 'checking' | 'starting',
    songs: readonly SongLook[],
    work: (productId: string, variantId: string) => Promise<boolean>,
  ): Promise<number> {
    const total = songs.length;
    let done = 0;
    let failed = 0;
    if (total > 0) set({ step: { stage, done, total } });
    await fewAtATime(songs, AT_ONCE, async ({ productId, variantId }) => {
      if (!(await work(productId, variantId).catch(() => false))) failed += 1;
      done += 1;
      set({ step: { stage, done, total } });
    });
    set({ step: null });
    return failed;
  }

  async function upgradeEach(): Promise<void> {
    // The count is to hold for the whole library: what the store hasn't been asked for a while is asked first.
    await forEach('checking', await songUpgrades.listSongsToCheck(), songUpgrades.checkStore);
    const candidates = await songUpgrades.listCandidates();
    if (candidates.length === 0) {
      tell('info', SONG_UPGRADE_COPY.nothingToUpgrade);
      return;
    }
    if (!(await question.ask(upgradeAllPrompt(candidates.length, await songUpgrades.listTrimmedSongs())))) return;
    const failed = await forEach('starting', candidates, songUpgrades.upgrade);
    set({ started: candidates.length - failed });
    if (failed > 0) tell('warning', songUpgradeNotReached(failed));
  }

  return {
    state,
    lookOf,
    async upgrade(item) {
      const look = lookOf(item);
      if (look) await upgradeSong({ songUpgrades, ask: question.ask, tell }, look, losingTrimPrompt);
    },
    async upgradeAll() {
      try {
        await upgradeEach();
      } catch {
        set({ step: null });
        tell('warning', SONG_UPGRADE_COPY.notReachable);
      }
      await read();
    },
    async undo(item) {
      const look = lookOf(item);
      if (!look) return;
      try {
        await songUpgrades.undo(look.productId, look.variantId);
      } catch (failure) {
        tell('warning', notSavedSentence(failure, SONG_UPGRADE_COPY.undoFailed));
      }
    },
    follow() {
      // A film that lands may be a song that has more to offer.
      let known: string | null = null;
      const stops = [
        on('song-upgrades:changed', () => void read()),
        library.state.subscribe(({ files }) => {
          const videos = files.flatMap(({ media_type, file_id }) => (media_type === 'video' ? file_id : [])).join();
          if (videos !== known) void read();
          known = videos;
        }),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}

/** What the store has of the song that an item holds as its video. */
export const candidateOf = (
  candidates: readonly SongUpgradeCandidate[],
  { files }: HeldItem,
): SongUpgradeCandidate | null =>
  candidates.find(({ videoFileIds }) => files.some(({ file_id }) => videoFileIds.includes(file_id))) ?? null;

const losingTrimPrompt = (playlists: readonly string[]): ConfirmPrompt | null =>
  playlists.length === 0
    ? null
    : {
        title: SONG_UPGRADE_COPY.trimTitle,
        message: SONG_UPGRADE_COPY.trimLead,
        details: [playlists.join(', ')],
        confirmText: SONG_UPGRADE_COPY.confirm,
        destructive: false,
      };

const upgradeAllPrompt = (count: number, trimmed: readonly TrimmedSong[]): ConfirmPrompt => ({
  title: songUpgradeAllTitle(count),
  message: [SONG_UPGRADE_COPY.keepsOldVersions, ...(trimmed.length > 0 ? [SONG_UPGRADE_COPY.trimLead] : [])].join(' '),
  details: trimmed.map(({ title, playlists }) => `${title}: ${playlists.join(', ')}`),
  confirmText: SONG_UPGRADE_COPY.confirm,
  destructive: false,
});
