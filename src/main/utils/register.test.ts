/*
 * Registers made-up rows with a registry that only writes down each claim, then calls the captured
 * answers as a window's message would. This shows which registry method a row's kind leads to, and
 * which arguments get through to the handler. `rowsExcept` is checked on a namespace of the real
 * contract.
 */
import { expect, it } from 'vitest';
import { contract } from '../../shared/ipc';
import { invoke, send, sendSync } from '../../shared/ipc/define';
import { register, rowsExcept } from './register';

it("claims each row by its kind, in order, and hands over the window's arguments", async () => {
  const claims: [by: string, channel: string, answer: (...args: unknown[]) => unknown][] = [];
  const registry = {
    handle: (channel: string, answer: (...args: unknown[]) => unknown) => void claims.push(['handle', channel, answer]),
    on: (channel: string, answer: (...args: unknown[]) => unknown) => void claims.push(['on', channel, answer]),
    handleSync: (channel: string, answer: () => unknown) => void claims.push(['handleSync', channel, answer]),
  };
  const rows = {
    ask: invoke<[a: string, b: number], string>()('test:ask'),
    tell: send<[fact: string]>()('test:tell'),
    know: sendSync<string>()('test:know'),
  } as const;
  const heard: unknown[][] = [];
  // The handlers stand in the reverse order of the rows, so the expected order of claims can only
  // come from the rows.
  register(registry, rows, {
    know: (...args: unknown[]) => `fact after ${args.length} arguments`,
    tell: (...args) => void heard.push(args),
    ask: async (...args) => `answer to ${args}`,
  });

  expect(claims.map(([by, channel]) => `${by} ${channel}`)).toEqual([
    'handle test:ask',
    'on test:tell',
    'handleSync test:know',
  ]);
  // All three get the same two arguments; the synchronous one drops them, so `know` counts 0.
  const answers = claims.map(([, , answer]) => answer('a', 1));
  expect(await answers[0]).toBe('answer to a,1');
  expect(heard).toEqual([['a', 1]]);
  expect(answers[2]).toBe('fact after 0 arguments');
});

it('leaves out the members that another registrar answers', () => {
  const { getDownloadedMediaItems, ...rest } = contract.downloadManager;
  expect(rowsExcept(contract.downloadManager, 'getDownloadedMediaItems')).toEqual(rest);
  expect(getDownloadedMediaItems.channel).toBe('dm:get-downloaded-media-items');
});
