import { rolesOf } from '../../shared/ipc/surfaces';
import type { Log } from '../../shared/log';
import type { ChannelRegistry } from './register';

/** The desktop shell's message channels: it refuses a call from a page whose window has none of the roles. */
export interface DesktopChannels {
  handle(channel: string, answer: (...args: unknown[]) => unknown, roles: readonly string[]): void;
  on(channel: string, listener: (...args: unknown[]) => void, roles: readonly string[]): void;
  handleSync(channel: string, answer: () => unknown, roles: readonly string[]): void;
}

export interface SingleClaimIpc {
  readonly ipc: ChannelRegistry;
  /** The channels whose claims were refused, one entry a claim. */
  refused(): string[];
}

/**
 * Lets each channel be claimed once: the first claim answers it, and a later one is told to the log instead of
 * stopping the launch. Only the windows whose bridge holds a channel may call it.
 */
export function createSingleClaimIpc(desktop: DesktopChannels, log: Log): SingleClaimIpc {
  const claimed = new Set<string>();
  const refused: string[] = [];

  const claim = (channel: string, pass: (roles: readonly string[]) => void) => {
    if (claimed.has(channel)) {
      refused.push(channel);
      log.warn('composition.ipc.duplicate-claim', { channel });
      return;
    }
    claimed.add(channel);
    pass(rolesOf(channel));
  };

  return {
    ipc: {
      handle: (channel, answer) => claim(channel, (roles) => desktop.handle(channel, answer, roles)),
      on: (channel, listener) => claim(channel, (roles) => desktop.on(channel, listener, roles)),
      handleSync: (channel, answer) => claim(channel, (roles) => desktop.handleSync(channel, answer, roles)),
    },
    refused: () => [...refused],
  };
}
