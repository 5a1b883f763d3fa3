/*
 * Builds the playbackApi of either window: the rows that the surfaces hold for its role, and a
 * subscription limited to that role's push channels.
 */
import { pushChannelsOf } from '../shared/ipc';
import type { WindowRole } from '../shared/ipc/define';
import { type PlaybackApiOf, surfaces } from '../shared/ipc/surfaces';
import { bridgeOf } from './bridge-of';
import type { WindowMessages } from './desktop-bridge';
import { subscriber } from './subscriber';

declare global {
  interface Window {
    readonly playbackApi: PlaybackApiOf<'controller'> | PlaybackApiOf<'output'>;
  }
}

/** How a window steers and follows the session. */
export function createPlaybackApi<Role extends WindowRole>(messages: WindowMessages, role: Role): PlaybackApiOf<Role>;
/**
 * Callers see only the signature above, which ties the result to the role; this looser one isn't
 * checked as closely.
 */
export function createPlaybackApi(messages: WindowMessages, role: WindowRole): object {
  const channels = pushChannelsOf(role);
  return {
    role,
    channels,
    ...bridgeOf(surfaces[role].playbackApi.rows, messages),
    on: subscriber(messages, channels, `playbackApi: the ${role} window`),
  };
}
