import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { backgroundStillSize, backgroundStillTime } from '../../../../shared/songs/look/background-still';
import { type DecodedFrame, decodeFrame, type FrameRequest, heard, lengthOf, letGo } from './decode-frame';
import { createWorkQueue } from './work-queue';

/** A poster is kept for the file by the main process; a background's still lives with the window. */
export type StillKind = 'poster' | 'background';

/** A poster or a length that the main process has kept. */
export interface StillSaved {
  readonly fileId: string;
  readonly posterPath: string | null;
  readonly durationSeconds: number | null;
}

/** Pictures and lengths of files that came without: taken from their own bytes, a few at a time. */
export interface Stills {
  /** By kind and file, each a `data:` address. */
  readonly held: StoreApi<Readonly<Record<string, string | undefined>>>;
  request(kind: StillKind, fileId: string, url: string): void;
  readLength(fileId: string, url: string): void;
  onSaved(listener: (saved: StillSaved) => void): Unsubscribe;
  /** The file has other bytes now: what is held of the old ones goes, and so does what is still on its way. */
  forget(fileId: string): void;
}

export const stillKey = (kind: StillKind, fileId: string): string => `${kind}:${fileId}`;

const POSTER_WIDTH = 320;
const MOST_TRIES = 3;
const LENGTH_TIMEOUT_MS = 10_000;
/** A playlist draws all its rows at once, often just before a service: two decoders are enough for it. */
const DECODERS = 2;
const LENGTH_READS = 4;

const FRAMES: Readonly<Record<StillKind, Omit<FrameRequest, 'url'>>> = {
  poster: {
    secondOf: () => 0,
    sizeOf: ({ width, height }) =>
      width > 0 && height > 0
        ? { width: POSTER_WIDTH, height: Math.max(1, Math.round((POSTER_WIDTH * height) / width)) }
        : null,
  },
  background: { secondOf: backgroundStillTime, sizeOf: backgroundStillSize },
};

export function createStills({
  savePoster,
  decode = decodeFrame,
  readLength = readAudioLength,
}: {
  readonly savePoster: CorvaneAPI['userMedia']['savePoster'];
  readonly decode?: (request: FrameRequest) => Promise<DecodedFrame>;
  readonly readLength?: (url: string) => Promise<number>;
}): Stills {
  const held = createStore<Readonly<Record<string, string | undefined>>>(() => ({}));
  const savedListeners = new Set<(saved: StillSaved) => void>();
  const tries = new Map<string, number>();
  const lengthsRead = new Set<string>();
  /** Grows when a file gets other bytes: work begun before that counts for nothing. */
  const editions = new Map<string, number>();
  const isCurrent = (fileId: string) => {
    const begun = editions.get(fileId);
    return () => editions.get(fileId) === begun;
  };

  const tell = (saved: StillSaved) => {
    for (const listener of [...savedListeners]) listener(saved);
  };

  interface Capture {
    readonly kind: StillKind;
    readonly fileId: string;
    readonly url: string;
  }

  const captures = createWorkQueue<Capture>(DECODERS, async (capture) => {
    const { kind, fileId, url } = capture;
    const key = stillKey(kind, fileId);
    const counts = isCurrent(fileId);
    if (held.getState()[key]) return;
    try {
      const { image, lengthSec } = await decode({ url, ...FRAMES[kind] });
      if (!counts()) return;
      held.setState({ [key]: image });
      if (kind === 'poster' && !(await keepPoster(fileId, image, lengthSec)) && counts()) drop(capture);
    } catch {
      if (counts()) drop(capture);
    }
  });

  /** Tried again in its turn, but not for ever. */
  function drop(capture: Capture): void {
    const key = stillKey(capture.kind, capture.fileId);
    const count = (tries.get(key) ?? 0) + 1;
    tries.set(key, count);
    held.setState({ [key]: undefined });
    if (count < MOST_TRIES) captures.add(key, capture);
  }

  async function keepPoster(fileId: string, dataUrl: string, lengthSec: number | null): Promise<boolean> {
    const { posterSaved, durationSaved, posterPath, reason } = await savePoster({
      fileId,
      dataUrl,
      ...(lengthSec !== null && { duration: lengthSec }),
    });
    if (!posterSaved && !durationSaved) return reason === 'already_has_poster';
    tell({ fileId, posterPath: posterPath ?? null, durationSeconds: lengthSec });
    return true;
  }

  const lengths = createWorkQueue<{ fileId: string; url: string }>(LENGTH_READS, async ({ fileId, url }) => {
    const key = `length:${fileId}`;
    const counts = isCurrent(fileId);
    try {
      const duration = await readLength(url);
      if (!counts()) return;
      const { durationSaved } = await savePoster({ fileId, duration });
      lengthsRead.add(fileId);
      if (durationSaved) tell({ fileId, posterPath: null, durationSeconds: duration });
    } catch {
      if (counts()) tries.set(key, (tries.get(key) ?? 0) + 1);
    }
  });

  return {
    held,
    request(kind, fileId, url) {
      const key = stillKey(kind, fileId);
      if (!fileId || !url || held.getState()[key] || (tries.get(key) ?? 0) >= MOST_TRIES) return;
      captures.add(key, { kind, fileId, url });
    },
    readLength(fileId, url) {
      const isDone = lengthsRead.has(fileId) || (tries.get(`length:${fileId}`) ?? 0) >= MOST_TRIES;
      if (fileId && url && !isDone) lengths.add(fileId, { fileId, url });
    },
    onSaved(listener) {
      savedListeners.add(listener);
      return () => void savedListeners.delete(listener);
    },
    forget(fileId) {
      editions.set(fileId, (editions.get(fileId) ?? 0) + 1);
      for (const key of [stillKey('poster', fileId), stillKey('background', fileId), `length:${fileId}`]) {
        tries.delete(key);
        captures.drop(key);
        if (held.getState()[key]) held.setState({ [key]: undefined });
      }
      lengths.drop(fileId);
      lengthsRead.delete(fileId);
    },
  };
}

async function readAudioLength(url: string): Promise<number> {
  const sound = new Audio();
  Object.assign(sound, { preload: 'metadata', muted: true });
  try {
    const known = heard(sound, 'loadedmetadata', AbortSignal.timeout(LENGTH_TIMEOUT_MS));
    sound.src = url;
    await known;
    const lengthSec = lengthOf(sound);
    if (lengthSec === null) throw new Error('The file tells no length');
    return lengthSec;
  } finally {
    letGo(sound);
  }
}

/** The window's own. */
export const stills: Stills = createStills({
  savePoster: async (poster) => {
    const save = globalThis.window?.corvaneAPI?.userMedia.savePoster;
    if (!save) throw new Error('There is no bridge');
    return save(poster);
  },
});
