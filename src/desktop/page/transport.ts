import { decodeMessage, encodeMessage, type Message } from '../wire/message';
import type { DesktopBridge } from './bridge-types';

/** The window's messages, over one socket that opens with the document. */
export type Transport = Pick<DesktopBridge, 'invoke' | 'send' | 'sendSync' | 'on'>;

const DISCONNECTED = 'The connection to the application is lost';
const ASK_EVERY_MS = 200;

/**
 * Loads the page again once the application answers it. With the browser's network the cookie has gone: each refused
 * question has the application set it again.
 */
async function startAnew(): Promise<void> {
  const isAnswered = () =>
    fetch(location.href, { method: 'HEAD' }).then(
      ({ ok }) => ok,
      () => false,
    );
  do await new Promise((resolve) => setTimeout(resolve, ASK_EVERY_MS));
  while (!(await isAnswered()));
  location.reload();
}

export function createTransport(key: string): Transport {
  const socket = new WebSocket(`ws://${location.host}/~socket?window=${key}`);
  const calls = new Map<unknown, { resolve(result: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  /** What was said before the socket was open. */
  let unsent: Message[] = [];
  let sent = 0;
  let called = 0;

  function post(message: Message): void {
    if (socket.readyState === WebSocket.CONNECTING) {
      // Kept as a copy: one that can't be sent fails here, and not with all the others as the socket opens.
      unsent.push(decodeMessage(encodeMessage(message)));
      return;
    }
    socket.send(encodeMessage(message));
    sent += 1;
  }

  function receive([kind, first, second, third, code]: Message): void {
    if (kind === 'reply') {
      const call = calls.get(first);
      calls.delete(first);
      if (second) call?.resolve(third);
      else call?.reject(Object.assign(new Error(String(third)), typeof code === 'string' && { code }));
      return;
    }
    for (const listener of [...(listeners.get(String(first)) ?? [])]) {
      try {
        listener(second);
      } catch (error) {
        reportError(error);
      }
    }
  }

  socket.onopen = () => {
    const waiting = unsent;
    unsent = [];
    for (const message of waiting) post(message);
  };
  socket.onmessage = ({ data }) => receive(decodeMessage(String(data)));
  // Never for a document that is left, so this one stands, and hears of nothing any more.
  socket.onclose = () => {
    for (const { reject } of calls.values()) reject(new Error(DISCONNECTED));
    calls.clear();
    void startAnew();
  };

  return {
    invoke(channel, ...args) {
      called += 1;
      const call = called;
      if (socket.readyState > WebSocket.OPEN) return Promise.reject(new Error(DISCONNECTED));
      return new Promise((resolve, reject) => {
        calls.set(call, { resolve, reject });
        post(['invoke', call, channel, args]);
      });
    },
    send: (channel, ...args) => post(['send', 0, channel, args]),
    sendSync(channel) {
      const request = new XMLHttpRequest();
      request.open('POST', '/~sync', false);
      request.setRequestHeader('x-window', key);
      // The question may not overtake what was sent before it.
      request.send(encodeMessage([channel, sent, unsent]));
      unsent = [];
      const [answered, result] = decodeMessage(request.responseText);
      if (!answered) throw new Error(String(result));
      return result;
    },
    on(channel, listener) {
      const ofChannel = listeners.get(channel) ?? new Set();
      listeners.set(channel, ofChannel);
      ofChannel.add(listener);
      return () => void ofChannel.delete(listener);
    },
  };
}
