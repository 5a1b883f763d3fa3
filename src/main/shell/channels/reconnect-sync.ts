import { contract } from '../../../shared/ipc';
import { type FieldEventsCarrying, type Log, reasonOf } from '../../../shared/log';
import { type ChannelRegistry, register } from '../../utils/register';

export interface ReconnectPorts {
  readonly ipc: ChannelRegistry;
  /** A launch without a network hasn't heard whether the service still talks to this version. */
  checkForUpdates(): unknown;
  /** Sends the play reports that wait. */
  flushReports(): unknown;
  /** Queues the downloads again that the network failed; answers how many. */
  retryNetworkFailures(): { readonly retried: number };
  /** Asks again for the Full packs that songs are owed. */
  askOwedFullPacks(): unknown;
  /** Asks again for the song pads that couldn't be placed. */
  askOwedSongPads(): unknown;
  /** Calls back once after that time; answers how to call it off. */
  after(ms: number, call: () => void): () => void;
  readonly log: Log;
}

export interface ReconnectSync {
  isOnline(): boolean;
  settling(): boolean;
  dispose(): void;
}

/** A connection that has just come back often drops again at once. */
const SETTLE_MS = 1000;

/** Hears from the window when the network comes and goes, and catches up once a connection has settled. */
export function registerReconnectSync(ports: ReconnectPorts): ReconnectSync {
  const { log } = ports;
  let online = true;
  let callOff: (() => void) | null = null;

  const attempt = async (failure: FieldEventsCarrying<{ reason: string }>, step: () => unknown) => {
    try {
      await step();
    } catch (problem) {
      log.warn(failure, { reason: reasonOf(problem) });
    }
  };

  const settled = () => {
    callOff = null;
    if (!online) {
      log.warn('shell.reconnect.settled-offline', {});
      return;
    }
    ports.checkForUpdates();
    void attempt('shell.reconnect.report-flush-failed', ports.flushReports);
    void attempt('shell.reconnect.retry-failed', () =>
      log.event('shell.reconnect.sync', { retried: ports.retryNetworkFailures().retried }),
    );
    void attempt('shell.reconnect.owed-full-packs-failed', ports.askOwedFullPacks);
    void attempt('shell.reconnect.owed-song-pads-failed', ports.askOwedSongPads);
  };

  register(ports.ipc, contract.network, {
    online() {
      online = true;
      callOff ??= ports.after(SETTLE_MS, settled);
    },
    offline() {
      online = false;
    },
  });

  return {
    isOnline: () => online,
    settling: () => callOff !== null,
    dispose() {
      callOff?.();
      callOff = null;
    },
  };
}
