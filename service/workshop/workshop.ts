import { setMaxListeners } from 'node:events';
import { statSync } from 'node:fs';
import { mkdir, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { orNothing } from '../records';

/** A file or a folder that is made, perhaps out of others. */
export interface Material {
  readonly id: string;
  readonly from?: readonly Material[];
  /** Writes it at `path`. `from` says where the others are; what it starts ends with the signal. */
  make(path: string, from: readonly string[], signal: AbortSignal): Promise<unknown>;
}

/** Makes each thing once, and keeps it in a folder. */
export interface Workshop {
  /** Where it is; what isn't there is made before all that nobody waits for. */
  obtain(material: Material): Promise<string>;
  /** Bytes; null until it is made. */
  sizeOf(material: Material): number | null;
  /** What isn't there yet, one after the other; what fails is left out. */
  makeAll(materials: readonly Material[], tell: (progress: Progress) => void): Promise<void>;
  /** What is being made. */
  busyWith(): readonly string[];
  stop(): void;
}

export interface Progress {
  readonly made: number;
  readonly of: number;
  /** Why the last one wasn't made. */
  readonly failure?: unknown;
}

/** What somebody waits for never waits for a long film. */
const HANDS = 2;

export function createWorkshop(folder: string): Workshop {
  const ending = new AbortController();
  const { signal } = ending;
  // A band of nine plays at once, and each player listens to it.
  setMaxListeners(0, signal);
  const makings = new Map<string, Promise<string>>();
  const sizes = new Map<string, number>();
  const wanted = new Set<string>();
  const busy = new Set<string>();
  const waiting: { readonly id: string; begin(): void }[] = [];
  let taken = 0;
  const pathOf = ({ id }: Material) => join(folder, id);

  /** Gives a free hand to whoever is waited for, or else lets the rest go on when nothing else is made. */
  function next(): void {
    const ready = waiting.find(({ id }) => wanted.has(id)) ?? (taken === 0 ? waiting[0] : undefined);
    if (!ready || taken === HANDS) return;
    waiting.splice(waiting.indexOf(ready), 1);
    taken += 1;
    ready.begin();
  }

  function want({ id, from = [] }: Material): void {
    wanted.add(id);
    for (const part of from) want(part);
    next();
  }

  async function make(material: Material): Promise<string> {
    const path = pathOf(material);
    if (await orNothing(stat(path))) return path;
    const from = await Promise.all((material.from ?? []).map(obtain));
    await new Promise<void>((begin) => {
      waiting.push({ id: material.id, begin });
      next();
    });
    busy.add(material.id);
    try {
      signal.throwIfAborted();
      const part = `${path}.part`;
      await rm(part, { recursive: true, force: true });
      await mkdir(folder, { recursive: true });
      await material.make(part, from, signal);
      await rename(part, path);
      return path;
    } finally {
      busy.delete(material.id);
      taken -= 1;
      next();
    }
  }

  function obtain(material: Material): Promise<string> {
    const underWay = makings.get(material.id);
    if (underWay) return underWay;
    const making = make(material);
    makings.set(material.id, making);
    // Asked for again, it is tried again.
    making.catch(() => makings.delete(material.id));
    return making;
  }

  function sizeOf(material: Material): number | null {
    const known = sizes.get(material.id);
    if (known !== undefined) return known;
    const found = statSync(pathOf(material), { throwIfNoEntry: false })?.size;
    if (found !== undefined) sizes.set(material.id, found);
    return found ?? null;
  }

  return {
    obtain(material) {
      want(material);
      return obtain(material);
    },
    sizeOf,
    async makeAll(materials, tell) {
      const missing = materials.filter((material) => sizeOf(material) === null);
      let made = materials.length - missing.length;
      for (const material of missing) {
        const trouble = await obtain(material).then(
          () => ({}),
          (failure: unknown) => ({ failure }),
        );
        if (signal.aborted) return;
        if (!('failure' in trouble)) made += 1;
        tell({ made, of: materials.length, ...trouble });
      }
    },
    busyWith: () => [...busy],
    stop: () => ending.abort(),
  };
}
