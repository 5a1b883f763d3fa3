import { notSavedSentence } from '../../shared/customer-copy/not-saved';
import { codeOf, type Log } from '../../shared/log';
import { clone, isObject, type JsonRecord, ownMember, parseJson } from '../../shared/values/json';

/** This computer's preferences: one JSON file, reached by dotted keys. A write is on the disk when it returns, or throws a
 * sentence for the operator. */
export interface SettingsFile {
  /** The stored value, the caller's own copy; `undefined` when there is none. */
  get(key: string): unknown;
  /** Stores what JSON can hold of the value; nothing to hold removes the key. Throws for one that is nested too deep. */
  set(key: string, value: unknown): void;
  delete(key: string): void;
  has(key: string): boolean;
  clear(): void;
}

export interface SettingsDisk {
  /** The file's text, or null when there is no file; throws when it can't be read. */
  read(): string | null;
  /** Replaces the whole file: after a crash it holds either the old text or the new one. */
  replace(text: string): void;
  /** Moves the file out of the way, under a name that nothing overwrites. */
  setAside(): void;
}

export function createSettingsFile({ disk, log }: { disk: SettingsDisk; log: Log }): SettingsFile {
  let root: JsonRecord = {};
  let written = '';
  /** What the file still needs before it may be replaced. */
  let due: 'read' | 'set-aside' | null = 'read';

  function prepare(): void {
    if (due === 'read') {
      const found = contentsOf(disk.read());
      root = found.root;
      due = found.fault === null ? null : 'set-aside';
      if (found.fault !== null) log.warn('settings.file.unreadable', { reason: found.fault });
    }
    if (due === 'set-aside') {
      disk.setAside();
      due = null;
    }
  }

  try {
    prepare();
  } catch (failure) {
    // The first write tries again: it never replaces what could still be read or rescued.
    const name = due === 'read' ? 'settings.file.unreadable' : 'settings.file.not-set-aside';
    log.warn(name, { reason: codeOf(failure) });
  }

  function change(edit: (next: JsonRecord) => void): void {
    try {
      prepare();
      const next = clone(root);
      edit(next);
      const text = `${JSON.stringify(next, null, 2)}\n`;
      if (text === written) return;
      disk.replace(text);
      root = next;
      written = text;
    } catch (failure) {
      const code = codeOf(failure);
      log.warn('settings.file.not-written', { reason: code });
      throw Object.assign(new Error(notSavedSentence(failure), { cause: failure }), { code });
    }
  }

  return {
    get: (key) => clone(memberAt(root, key)),
    set(key, value) {
      const text = JSON.stringify(value);
      const stored: unknown = text === undefined ? undefined : JSON.parse(text);
      if (!isNestedWithin(MAX_LEVELS - stepsOf(key).length, stored)) throw new Error('A setting is nested too deep');
      change((next) => (stored === undefined ? remove(next, key) : put(next, key, stored)));
    },
    delete: (key) => change((next) => remove(next, key)),
    has: (key) => memberAt(root, key) !== undefined,
    clear: () =>
      change((next) => {
        for (const key of Object.keys(next)) delete next[key];
      }),
  };
}

/** What the text holds, or what is wrong with it in a word: a parser's own message quotes the text, tokens included. */
function contentsOf(text: string | null): { root: JsonRecord; fault: string | null } {
  if (text === null) return { root: {}, fault: null };
  // An editor may have put a byte order mark in front.
  const stored = parseJson(text.replace(/^\uFEFF/, ''));
  const root = isObject(stored) ? nested(stored) : null;
  if (!root) return { root: {}, fault: 'no-json-record' };
  return isNestedWithin(MAX_LEVELS, root) ? { root, fault: null } : { root: {}, fault: 'nested-too-deep' };
}

/** The stored record with its flat keys ("audio.speakers") moved to their nested places; a value already there is newer. */
function nested(stored: JsonRecord): JsonRecord {
  const keys = Object.keys(stored);
  const root = Object.fromEntries(keys.filter((key) => !key.includes('.')).map((key) => [key, stored[key]]));
  for (const key of keys) {
    if (key.includes('.') && memberAt(root, key) === undefined) put(root, key, stored[key]);
  }
  return root;
}

/** Far more than any setting has. Much deeper, the file could be written once, and then never be copied or changed again. */
const MAX_LEVELS = 100;

function isNestedWithin(levels: number, value: unknown): boolean {
  if (levels < 0) return false;
  const members = typeof value === 'object' && value !== null ? Object.values(value) : [];
  return members.every((member) => isNestedWithin(levels - 1, member));
}

/** Names through which a key would reach what every object inherits. */
const INHERITED = new Set(['__proto__', 'constructor', 'prototype']);

/** The steps to a key's value; none for a key that may not be one. */
function stepsOf(key: string): readonly string[] {
  const steps = key.split('.');
  return steps.some((step) => INHERITED.has(step)) ? [] : steps;
}

function memberAt(root: JsonRecord, key: string): unknown {
  const steps = stepsOf(key);
  if (steps.length === 0) return undefined;
  return steps.reduce<unknown>((at, step) => (isObject(at) ? ownMember(at, step) : undefined), root);
}

function put(root: JsonRecord, key: string, value: unknown): void {
  const steps = stepsOf(key);
  const name = steps.at(-1);
  if (name === undefined) return;
  let parent = root;
  for (const step of steps.slice(0, -1)) {
    const child = ownMember(parent, step);
    const record = isObject(child) ? child : {};
    parent[step] = record;
    parent = record;
  }
  parent[name] = value;
}

function remove(root: JsonRecord, key: string): void {
  const steps = stepsOf(key);
  const name = steps.at(-1);
  const parent = steps.length > 1 ? memberAt(root, steps.slice(0, -1).join('.')) : root;
  if (name !== undefined && isObject(parent)) delete parent[name];
}
