import type { Readable, Writable } from 'node:stream';
import { createEvents, type Events } from '../events';
import type { BrowserEvents, Commands, PageProtocolEvents, TargetInfo } from './commands';

/** The browser's steering wheel: DevTools commands over two pipes that nobody else can reach. */
export interface DevTools extends Sender, Events<Arguments<BrowserEvents> & { closed: [] }> {
  /** The session of a target that `Target.attachedToTarget` has announced. */
  session(sessionId: string, target: TargetInfo): DevToolsSession;
}

/** The same for one page. */
export interface DevToolsSession extends Sender, Events<Arguments<PageProtocolEvents>> {
  readonly target: TargetInfo;
}

interface Sender {
  /** Rejects when the browser refuses the command or goes away before it has answered. */
  send<Name extends keyof Commands>(name: Name, params: Commands[Name][0]): Promise<Commands[Name][1]>;
}

type Arguments<Table> = { [Name in keyof Table]: [params: Table[Name]] };

interface Waiting {
  readonly method: string;
  resolve(result: never): void;
  reject(error: Error): void;
}

interface Incoming {
  readonly id?: number;
  readonly result?: unknown;
  readonly error?: { readonly message: string };
  readonly method?: string;
  readonly params?: unknown;
  readonly sessionId?: string;
}

export function createDevTools(commands: Writable, answers: Readable, report: (error: unknown) => void): DevTools {
  const events = createEvents<Arguments<BrowserEvents> & { closed: [] }>(report);
  const sessions = new Map<string, DevToolsSession>();
  const waiting = new Map<number, Waiting>();
  let sent = 0;
  let closed = false;

  function senderOf(sessionId?: string): Sender['send'] {
    return (method, params) =>
      new Promise((resolve, reject) => {
        if (closed) return reject(new Error(`${method}: the browser is gone`));
        sent += 1;
        waiting.set(sent, { method, resolve, reject });
        commands.write(`${JSON.stringify({ id: sent, method, params, sessionId })}\0`);
      });
  }

  function receive(message: Incoming): void {
    if (message.id !== undefined) {
      const asked = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.error) asked?.reject(new Error(`${asked.method}: ${message.error.message}`));
      else asked?.resolve(message.result as never);
      return;
    }
    const target = message.sessionId === undefined ? events : sessions.get(message.sessionId);
    // The protocol says which fields come with which name; events without a listener find none here either.
    if (message.method) (target as Events<Record<string, [unknown]>> | undefined)?.emit(message.method, message.params);
  }

  function end(): void {
    if (closed) return;
    closed = true;
    for (const { method, reject } of waiting.values()) reject(new Error(`${method}: the browser is gone`));
    waiting.clear();
    events.emit('closed');
  }

  readMessages(answers, receive);
  answers.on('close', end).on('error', end);
  commands.on('error', end);
  events.on('Target.detachedFromTarget', ({ sessionId }) => void sessions.delete(sessionId));

  return {
    ...events,
    send: senderOf(),
    session(sessionId, target) {
      const session = { ...createEvents<Arguments<PageProtocolEvents>>(report), send: senderOf(sessionId), target };
      sessions.set(sessionId, session);
      return session;
    },
  };
}

/** Each message is JSON ended by a zero byte, and may come in many pieces. */
function readMessages(answers: Readable, receive: (message: Incoming) => void): void {
  let pieces: Buffer[] = [];
  answers.on('data', (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      pieces.push(data.subarray(start, end));
      receive(JSON.parse(Buffer.concat(pieces).toString()));
      pieces = [];
      start = end + 1;
    }
    if (start < data.length) pieces.push(data.subarray(start));
  });
}
