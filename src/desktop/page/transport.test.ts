import { afterEach, expect, test, vi } from 'vitest';
import { decodeMessage, encodeMessage, type Message } from '../wire/message';
import { createTransport } from './transport';

afterEach(() => vi.unstubAllGlobals());

/** A page whose socket opens when the test says so. */
function loadingPage() {
  const socket = {
    readyState: 0,
    heard: [] as Message[],
    send: (text: string) => void socket.heard.push(decodeMessage(text)),
    onopen: () => undefined,
    onmessage: (_: { data: string }) => undefined,
  };
  vi.stubGlobal('location', { host: 'page.localhost' });
  vi.stubGlobal(
    'WebSocket',
    Object.assign(
      function open() {
        return socket;
      },
      { CONNECTING: 0 },
    ),
  );
  const transport = createTransport('key');
  const open = () => {
    socket.readyState = 1;
    socket.onopen();
  };
  return { transport, socket, open };
}

test('what is said before the socket opens goes out as it was then, and what cannot go fails its own caller alone', async () => {
  const { transport, socket, open } = loadingPage();
  const circle: unknown[] = [];
  circle.push(circle);
  const note = { step: 1, endSec: Number.POSITIVE_INFINITY };
  expect(() => transport.send('note', circle)).toThrow();
  await expect(transport.invoke('ask', circle)).rejects.toThrow();
  transport.send('note', note);
  const answer = transport.invoke('ask', 'now');
  note.step = 2;
  open();

  expect(socket.heard).toEqual([
    ['send', 0, 'note', [{ step: 1, endSec: Number.POSITIVE_INFINITY }]],
    ['invoke', 2, 'ask', ['now']],
  ]);
  socket.onmessage({ data: encodeMessage(['reply', 2, true, 'later']) });
  expect(await answer).toBe('later');
});
