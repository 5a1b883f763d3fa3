import type { PushChannel, PushContract } from '../../shared/ipc';
import { type Log, reasonOf } from '../../shared/log';
import type { PayloadArgs, Push } from '../utils/push-service';

export type DownloadChannel = Extract<PushChannel, `download-manager:${string}`>;

/** Tells the modules of this process first, and then the controller window. */
export type Emit = <Channel extends DownloadChannel>(channel: Channel, ...payload: PayloadArgs<Channel>) => void;

/** Answers how to stop listening; a listener that is added twice hears once. */
export type OnEvent = <Channel extends DownloadChannel>(
  channel: Channel,
  listener: (payload: PushContract[Channel]) => void,
) => () => void;

export function createDownloadEvents({ push, log }: { readonly push: Push; readonly log: Log }): {
  readonly emit: Emit;
  readonly onEvent: OnEvent;
} {
  const listeners = new Map<DownloadChannel, Set<(...payload: never[]) => void>>();
  return {
    emit(channel, ...payload) {
      for (const listener of listeners.get(channel) ?? []) {
        try {
          // The set of a channel holds the listeners of that channel alone.
          (listener as (...told: typeof payload) => void)(...payload);
        } catch (failure) {
          log.error('downloads.listener.failed', { channel, reason: reasonOf(failure) });
        }
      }
      push(channel, ...payload);
    },
    onEvent(channel, listener) {
      const heard = listeners.get(channel) ?? new Set();
      listeners.set(channel, heard.add(listener));
      return () => void heard.delete(listener);
    },
  };
}
