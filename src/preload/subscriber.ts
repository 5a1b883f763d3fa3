import { contract, type PushChannel, type PushContract } from '../shared/ipc';
import type { LogEntry } from '../shared/ipc/shell';
import type { Unsubscribe } from '../shared/ipc/surfaces';
import { attempt } from '../shared/values/attempt';
import type { WindowMessages } from './desktop-bridge';

/**
 * Subscribes the page to the pushes that its window receives. Another channel fails at once: its pushes go to the
 * other window, and a listener here would wait for ever.
 */
export function subscriber<Received extends PushChannel>(
  messages: WindowMessages,
  channels: readonly Received[],
  owner: string,
) {
  return <Channel extends Received>(
    channel: Channel,
    listener: (payload: PushContract[Channel]) => void,
  ): Unsubscribe => {
    if (!channels.includes(channel)) throw new Error(`${owner} does not receive ${channel}`);
    return messages.on(channel, (payload) => {
      try {
        listener(payload);
      } catch (failure) {
        reportListenerThrow(messages, channel, failure);
      }
    });
  };
}

/** Tells the console and the field log; the listeners after the one that threw still hear the push. */
function reportListenerThrow(messages: WindowMessages, channel: PushChannel, failure: unknown): void {
  const message = attempt(() => textOf(failure), '[unprintable]');
  const stack = attempt(() => (failure instanceof Error ? failure.stack : undefined), undefined);
  const entry: LogEntry = {
    level: 'error',
    tag: 'push-listener.threw',
    msg: JSON.stringify({ channel, message }),
    ...(stack && { stack }),
  };
  attempt(() => console.error(`push listener threw on ${channel}:`, failure), undefined);
  attempt(() => messages.send(contract.diagnostics.log.channel, entry), undefined);
}

function textOf(failure: unknown): string {
  return failure instanceof Error ? `${failure.name}: ${failure.message}` : String(failure);
}
