import type { WebSocket } from 'ws';
import { createSecret } from '../server/secret';
import { decodeMessage, encodeMessage } from '../wire/message';
import type { Channels } from './channels';
import type { PushEncoder } from './push-encoder';

/** The messages of one window, whichever document it shows. They arrive in the order they were sent, both ways. */
export interface PageLink {
  /** What the window's bridge names to connect as this window. */
  readonly key: string;
  /** Whether a document has its socket open. */
  isConnected(): boolean;
  push(channel: string, payload: unknown): void;
  accept(socket: WebSocket): void;
  /** Answers a page that waits, after all that it sent before and that can arrive; the text is the reply's message. */
  answerSync(body: string): Promise<string>;
  /** From now on nothing is sent or kept for the page; a new document may connect again after `resume`. */
  pause(): void;
  resume(): void;
}

export interface PageLinkOptions {
  readonly role: string;
  readonly channels: Channels;
  /** The shell's own channels, which any bridge may use. */
  readonly own: ReadonlyMap<string, (...args: unknown[]) => unknown>;
  readonly encodePush: PushEncoder;
  readonly report: (error: unknown) => void;
}

/** A page that hangs takes nothing, and its messages would pile up here. */
const MAX_WAITING_BYTES = 64 * 1024 * 1024;
const MAX_WAITING_MESSAGES = 1000;
/** The end of a long message leaves only a page that moves on, and this one stands still until it is answered. */
const ARRIVES_WITHIN_MS = 1000;

export function createPageLink({ role, channels, own, encodePush, report }: PageLinkOptions): PageLink {
  const secret = createSecret(16);
  let socket: WebSocket | null = null;
  let received = 0;
  let waitingFor: { count: number; resolve: () => void }[] = [];
  /** Pushes for a document that is still loading. */
  let early: (Buffer | string)[] = [];
  let paused = false;

  function deliver(text: Buffer | string): void {
    if (!socket) {
      if (early.length === MAX_WAITING_MESSAGES) early.shift();
      early.push(text);
    } else if (socket.bufferedAmount < MAX_WAITING_BYTES) socket.send(text, { binary: false });
  }

  async function answer(call: unknown, channel: string, args: unknown[], reply: (text: string) => void) {
    try {
      const ownAnswer = own.get(channel);
      const result = await (ownAnswer ? ownAnswer(...args) : channels.invoke(role, channel, args));
      reply(encodeMessage(['reply', call, true, result]));
    } catch (error) {
      reply(encodeMessage(['reply', call, false, messageOf(error), codeOf(error)]));
    }
  }

  function receive(message: unknown, reply: (text: string) => void): void {
    const [kind, call, channel, args]: unknown[] = Array.isArray(message) ? message : [];
    if (typeof call !== 'number' || typeof channel !== 'string' || !Array.isArray(args)) {
      throw new Error('A page sent what is no message');
    }
    const ownListener = own.get(channel);
    if (kind === 'invoke') void answer(call, channel, args, reply);
    else if (ownListener) Promise.resolve(ownListener(...args)).catch(report);
    else channels.send(role, channel, args);
  }

  function countReceived(): void {
    received += 1;
    if (waitingFor.length === 0) return;
    for (const { count, resolve } of waitingFor) if (count <= received) resolve();
    waitingFor = waitingFor.filter(({ count }) => count > received);
  }

  function releaseWaiting(): void {
    for (const { resolve } of waitingFor) resolve();
    waitingFor = [];
  }

  const link: PageLink = {
    get key() {
      return secret();
    },
    isConnected: () => socket !== null,
    push(channel, payload) {
      if (!paused) deliver(encodePush(link, channel, payload));
    },
    accept(next) {
      socket?.terminate();
      socket = next;
      received = 0;
      releaseWaiting();
      for (const text of early) next.send(text, { binary: false });
      early = [];
      next.on('message', (data) => {
        try {
          // The answer belongs to the document that asked, which may have gone meanwhile.
          receive(decodeMessage(String(data)), (text) => next.send(text));
        } catch (error) {
          report(error);
        }
        countReceived();
      });
      next.on('error', report);
      next.on('close', () => {
        if (socket !== next) return;
        socket = null;
        releaseWaiting();
      });
    },
    async answerSync(body) {
      const [channel, sent, unsent] = decodeMessage(body);
      if (socket && typeof sent === 'number' && sent > received) {
        await new Promise<void>((resolve) => {
          waitingFor.push({ count: sent, resolve });
          setTimeout(resolve, ARRIVES_WITHIN_MS).unref();
        });
      }
      // A page that waits while its socket still opens hands its messages over with the question.
      try {
        for (const message of Array.isArray(unsent) ? unsent : []) receive(message, deliver);
        return encodeMessage([true, channels.sendSync(role, String(channel))]);
      } catch (error) {
        return encodeMessage([false, messageOf(error)]);
      }
    },
    pause() {
      paused = true;
      early = [];
    },
    resume() {
      paused = false;
    },
  };
  return link;
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

const codeOf = (error: unknown) =>
  error instanceof Error && 'code' in error && typeof error.code === 'string' ? error.code : null;
