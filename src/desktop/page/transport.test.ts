/*
 * Drives the page's transport with a plain object as its socket, so that each test decides when
 * the connection opens, answers and closes. What the transport sends is decoded into a list, and
 * replies go in through the handler that the transport has set. The first test follows messages
 * from before the opening to their replies, the second a lost connection up to the reload.
 */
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
    onclose: () => undefined,
  };
  const reload = vi.fn();
  vi.stubGlobal('location', { host: 'page.localhost', reload });
  // A constructor that returns an object hands it to `new`, so the transport puts its handlers on
  // this very socket. It also compares readyState with the two constants.
  vi.stubGlobal(
    'WebSocket',
    Object.assign(
      function open() {
        return socket;
      },
      { CONNECTING: 0, OPEN: 1 },
    ),
  );
  const transport = createTransport('key');
  const open = () => {
    socket.readyState = 1;
    socket.onopen();
  };
  const close = () => {
    socket.readyState = 3;
    socket.onclose();
  };
  return { transport, socket, open, close, reload };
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
  // The queue holds a copy, so step is still 1 in what goes out.
  note.step = 2;
  open();

  // The failed invoke used up number 1, so this call is 2 and the next one 3.
  expect(socket.heard).toEqual([
    ['send', 0, 'note', [{ step: 1, endSec: Number.POSITIVE_INFINITY }]],
    ['invoke', 2, 'ask', ['now']],
  ]);
  socket.onmessage({ data: encodeMessage(['reply', 2, true, 'later']) });
  expect(await answer).toBe('later');

  const refused = transport.invoke('ask');
  socket.onmessage({ data: encodeMessage(['reply', 3, false, 'No room', 'ENOSPC']) });
  await expect(refused).rejects.toMatchObject({ message: 'No room', code: 'ENOSPC' });
});

test('calls of a connection that is lost fail, and the page starts anew once it is answered', async () => {
  const { transport, open, close, reload } = loadingPage();
  // The first question is refused and the second answered, so the reload has to wait for two
  // rounds.
  const statuses = [403, 200];
  vi.stubGlobal('fetch', async () => ({ ok: statuses.shift() === 200 }));
  open();
  const waiting = transport.invoke('ask');
  close();
  await expect(waiting).rejects.toThrow('connection to the application is lost');
  await expect(transport.invoke('ask')).rejects.toThrow('connection to the application is lost');
  await vi.waitFor(() => expect(reload).toHaveBeenCalledOnce());
  expect(statuses).toEqual([]);
});
