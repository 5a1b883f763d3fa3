import type { PushChannelFor, PushContract } from '../../shared/ipc';
import type { WindowRole } from '../../shared/ipc/define';
import type { PlaybackApiOf, Unsubscribe } from '../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../shared/log';

/** A reporter is what the room hears, and tells the session of it; a mirror is a muted copy, and tells nothing. */
export type ClientRole = 'reporter' | 'mirror';

/** What a window listens to, until all of it ends at once. */
export interface Subscriptions<Role extends WindowRole> {
  /** A push that the bridge refuses is logged, and costs only itself. */
  on<Channel extends PushChannelFor<Role>>(channel: Channel, listener: (payload: PushContract[Channel]) => void): void;
  keep(unsubscribe: Unsubscribe): void;
  end(): void;
}

export function createSubscriptions<Role extends WindowRole>(
  api: Pick<PlaybackApiOf<Role>, 'role' | 'on'>,
  clientRole: ClientRole,
  log: Log,
): Subscriptions<Role> {
  const kept: Unsubscribe[] = [];
  return {
    on(channel, listener) {
      try {
        kept.push(api.on(channel, listener));
      } catch (failure) {
        const facts = { channel, clientRole, windowRole: api.role, reason: reasonOf(failure) };
        log.error('console.error', { msg: 'engineClient: push refused', ...facts });
      }
    },
    keep: (unsubscribe) => void kept.push(unsubscribe),
    end() {
      for (const unsubscribe of kept.splice(0)) unsubscribe();
    },
  };
}
