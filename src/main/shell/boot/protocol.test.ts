/*
 * Checks how links reach their sinks, how a command line yields one, and how the scheme is
 * registered with the operating system. The sinks and the registering call are fakes that record
 * their arguments. Routing and command lines are tested against one list, two schemes with
 * 'preview' added by withRegisteredScheme.
 */
import { describe, expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createDeepLinkRouter, protocolUrlIn, registerProtocolHandler, withRegisteredScheme } from './protocol';

const accepted = withRegisteredScheme(['vezireraru://', 'razudurizeror://'], 'preview');

// The start of a link decides whether it is accepted, before its route is looked at: the fourth
// row contains '://activate' and is refused all the same.
test.each([
  ['razudurizeror://activate?code=1', 'activation'],
  ['preview://activate', 'activation'],
  ['vezireraru://oauth/callback?code=1', 'oauth-callback'],
  ['https://example.org/://activate', null],
  ['no link', null],
])('routes %s to %s', (url, to) => {
  const log = createRecordingLog();
  const heard: string[][] = [];
  const router = createDeepLinkRouter(
    {
      activation: (link) => heard.push(['activation', link]),
      oauthCallback: (link) => heard.push(['oauth-callback', link]),
    },
    log,
    accepted,
  );
  expect(router.route(url)).toBe(to);
  expect(heard).toEqual(to ? [[to, url]] : []);
  // The link itself can hold a sign-in code, so the log names only where it went or its scheme.
  expect(log.lines).toEqual([
    to
      ? { level: 'event', name: 'shell.deep-link.routed', payload: { to } }
      : { level: 'warn', name: 'shell.deep-link.refused', payload: { scheme: url.split(':')[0] } },
  ]);
});

test('finds the first accepted link of a command line', () => {
  expect(protocolUrlIn(['player', 'https://x', 'preview://a', 'vezireraru://b'], accepted)).toBe('preview://a');
  expect(protocolUrlIn(['player', '--flag'], accepted)).toBeNull();
  // toBe asks for the same array: a scheme already in the list adds nothing and makes no copy.
  expect(withRegisteredScheme(accepted, 'preview')).toBe(accepted);
});

describe('registers the scheme', () => {
  test.each([
    ['packaged, for itself', true, ['player'], [['own']]],
    ['unpackaged, with its script', false, ['node', '/app/entry.js'], [['own', '/bin/node', ['/app/entry.js']]]],
    ['unpackaged without a script, not at all', false, ['node'], []],
  ])('%s', (_, isPackaged, argv, expected) => {
    const calls: unknown[] = [];
    const app = { isPackaged, setAsDefaultProtocolClient: (...args: unknown[]) => calls.push(args) > 0 };
    registerProtocolHandler({ app, execPath: '/bin/node', argv, log: createRecordingLog() }, 'own');
    expect(calls).toEqual(expected);
  });
});
