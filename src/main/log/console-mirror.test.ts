/*
 * Installs the mirror on a fake console that collects what is printed, beside a list of the
 * records written. Comparing the two shows what reaches the terminal, what reaches the log and
 * what reaches only one of them. The process's own failure events are replaced by captured
 * handlers, which the tests call themselves.
 */
import { expect, it } from 'vitest';
import { installConsoleMirror, type MirroredConsole } from './console-mirror';
import type { LogRecord } from './writer';

function setUp() {
  const printed: unknown[][] = [];
  const records: LogRecord[] = [];
  const console: MirroredConsole = {
    warn: (...args) => void printed.push(args),
    error: (...args) => void printed.push(args),
  };
  return { printed, records, console, write: (record: LogRecord) => void records.push(record) };
}

it('mirrors warnings and errors once, after the terminal has them, until it is taken away', () => {
  const { printed, records, console, write } = setUp();
  const own = console.warn;
  const failure = new Error('no disk');
  const uninstall = installConsoleMirror({ console, write });
  // A second installation answers the first one's uninstaller and wraps nothing; a second wrapping
  // would record each warning twice.
  expect(installConsoleMirror({ console, write })).toBe(uninstall);

  console.warn('%d files', 3);
  console.error('failed:', failure);
  expect(printed).toEqual([
    ['%d files', 3],
    ['failed:', failure],
  ]);
  expect(records[0]).toEqual({ level: 'warn', tag: 'console', msg: '3 files', extra: null });
  // The error is the second argument, and its stack is still found.
  expect(records[1]).toMatchObject({ level: 'error', extra: { stack: failure.stack } });

  uninstall();
  expect(console.warn).toBe(own);
  console.warn('alone');
  expect(records).toHaveLength(2);
});

it('prints what the writer itself complains of, and survives its failure', () => {
  const { printed, records, console, write } = setUp();
  installConsoleMirror({
    console,
    write: (record) => {
      write(record);
      // Comes while a record is being written, so it is printed but not recorded; otherwise the
      // writer would call itself without end.
      console.warn('from the writer');
      throw new Error('disk full');
    },
  });
  console.error('one');
  console.error('two');
  expect(printed.flat()).toEqual(['one', 'from the writer', 'two', 'from the writer']);
  // The second record shows that the writer's throw didn't leave the mirror switched off.
  expect(records.map(({ msg }) => msg)).toEqual(['one', 'two']);
});

it('writes uncaught failures, whatever was thrown', () => {
  const { printed, records, console, write } = setUp();
  let reject: (failure: unknown) => void = () => undefined;
  installConsoleMirror({ console, write, onUnhandledRejection: (handler) => (reject = handler) });
  reject('no reason');
  reject(new Error('lost'));
  expect(printed).toHaveLength(2);
  // A thrown string has no stack, so `extra` is null.
  expect(records[0]).toEqual({ level: 'error', tag: 'uncaught', msg: '[unhandledRejection] no reason', extra: null });
  expect(records[1]).toMatchObject({ tag: 'uncaught', extra: { stack: expect.stringContaining('Error: lost') } });
});

it('writes an uncaught failure that the terminal cannot print, and goes on', () => {
  const { records, console, write } = setUp();
  // Has to be replaced before the installation, since the mirror keeps the console's functions as
  // it finds them then.
  console.error = () => {
    throw new Error('not printable');
  };
  let fail: (failure: unknown) => void = () => undefined;
  installConsoleMirror({ console, write, onUncaughtException: (handler) => (fail = handler) });
  fail('lost');
  expect(records.map(({ msg }) => msg)).toEqual(['[uncaughtException] lost']);
});
