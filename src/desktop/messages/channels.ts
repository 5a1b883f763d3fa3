/*
 * Registers handlers under channel names, each with an optional list of window roles, and looks
 * them up when a page calls. Answers to requests, answers to synchronous requests and listeners
 * live in three separate maps: a name can be claimed once in each of the first two, but can have
 * many listeners. A request that finds no handler open to its role fails for the caller, while a
 * one-way message has nobody to tell, so its failures go to `report`.
 */
import type { DesktopMessages } from '../types';

/** The application's handlers, and the pages' way to them. A page reaches only the channels of its window's role. */
export interface Channels extends DesktopMessages {
  invoke(role: string, channel: string, args: readonly unknown[]): Promise<unknown>;
  send(role: string, channel: string, args: readonly unknown[]): void;
  sendSync(role: string, channel: string): unknown;
}

type Handler = (...args: unknown[]) => unknown;

interface Claim {
  readonly answer: Handler;
  readonly roles: readonly string[] | undefined;
}

export function createChannels(report: (error: unknown) => void): Channels {
  const answers = new Map<string, Claim>();
  const syncAnswers = new Map<string, Claim>();
  const listeners = new Map<string, Claim[]>();

  const claimFor = (claims: Map<string, Claim>) => (channel: string, answer: Handler, roles?: readonly string[]) => {
    if (claims.has(channel)) throw new Error(`The channel ${channel} has its handler already`);
    claims.set(channel, { answer, roles });
  };
  // Without a list the optional call gives undefined, which is not false, so the channel is open
  // to every role; an empty list closes it to all.
  const isOpenTo = (role: string) => (claim: Claim) => claim.roles?.includes(role) !== false;
  const find = (claims: Map<string, Claim>, role: string, channel: string): Handler => {
    const claim = claims.get(channel);
    // A closed channel fails with the same words as an unknown one.
    if (!claim || !isOpenTo(role)(claim)) throw new Error(`No handler for ${channel}`);
    return claim.answer;
  };

  return {
    handle: claimFor(answers),
    handleSync: claimFor(syncAnswers),
    on(channel, answer, roles) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), { answer, roles }]);
    },
    // Being async turns a throw of `find` into a rejection; `sendSync` throws straight at its
    // caller.
    invoke: async (role, channel, args) => find(answers, role, channel)(...args),
    sendSync: (role, channel) => find(syncAnswers, role, channel)(),
    send(role, channel, args) {
      const open = listeners.get(channel)?.filter(isOpenTo(role)) ?? [];
      if (open.length === 0) report(new Error(`Nobody listens to ${channel} from a window of the role ${role}`));
      for (const { answer } of open) {
        try {
          answer(...args);
        } catch (error) {
          report(error);
        }
      }
    },
  };
}
