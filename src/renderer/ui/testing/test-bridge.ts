import { type CorvaneAPI, createCorvaneApi } from '../../../preload/corvane-api';
import { createPlaybackApi } from '../../../preload/playback-api';
import type { ControllerPushChannel, InvokeContract, PushContract, SendContract } from '../../../shared/ipc';
import type { PlaybackApiOf } from '../../../shared/ipc/surfaces';
import type { TenantConfig } from '../../../shared/tenant/config';
import { BRAND_CONFIG } from './brand';

type Channel = keyof InvokeContract;
type Answer<Name extends Channel> = (
  ...args: InvokeContract[Name]['args']
) => InvokeContract[Name]['result'] | Promise<InvokeContract[Name]['result']>;

/** What the main process answers, by channel. A fixed answer is a function without arguments. */
export type Answers = { readonly [Name in Channel]?: Answer<Name> };

/** The window's bridge without a main process: the real one, over answers that a test gives. */
export interface TestBridge {
  readonly api: CorvaneAPI;
  readonly playback: PlaybackApiOf<'controller'>;
  /** Adds answers, or replaces them. */
  answer(answers: Answers): void;
  /** As the main process would; every listener has run when it returns. */
  push<Name extends ControllerPushChannel>(channel: Name, ...payload: PayloadArgs<PushContract[Name]>): void;
  /** The arguments of each call on a channel so far, the oldest first. */
  calls<Name extends Channel>(channel: Name): InvokeContract[Name]['args'][];
  sent<Name extends keyof SendContract>(channel: Name): SendContract[Name]['args'][];
}

/** A push whose channel is its fact has no payload. */
type PayloadArgs<Payload> = undefined extends Payload ? [] : [payload: Payload];

export interface TestBridgeOptions {
  readonly answers?: Answers;
  readonly brand?: TenantConfig | null;
  readonly isPackaged?: boolean;
}

/** A call that nobody answers never settles, as while the main process is busy; what was asked is in `calls`. */
export function createTestBridge({
  answers: first = {},
  brand = BRAND_CONFIG,
  isPackaged = true,
}: TestBridgeOptions = {}): TestBridge {
  let answers: Answers = first;
  const asked: { readonly channel: string; readonly args: readonly unknown[] }[] = [];
  const listeners = new Map<string, Set<(payload: never) => void>>();

  const desktop = {
    startArguments: [],
    pathForFile: (file: File) => `/home/miriam/${file.name}`,
    async invoke(channel: string, ...args: unknown[]) {
      asked.push({ channel, args });
      const answer = Object.entries(answers).find(([name]) => name === channel)?.[1];
      if (!answer) return new Promise(() => undefined);
      return Reflect.apply(answer, undefined, args);
    },
    send: (channel: string, ...args: unknown[]) => void asked.push({ channel, args }),
    sendSync: () => isPackaged,
    on(channel: string, listener: (payload: never) => void) {
      const all = listeners.get(channel) ?? new Set();
      listeners.set(channel, all.add(listener));
      return () => void all.delete(listener);
    },
  };
  const argsOf = (wanted: string) => asked.filter(({ channel }) => channel === wanted).map(({ args }) => args) as never;

  return {
    api: createCorvaneApi(desktop, brand),
    playback: createPlaybackApi(desktop, 'controller'),
    answer(more) {
      answers = { ...answers, ...more };
    },
    push(channel, ...payload) {
      for (const listener of [...(listeners.get(channel) ?? [])]) Reflect.apply(listener, undefined, payload);
    },
    calls: argsOf,
    sent: argsOf,
  };
}
