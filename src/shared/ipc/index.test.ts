/*
 * Holds the joined contract to fixed numbers and rules: which namespaces there are and how large,
 * how many rows of each kind, how channels are named and which windows a push reaches. The tables
 * are the real ones, read at the top and shared unchanged by the tests, so adding or removing a
 * row means changing the numbers here.
 */
import { describe, expect, it } from 'vitest';
import { push, pushTable, type RowsOf } from './define';
import { contract, type PushChannel, pushChannelsOf, pushes, reports } from './index';

const namespaces = Object.entries(contract);
const contractRows: RowsOf<typeof contract>[] = namespaces.flatMap(([, rows]) => Object.values(rows));
/**
 * The reports stand outside `contract`, so they are added here: 235 contract rows and 12 reports
 * make 247 calls.
 */
const calls = [...contractRows, ...Object.values(reports)];

describe('the contract', () => {
  it('holds each namespace with its rows, in order', () => {
    expect(namespaces.map(([name, rows]) => `${name} ${Object.keys(rows).length}`)).toEqual([
      'store 3',
      'device 1',
      'window 6',
      'displays 3',
      'network 2',
      'diagnostics 3',
      'speakerLayout 4',
      'sound 2',
      'app 1',
      'auth 7',
      'api 1',
      'defaults 2',
      'update 3',
      'catalogue 7',
      'librarySync 3',
      'media 1',
      'download 2',
      'downloadManager 16',
      'content 1',
      'imageCache 1',
      'files 1',
      'serviceMusic 4',
      'preview 1',
      'playlists 40',
      'cloudSync 7',
      'userMedia 23',
      'songs 11',
      'fullMix 6',
      'songUpgrades 9',
      'playback 47',
      'playbackPosition 3',
      'reporting 7',
      'settings 7',
    ]);
  });

  it('holds 312 rows, each call on a channel of its own', () => {
    const ofKind = (kind: string) => calls.filter((row) => row.kind === kind).length;
    // 231 + 15 + 1 are the 247 calls, and the 65 pushes bring them to 312.
    expect([ofKind('invoke'), ofKind('send'), ofKind('sendSync'), Object.keys(pushes).length]).toEqual([
      231, 15, 1, 65,
    ]);
    expect(new Set(calls.map((row) => row.channel)).size).toBe(calls.length);
  });

  it('names every channel as lower-case words behind the prefix of its area', () => {
    const odd = [...calls, ...Object.values(pushes)].filter(
      ({ channel }) => !/^[a-z]+(-[a-z]+)*:[a-z]+(-[a-z]+)*$/.test(channel),
    );
    // `deep-link` has no colon and is the one exception. A name such as `dm:getStatus` would land
    // in this list for its capital.
    expect(odd.map((row) => row.channel)).toEqual(['deep-link']);
  });

  it('leaves the names that the bridges take for their own members', () => {
    expect(Object.keys(contract).filter((name) => ['tenant', 'menu', 'on'].includes(name))).toEqual([]);
    expect(contract.userMedia).not.toHaveProperty('pathForFile');
    expect(contract.diagnostics).not.toHaveProperty('onUploadProgress');
  });
});

describe('pushes', () => {
  it.each<{ channel: PushChannel; controller: boolean; output: boolean }>([
    { channel: 'menu:action', controller: true, output: false },
    { channel: 'playback:volume-change', controller: false, output: true },
    { channel: 'playback:state-update', controller: true, output: true },
  ])('reach the windows that their row names: $channel', ({ channel, controller, output }) => {
    const received = (channels: readonly string[]) => channels.includes(channel);
    expect([received(pushChannelsOf('controller')), received(pushChannelsOf('output'))]).toEqual([controller, output]);
  });

  it('are 64 for the controller and 29 for the output window', () => {
    // Of the 65 pushes, 28 go to both windows, 36 to the controller alone and 1 to the output
    // alone: 36 + 28 = 64 and 28 + 1 = 29.
    expect([pushChannelsOf('controller').length, pushChannelsOf('output').length]).toEqual([64, 29]);
  });

  it('stand under their own channel, or the table does not compile', () => {
    pushTable({
      // @ts-expect-error: the key isn't the row's channel
      'menu:acton': push<string>()('menu:action', 'controller'),
    });
    pushTable({ 'menu:action': push<string>()('menu:action', 'controller') });
  });
});
