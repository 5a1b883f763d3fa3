import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ThermalState } from '../../types';

/** What the kernel does once a zone of the computer is as hot as one of its trip points. */
const STATE_AT: Readonly<Record<string, ThermalState>> = {
  // The fans run.
  active: 'fair',
  // The processor is slowed down.
  passive: 'serious',
  hot: 'critical',
  critical: 'critical',
};

const COOLEST_FIRST: readonly ThermalState[] = ['nominal', 'fair', 'serious', 'critical'];

const LOOK_EVERY_MS = 30_000;

/** Tells the state once and at each change. The kernel's files can't be watched, so they are read again and again. */
export function watchHeat(zonesFolder: string, tell: (state: ThermalState) => void): void {
  let told: ThermalState | null = null;
  async function look(): Promise<void> {
    const state = await readHeat(zonesFolder);
    // Nothing here measures it.
    if (state === null) return;
    if (state !== told) tell(state);
    told = state;
    setTimeout(() => void look(), LOOK_EVERY_MS).unref();
  }
  void look();
}

/** Null for a computer whose kernel knows of none. */
export async function readHeat(zonesFolder: string): Promise<ThermalState | null> {
  const zones = (await namesIn(zonesFolder))
    .filter((name) => name.startsWith('thermal_zone'))
    .map((name) => join(zonesFolder, name));
  const states = (await Promise.all(zones.map(statesOf))).flat();
  return COOLEST_FIRST.findLast((state) => states.includes(state)) ?? null;
}

const namesIn = (folder: string): Promise<string[]> => readdir(folder).catch(() => []);

async function statesOf(zone: string): Promise<ThermalState[]> {
  const read = (name: string) =>
    readFile(join(zone, name), 'utf8').then(
      (text) => text.trim(),
      () => '',
    );
  const now = Number.parseInt(await read('temp'), 10);
  if (Number.isNaN(now)) return [];
  const points = (await namesIn(zone)).flatMap((name) => /^(trip_point_\d+)_temp$/.exec(name)?.[1] ?? []);
  const reached = points.map(async (point): Promise<ThermalState> => {
    const at = Number.parseInt(await read(`${point}_temp`), 10);
    // One that was never set is 0 or far below.
    return at > 0 && now >= at ? (STATE_AT[await read(`${point}_type`)] ?? 'nominal') : 'nominal';
  });
  return ['nominal', ...(await Promise.all(reached))];
}
