import { choiceOf } from '../values/choice';
import { isObject, recordOf } from '../values/json';
import { readPercent } from './percent';

/** Which outputs of one sound device carry what; outputs count from 1. */
export interface AudioRig {
  readonly layout: 'standard' | 'split' | 'interface';
  /** Where the click and the cues play. */
  readonly monitor: readonly number[];
  /** Stem group to the one output that carries it in place of the songs' main mix. */
  readonly sends: Readonly<Record<string, number>>;
  readonly main: readonly number[];
  readonly songMain: readonly number[];
  /** Per cent. */
  readonly monitorLevel: number;
  /** Absent until the question is answered in Audio Setup. */
  readonly vocals?: 'main' | 'own';
}

/** By device id. */
export type StoredRigs = Readonly<Record<string, StoredRig>>;

export interface StoredRig {
  /** The device's name when its rig was saved. */
  readonly name: string;
  readonly rig: AudioRig;
}

const readLayout = choiceOf(['standard', 'split', 'interface'], 'standard');
const readVocals = choiceOf(['main', 'own'], null);

export const AUDIO_RIGS_KEY = 'audio.rigs';

/** The rig of a device that was never set up. */
export const STANDARD_RIG: AudioRig = readRig(null);

/** The stored `audio.rigs`, read entry by entry; one without a rig is dropped. */
export function readStoredRigs(stored: unknown): StoredRigs {
  if (!isObject(stored)) return {};
  return Object.fromEntries(
    Object.entries(stored).flatMap(([deviceId, entry]) => {
      if (!isObject(entry) || !isObject(entry.rig)) return [];
      return [[deviceId, { name: typeof entry.name === 'string' ? entry.name : '', rig: readRig(entry.rig) }]];
    }),
  );
}

/** One stored rig, each field on its own, so that a bad one never costs the others. */
export function readRig(stored: unknown): AudioRig {
  const rig = recordOf(stored);
  const main = readMain(rig.main) ?? [1, 2];
  const vocals = readVocals(rig.vocals);
  return {
    layout: readLayout(rig.layout),
    monitor: isListOfIntegers(rig.monitor) ? rig.monitor : [3, 4],
    sends: readSends(rig.sends),
    main,
    songMain: readMain(rig.songMain) ?? main,
    monitorLevel: readPercent(rig.monitorLevel) ?? 100,
    ...(vocals ? { vocals } : {}),
  };
}

/** One output or a pair, in ascending order. */
function readMain(stored: unknown): readonly number[] | null {
  if (!isListOfIntegers(stored) || stored.some((output) => output < 1)) return null;
  const outputs = [...new Set(stored)].sort((a, b) => a - b);
  return outputs.length === stored.length && (outputs.length === 1 || outputs.length === 2) ? outputs : null;
}

function readSends(stored: unknown): Readonly<Record<string, number>> {
  if (!isObject(stored)) return {};
  return Object.fromEntries(
    Object.entries(stored).filter((send): send is [string, number] => Number.isInteger(send[1])),
  );
}

function isListOfIntegers(value: unknown): value is readonly number[] {
  return Array.isArray(value) && value.every(Number.isInteger);
}
