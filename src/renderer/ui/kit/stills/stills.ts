import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { PlaybackFault } from '../../../../shared/files/playback-fault';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { backgroundStillSize, backgroundStillTime } from '../../../../shared/songs/look/background-still';
import { tryFilm } from './try-film';
import { type TriedFile, trySound } from './try-media';
import { tryPicture } from './try-picture';
import { createWorkQueue } from './work-queue';

/** A film is tried for its poster, which the main process keeps, or for a background's still, which lives with the window. */
export type StillKind = 'poster' | 'background';

/** What a file is tried for. */
export type Trial = StillKind | 'sound' | 'picture';

/** What the main process knows of a file, once this window has tried it. */
export interface StillSaved {
  readonly fileId: string;
  readonly posterPath: string | null;
  readonly durationSeconds: number | null;
  readonly fault: PlaybackFault | null;
}

/** Pictures and lengths of files that came without, and what of them can't be played here: a few are tried at a time. */
export interface Stills {
  /** By kind and file, each a `data:` address. */
  readonly held: StoreApi<Readonly<Record<string, string | undefined>>>;
  /** Tries a file, unless that is done with what it holds; answers what of it can't be played here. */
  request(trial: Trial, fileId: string, url: string): Promise<PlaybackFault | null>;
  onSaved(listener: (saved: StillSaved) => void): Unsubscribe;
  /** The file has other bytes now: what is held of the old ones goes, and so does what is still on its way. */
  forget(fileId: string): void;
}

export const stillKey = (trial: Trial, fileId: string): string => `${trial}:${fileId}`;

const POSTER_WIDTH = 320;
const MOST_TRIES = 3;
/** A playlist draws all its rows at once, often just before a service: two decoders are enough for it. */
const DECODERS = 2;
const LENGTH_READS = 4;

const TRIALS: Readonly<Record<Trial, (url: string) => Promise<TriedFile>>> = {
  poster: (url) =>
    tryFilm(url, {
      secondOf: () => 0,
      sizeOf: ({ width, height }) =>
        width > 0 && height > 0
          ? { width: POSTER_WIDTH, height: Math.max(1, Math.round((POSTER_WIDTH * height) / width)) }
          : null,
    }),
  background: (url) => tryFilm(url, { secondOf: backgroundStillTime, sizeOf: backgroundStillSize }),
  sound: trySound,
  picture: tryPicture,
};

export function createStills({
  savePoster,
  trials = TRIALS,
}: {
  readonly savePoster: CorvaneAPI['userMedia']['savePoster'];
  readonly trials?: typeof TRIALS;
}): Stills {
  const held = createStore<Readonly<Record<string, string | undefined>>>(() => ({}));
  const savedListeners = new Set<(saved: StillSaved) => void>();
  const tries = new Map<string, number>();
  const known = new Map<string, PlaybackFault | null>();
  /** Grows when a file gets other bytes: work begun before that counts for nothing. */
  const editions = new Map<string, number>();
  /** By file. One with other bytes has another address. */
  const addresses = new Map<string, string>();
  const isCurrent = (fileId: string) => {
    const begun = editions.get(fileId);
    return () => editions.get(fileId) === begun;
  };

  interface Job {
    readonly trial: Trial;
    readonly fileId: string;
    readonly url: string;
  }

  async function attempt({ trial, fileId, url }: Job): Promise<void> {
    const key = stillKey(trial, fileId);
    const counts = isCurrent(fileId);
    if (known.has(key)) return;
    try {
      const tried = await trials[trial](url);
      if (!counts()) return;
      // A picture shows itself until its small one is kept, and a thousand of them would fill the memory.
      if (tried.image && trial !== 'picture') held.setState({ [key]: tried.image });
      const fault = trial === 'background' ? null : await keep(fileId, tried);
      if (counts()) known.set(key, fault);
    } catch {
      // Tried again in its turn, but not for ever.
      if (counts()) tries.set(key, (tries.get(key) ?? 0) + 1);
    }
  }

  async function keep(fileId: string, { image, lengthSec, played }: TriedFile): Promise<PlaybackFault | null> {
    const saved = await savePoster({
      fileId,
      played,
      ...(image !== null && { dataUrl: image }),
      ...(lengthSec !== null && { duration: lengthSec }),
    });
    // It is black all over: the film begins in the dark.
    if (saved.reason === 'capture_too_small') held.setState({ [stillKey('poster', fileId)]: undefined });
    const { posterPath = null, fault } = saved;
    for (const listener of [...savedListeners]) listener({ fileId, posterPath, durationSeconds: lengthSec, fault });
    return fault;
  }

  const films = createWorkQueue(DECODERS, attempt);
  const sounds = createWorkQueue(LENGTH_READS, attempt);

  function forget(fileId: string): void {
    editions.set(fileId, (editions.get(fileId) ?? 0) + 1);
    for (const trial of ['poster', 'background', 'sound', 'picture'] as const) {
      const key = stillKey(trial, fileId);
      tries.delete(key);
      known.delete(key);
      for (const queue of [films, sounds]) queue.drop(key);
      if (held.getState()[key]) held.setState({ [key]: undefined });
    }
  }

  return {
    held,
    forget,
    async request(trial, fileId, url) {
      if ((addresses.get(fileId) ?? url) !== url) forget(fileId);
      addresses.set(fileId, url);
      const key = stillKey(trial, fileId);
      const counts = isCurrent(fileId);
      const isWanted = () => counts() && !known.has(key) && (tries.get(key) ?? 0) < MOST_TRIES;
      while (fileId && url && isWanted()) await (trial === 'sound' ? sounds : films).add(key, { trial, fileId, url });
      return known.get(key) ?? null;
    },
    onSaved(listener) {
      savedListeners.add(listener);
      return () => void savedListeners.delete(listener);
    },
  };
}

/** The window's own. */
export const stills: Stills = createStills({
  savePoster: async (poster) => {
    const save = globalThis.window?.corvaneAPI?.userMedia.savePoster;
    if (!save) throw new Error('There is no bridge');
    return save(poster);
  },
});
