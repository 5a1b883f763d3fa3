import { type PushChannel, type PushContract, pushes } from '../../shared/ipc';
import type { WindowRole } from '../../shared/ipc/define';

/** Tells the windows that the channel's row names; a window that isn't there misses it. */
export type Push = <Channel extends PushChannel>(channel: Channel, ...payload: PayloadArgs<Channel>) => void;

/** Tells one window alone, whatever the row names. */
export type PushTo = <Channel extends PushChannel>(
  window: WindowRole,
  channel: Channel,
  ...payload: PayloadArgs<Channel>
) => void;

/** Nothing to hand over where the channel alone is the fact. */
export type PayloadArgs<Channel extends PushChannel> = PushContract[Channel] extends void
  ? []
  : [payload: PushContract[Channel]];

/** The page of a live window. */
export interface PushReceiver {
  isDestroyed(): boolean;
  push(channel: string, payload: unknown): void;
}

/** Asked at every push, since a window may close and open again. */
export type PushReceivers = Readonly<Record<WindowRole, () => PushReceiver | null>>;

export function createPushService(windows: PushReceivers): { readonly push: Push; readonly pushTo: PushTo } {
  return {
    push(channel, ...[payload]) {
      const { to } = pushes[channel];
      if (to !== 'output') deliverPush(windows.controller(), channel, payload);
      if (to !== 'controller') deliverPush(windows.output(), channel, payload);
    },
    pushTo(window, channel, ...[payload]) {
      // Read from its row, so that a channel without one fails here too.
      deliverPush(windows[window](), pushes[channel].channel, payload);
    },
  };
}

/** A push to a destroyed page would fail the work of the module that sends it. */
function deliverPush(page: PushReceiver | null, channel: PushChannel, payload: unknown): void {
  if (page && !page.isDestroyed()) page.push(channel, payload);
}
