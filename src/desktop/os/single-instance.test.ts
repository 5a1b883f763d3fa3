/*
 * Checks that one holder at a time gets a profile's lock, and that refused starts deliver their
 * command lines to it. Most of it runs inside the test process, where several instances compete
 * for real locks and sockets in a temporary folder. Where a process has to die or many must start
 * at once, the module is compiled into a small program and spawned.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { transformWithOxc } from 'vite';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createSingleInstance } from './single-instance';

let folder: string;
const started: ChildProcess[] = [];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'instance-'));
});

afterEach(() => {
  for (const child of started.splice(0)) child.kill('SIGKILL');
  rmSync(folder, { recursive: true });
});

/**
 * Instances in one process exclude each other as processes do, since flock locks the open file and
 * each request opens the lock file anew. The temporary folder serves as the runtime folder:
 * mkdtemp makes it with mode 0700, which isPrivate demands.
 */
function instance(profile: string, commandLine: string[] = []) {
  const received: (readonly string[])[] = [];
  const made = createSingleInstance({
    profileFolder: () => join(folder, profile),
    commandLine,
    environment: { XDG_RUNTIME_DIR: folder },
    onSecondInstance: (line) => received.push(line),
  });
  return { ...made, received };
}

/** A process of its own that asks for the lock, says what it was answered, and stays. */
async function startProcess(profile: string): Promise<{ child: ChildProcess; answer: Promise<string> }> {
  const source = new URL('single-instance.ts', import.meta.url).pathname;
  const { code } = await transformWithOxc(readFileSync(source, 'utf8'), source);
  // Its own: while others start, it would be read half written.
  const program = join(folder, `program-${started.length}.mjs`);
  // The interval keeps a child alive after its answer, because the server is unreferenced. A
  // winner that ended would free the lock, and a later child could win too.
  writeFileSync(
    program,
    `${code}
     const [profile, folder] = process.argv.slice(2);
     const made = createSingleInstance({ profileFolder: () => profile, commandLine: [], environment: { XDG_RUNTIME_DIR: folder }, onSecondInstance() {} });
     process.stdout.write(made.request() ? 'first' : 'second');
     setInterval(() => {}, 1000);`,
  );
  const child = spawn(process.execPath, [program, join(folder, profile), folder], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  started.push(child);
  // Wrapped in an object, the answer isn't awaited along with startProcess, so a caller can spawn
  // several children before it waits for what they say.
  return { child, answer: once(child.stdout, 'data').then(String) };
}

test('a refused start hands its command line to the running one, and another profile is free', async () => {
  const first = instance('a');
  const second = instance('a', ['program', 'scheme://host/päth?a=1 2', '--flag']);

  expect(first.request()).toBe(true);
  expect(first.request()).toBe(true);
  expect(second.request()).toBe(false);
  expect(instance('b').request()).toBe(true);

  // The receiver calls its listener in the same step in which it sends the acknowledgement, so the
  // line has arrived once this is true.
  expect(await second.handedOver()).toBe(true);
  expect(first.received).toEqual([['program', 'scheme://host/päth?a=1 2', '--flag']]);
});

test('a successor finds a released lock free and is reached by later starts', async () => {
  const first = instance('a');
  first.request();
  first.release();

  const successor = instance('a');
  expect(successor.request()).toBe(true);
  const later = instance('a', ['later']);
  expect(later.request()).toBe(false);
  expect(await later.handedOver()).toBe(true);
  expect(successor.received).toEqual([['later']]);
});

test('the lock of a killed process is free at once', async () => {
  const { child, answer } = await startProcess('a');
  expect(await answer).toBe('first');
  const next = instance('a');
  expect(next.request()).toBe(false);

  child.kill('SIGKILL');
  await once(child, 'exit');
  // The killed child left its socket file behind; the new holder removes it before it listens.
  expect(next.request()).toBe(true);
});

test('of many starts at the same moment exactly one wins', async () => {
  const processes = await Promise.all(Array.from({ length: 8 }, () => startProcess('a')));
  const answers = await Promise.all(processes.map(({ answer }) => answer));
  expect(answers.filter((answer) => answer === 'first')).toHaveLength(1);
});
