/*
 * Plays the page's side against real channels, page links and one push encoder, with only the
 * socket replaced by a fake. What the link sends is collected in the fake and decoded again, and
 * what a page would send is encoded and emitted as the socket's event. Each test gets new channels
 * and an empty list of errors, which both the channels and the links fill through `report`.
 */
import { EventEmitter } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { decodeMessage, encodeMessage, type Message } from '../wire/message';
import { type Channels, createChannels } from './channels';
import { createPageLink, type PageLink } from './page-link';
import { createPushEncoder } from './push-encoder';

/** The page's end of a socket, as far as a link sees it. */
class FakeSocket extends EventEmitter {
  readonly sent: (string | Buffer)[] = [];
  bufferedAmount = 0;
  send = (text: string | Buffer) => void this.sent.push(text);
  /**
   * Emits at once, so the link has let go of the socket by the time this returns.
   */
  terminate = () => void this.emit('close');
  get messages(): Message[] {
    return this.sent.map((text) => decodeMessage(String(text)));
  }
  receive(...message: unknown[]): void {
    this.emit('message', Buffer.from(encodeMessage(message)));
  }
}

let errors: unknown[];
let channels: Channels;
/**
 * Shared by all links, since it can reuse a text only for windows that push through the same
 * encoder.
 */
const encodePush = createPushEncoder();

beforeEach(() => {
  errors = [];
  channels = createChannels((error) => errors.push(error));
});

const openLink = (role = 'controller', own = new Map<string, () => unknown>()) =>
  createPageLink({ role, channels, own, encodePush, report: (error) => errors.push(error) });

function connect(link: PageLink): FakeSocket {
  const socket = new FakeSocket();
  link.accept(socket as unknown as WebSocket);
  return socket;
}

test('pushes wait for the page, and a push for two windows is encoded once', () => {
  const links = [openLink(), openLink('output')];
  // Plain JSON would turn Infinity into null, so this also shows that the wire format keeps it.
  const state = { durationSec: Number.POSITIVE_INFINITY };
  for (const link of links) link.push('state', state);
  const [first, second] = links.map(connect);
  expect(first?.messages).toEqual([['push', 'state', state]]);
  // `toBe` compares identity: both sockets were given the very same Buffer.
  expect(second?.sent[0]).toBe(first?.sent[0]);
});

test('a payload changed between two pushes to a window arrives as it was each time', () => {
  const link = openLink();
  const socket = connect(link);
  const state = { step: 1 };
  link.push('state', state);
  // The object stays the same and no microtask runs in between, so only the encoder's set of
  // windows tells it that its text may be out of date.
  state.step = 2;
  link.push('state', state);
  expect(socket.messages).toEqual([
    ['push', 'state', { step: 1 }],
    ['push', 'state', { step: 2 }],
  ]);
});

test('a page that waits is answered after all that it sent before, on the way or not yet sent', async () => {
  const heard: unknown[] = [];
  channels.on('note', (note) => heard.push(note));
  channels.handleSync('heard', () => [...heard]);
  const link = openLink();
  // No socket is open, so there is nothing to wait for: the unsent message is handled first, then
  // the question.
  const early = link.answerSync(encodeMessage(['heard', 0, [['send', 0, 'note', ['unsent']]]]));
  expect(decodeMessage(await early)).toEqual([true, ['unsent']]);

  const socket = connect(link);
  // The page says it has sent 2 messages over this socket, and the link has counted 0 since
  // `accept`. The question therefore waits until the second `receive` below brings the count to 2.
  const answer = link.answerSync(encodeMessage(['heard', 2, []]));
  socket.receive('send', 0, 'note', ['first']);
  socket.receive('send', 0, 'note', ['second']);
  expect(decodeMessage(await answer)).toEqual([true, ['unsent', 'first', 'second']]);
});

test('a page that waits is answered also when the end of a long message stays with it', async () => {
  channels.handleSync('mode', () => 'test');
  const link = openLink();
  connect(link);
  // The one message announced here never comes, so the answer is held until the link's timer of
  // 1000 ms runs out; the test really takes that second.
  expect(decodeMessage(await link.answerSync(encodeMessage(['mode', 1, []])))).toEqual([true, 'test']);
});

test('one bad message or listener stops nothing', () => {
  const heard: unknown[] = [];
  channels.on('note', () => {
    throw new Error('first listener');
  });
  channels.on('note', (note) => heard.push(note));
  const socket = connect(openLink());
  socket.emit('message', Buffer.from('{}'));
  socket.receive('send', 0, 'unknown', []);
  socket.receive('send', 0, 'note', [1]);
  expect(heard).toEqual([1]);
  // One error each for the text that is no message, the channel without listeners and the listener
  // that throws.
  expect(errors).toHaveLength(3);
});

test('a call that fails tells the page what failed, and its code where it has one', async () => {
  const socket = connect(openLink());
  channels.handle('keep', () => Promise.reject(Object.assign(new Error('No room'), { code: 'ENOSPC' })));
  socket.receive('invoke', 1, 'keep', []);
  socket.receive('invoke', 2, 'unknown', []);
  // The two replies are compared as sets, so their order doesn't matter.
  await vi.waitFor(() =>
    expect(new Set(socket.messages)).toEqual(
      new Set([
        ['reply', 1, false, 'No room', 'ENOSPC'],
        ['reply', 2, false, 'No handler for unknown', null],
      ]),
    ),
  );
});

test('what fails after a message was taken is reported too', async () => {
  // The link doesn't wait for its own listeners, so this rejection comes after the message was
  // handled and counted.
  const own = new Map([['desktop:late', () => Promise.reject(new Error('too late'))]]);
  const socket = connect(openLink('controller', own));
  socket.receive('send', 0, 'desktop:late', []);
  // Too deep to be sent back with an answer.
  const call = '['.repeat(300_000) + ']'.repeat(300_000);
  // The call is a nested list and not a number, so no reply can name it and the failure goes to
  // `report`, as the second error.
  socket.emit('message', Buffer.from(`["invoke",${call},"unknown",[]]`));
  await vi.waitFor(() => expect(errors).toHaveLength(2));
});

test('a hanging page and a crashed one hold no messages here', () => {
  const link = openLink();
  const socket = connect(link);
  // Above the link's limit of 64 * 1024 * 1024 = 67,108,864 bytes, so the push is dropped and not
  // kept for later.
  socket.bufferedAmount = 100_000_000;
  link.push('state', 1);
  expect(socket.sent).toEqual([]);
  socket.terminate();
  link.pause();
  // Pushed without a socket, this would normally wait for the next one; the pause is what discards
  // it.
  link.push('state', 2);
  link.resume();
  expect(connect(link).sent).toEqual([]);
});
