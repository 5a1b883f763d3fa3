import { notSavedSentence } from '../../../../../shared/customer-copy/not-saved';
import { storing } from '../../../window/leaving/leaving';
import type { ShellApi } from '../../../window/shell-api';
import { showToast } from '../../../window/toasts/toasts';
import { collectRuns } from '../../../window/tools/collect-runs';
import { latest } from '../../../window/tools/latest';
import type { StoredFields } from '../facts/stored-field';

/** Settings that are kept the moment they are changed. */
export interface KeptSettings<Settings> {
  /** Shows what is stored; whatever is changed meanwhile stays as it was chosen. */
  load(): Promise<void>;
  /** Shows a choice at once. One that can't be stored is told, and gives way to what is stored. */
  choose<Name extends keyof Settings>(name: Name, value: Settings[Name]): Promise<void>;
}

export interface KeptSettingsPorts<Settings> {
  readonly store: Pick<ShellApi['store'], 'get' | 'set'>;
  readonly fields: StoredFields<Settings>;
  /** What the controls show; a setting that hasn't been read yet is absent. */
  readonly shown: { get(): Partial<Settings>; set(settings: Partial<Settings>): void };
  readonly onStored?: (name: keyof Settings) => void;
}

/** Each write replaces the settings file, in the process that runs the service: a drag is stored a few times a second. */
const PACE_MS = 250;

export function keepSettings<Settings extends object>(ports: KeptSettingsPorts<Settings>): KeptSettings<Settings> {
  const { store, fields, shown, onStored = () => undefined } = ports;
  const kept = new Map<keyof Settings, Kept>();
  for (const name in fields) kept.set(name, keep(name));

  function keep<Name extends keyof Settings>(name: Name): Kept {
    const { key, read, write = (value): unknown => value, isTyped } = fields[name];
    const ask = latest();
    let changes = 0;
    let rest: Promise<unknown> = Promise.resolve();

    async function load(): Promise<void> {
      const isOpen = ask();
      // What can't be read is as if it had never been stored.
      const stored = await store.get(key).catch(() => undefined);
      if (isOpen()) shown.set({ ...shown.get(), [name]: read(stored) });
    }

    const save = collectRuns(async () => {
      await rest;
      rest = new Promise((resolve) => setTimeout(resolve, PACE_MS));
      const value = shown.get()[name];
      const change = changes;
      if (value === undefined) return;
      try {
        await store.set(key, write(value));
      } catch (failure) {
        // A later choice is about to be stored, and tells how that went.
        if (change === changes) {
          tellNotSaved(failure);
          if (!isTyped) await load();
        }
        return;
      }
      onStored(name);
    });

    return {
      load,
      change() {
        ask.close();
        changes += 1;
        return save();
      },
    };
  }

  return {
    async load() {
      await Promise.all([...kept.values()].map(({ load }) => load()));
    },
    async choose(name, value) {
      shown.set({ ...shown.get(), [name]: value });
      await storing(kept.get(name)?.change() ?? Promise.resolve());
    },
  };
}

interface Kept {
  load(): Promise<void>;
  change(): Promise<void>;
}

/** One notice, however often it fails. */
export const tellNotSaved = (failure?: unknown): void =>
  void showToast('error', notSavedSentence(failure), { id: 'setting-not-saved' });
