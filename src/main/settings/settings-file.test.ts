/*
 * Runs the dotted-key settings store over a disk held in memory and checks what it reads, what it
 * writes back and what it does when either fails. A test gives `setUp` a text, opens the file over
 * it, and can then compare the values answered, the JSON on the disk and the recorded log lines.
 * The disk object is shared and changeable, so a test can lock it or swap its text between two
 * calls. Opening already reads the disk and may move the file, so the order of `locked` and
 * `open()` matters.
 */
import { describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createSettingsFile, type SettingsDisk } from './settings-file';

/** A file in memory; a text that starts with "!" fails its read with that code. */
function setUp(text: string | null) {
  // `aside` keeps the moved texts in order. `locked` makes replacing and moving fail, while
  // reading still works.
  const disk = { text, aside: [] as (string | null)[], locked: false };
  const port: SettingsDisk = {
    read() {
      if (disk.text?.startsWith('!')) throw Object.assign(new Error('no'), { code: disk.text.slice(1) });
      return disk.text;
    },
    replace(next) {
      if (disk.locked) throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
      disk.text = next;
    },
    setAside() {
      if (disk.locked) throw Object.assign(new Error('no'), { code: 'EPERM' });
      disk.aside.push(disk.text);
      disk.text = null;
    },
  };
  const log = createRecordingLog();
  // Each `open()` builds a new file over the same disk, so a second one reads what the first
  // stored.
  return { disk, log, open: () => createSettingsFile({ disk: port, log }), stored: () => JSON.parse(disk.text ?? '') };
}

it('reads flat and nested keys alike and writes them nested', () => {
  // `audio.countIn` is there twice, and the nested `oneBar` wins over the flat `off`. Only names
  // at the top are split at their dots, so `usb.1` stays one name.
  const flatAndNested = {
    'audio.speakers': 'mono',
    'audio.countIn': 'off',
    audio: { countIn: 'oneBar', rigs: { 'usb.1': { name: 'Desk' } } },
    customer: null,
  };
  const { open, stored } = setUp(`\uFEFF${JSON.stringify(flatAndNested)}`);
  const file = open();
  expect(file.get('audio.speakers')).toBe('mono');
  expect(file.get('audio.countIn')).toBe('oneBar');
  // A stored null counts as a value; only `undefined` means that there is none.
  expect(file.has('customer')).toBe(true);

  file.set('lyrics.linesPerPage', 2);
  file.delete('audio.countIn');
  const nested = {
    audio: { speakers: 'mono', rigs: { 'usb.1': { name: 'Desk' } } },
    customer: null,
    lyrics: { linesPerPage: 2 },
  };
  expect(stored()).toEqual(nested);
  expect(open().get('audio')).toEqual(nested.audio);

  file.clear();
  expect(stored()).toEqual({});
});

it('holds what the file holds, not what callers do to their values', () => {
  const { open } = setUp(null);
  const file = open();
  // JSON has no NaN, so `set` stores null in its place.
  const rigs = { a: { level: Number.NaN } };
  file.set('audio.rigs', rigs);
  rigs.a.level = 1;
  Object.assign(file.get('audio.rigs') as object, { b: 1 });
  expect(file.get('audio.rigs')).toEqual({ a: { level: null } });
  file.set('audio.rigs', undefined);
  expect(file.has('audio.rigs')).toBe(false);
});

// The first three hold a forbidden step, so nothing is stored for them. `toString` may be stored,
// and reads as absent before that only because own members alone are looked up.
it.each(['__proto__.polluted', 'audio.constructor.name', 'prototype', 'toString', 'audio.toString.name'])(
  'never reaches an inherited member through %s',
  (key) => {
    const { open, stored } = setUp('{"audio":{}}');
    const file = open();
    expect(file.get(key)).toBeUndefined();
    file.set(key, 'x');
    file.set('a', 1);
    expect(({} as Record<string, unknown>).polluted).toBeUndefined();
    expect(stored().a).toBe(1);
    file.delete(key);
    expect(file.has(key)).toBe(false);
  },
);

it.each([
  ['a list', 'deep', JSON.parse('['.repeat(3000) + ']'.repeat(3000))],
  ['a record', 'deep', JSON.parse(`${'{"a":'.repeat(3000)}1${'}'.repeat(3000)}`)],
  ['a key', 'deep'.padEnd(6000, '.a'), 1],
])('refuses %s of thousands of levels, and stores what comes next', (_, key, value) => {
  const { open, stored } = setUp('{"a":1}');
  const file = open();
  // The levels are checked before the disk is touched. The long key has 2999 steps, which leaves
  // fewer than zero of the 100 levels for its value.
  expect(() => file.set(key, value)).toThrow('too deep');
  file.set('b', 2);
  expect(stored()).toEqual({ a: 1, b: 2 });
});

it('says in a sentence why a setting is not stored, and keeps the one before', () => {
  const { disk, log, open } = setUp('{"a":1}');
  const file = open();
  disk.locked = true;
  expect(() => file.set('a', 2)).toThrow('That change couldn’t be saved because the disk is full.');
  // Memory takes the new record only after the disk has, so a failed write leaves both at 1.
  expect(file.get('a')).toBe(1);
  expect(log.lines).toMatchObject([{ name: 'settings.file.not-written', payload: { reason: 'ENOSPC' } }]);
});

it.each(['EACCES', 'EIO'])('stays in its place while it cannot be read for the moment (%s)', (code) => {
  const { disk, log, open, stored } = setUp(`!${code}`);
  const file = open();
  expect(() => file.set('b', 2)).toThrow('That change couldn’t be saved.');
  expect(disk).toMatchObject({ text: `!${code}`, aside: [] });
  expect(log.lines[0]).toMatchObject({ name: 'settings.file.unreadable', payload: { reason: code } });

  // The read that failed is still due, so the next `set` reads first and `a` survives beside `b`.
  disk.text = '{"a":1}';
  file.set('b', 2);
  expect(stored()).toEqual({ a: 1, b: 2 });
  expect([file.get('a'), disk.aside]).toEqual([1, []]);
});

describe('a broken file', () => {
  it.each([
    ['{"auth":{"refreshToken":"abc"', 'no-json-record'],
    ['', 'no-json-record'],
    ['[1]', 'no-json-record'],
    [`{"a":${'['.repeat(101)}${']'.repeat(101)}}`, 'nested-too-deep'],
  ])('(%s) is kept aside', (text, reason) => {
    // In the last row the record may have 100 levels below it, and the 101st list is one too many.
    const { disk, log, open, stored } = setUp(text);
    const file = open();
    expect(disk.aside).toEqual([text]);
    expect(log.lines).toEqual([{ level: 'warn', name: 'settings.file.unreadable', payload: { reason } }]);
    file.set('a', 1);
    expect(stored()).toEqual({ a: 1 });
  });

  it('is never replaced while it cannot be moved', () => {
    const { disk, open, stored } = setUp('{');
    // Locked before opening, so the move fails then and again in `set`, ahead of any replacing.
    disk.locked = true;
    const file = open();
    expect(() => file.set('a', 1)).toThrow();
    expect(disk.text).toBe('{');
    expect(file.has('a')).toBe(false);

    disk.locked = false;
    file.set('a', 1);
    expect(disk.aside).toEqual(['{']);
    expect(stored()).toEqual({ a: 1 });
  });
});
