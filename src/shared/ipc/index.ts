import { authNamespaces, authPushes } from './auth';
import { catalogueNamespaces } from './catalogue';
import { cloudSyncNamespaces, cloudSyncPushes } from './cloud-sync';
import type { ChannelTable, InvokeRow, PayloadOf, PushTarget, RowsOf, WindowRole } from './define';
import { downloadsNamespaces, downloadsPushes } from './downloads';
import { playbackNamespaces } from './playback';
import { playbackPushes } from './playback-pushes';
import { reports } from './playback-reports';
import { playlistsNamespaces } from './playlists';
import { reportingNamespaces } from './reporting';
import { settingsNamespaces } from './settings';
import { shellNamespaces, shellPushes } from './shell';
import { songsNamespaces, songsPushes } from './songs';
import { updateNamespaces, updatePushes } from './update';
import { userMediaNamespaces, userMediaPushes } from './user-media';

/** Every message between the main process and the windows: what isn't a row here can't be sent. */
export const contract = {
  ...shellNamespaces,
  ...authNamespaces,
  ...updateNamespaces,
  ...catalogueNamespaces,
  ...downloadsNamespaces,
  ...playlistsNamespaces,
  ...cloudSyncNamespaces,
  ...userMediaNamespaces,
  ...songsNamespaces,
  ...playbackNamespaces,
  ...reportingNamespaces,
  ...settingsNamespaces,
} as const;

export { reports };

export const pushes = {
  ...shellPushes,
  ...authPushes,
  ...updatePushes,
  ...downloadsPushes,
  ...cloudSyncPushes,
  ...userMediaPushes,
  ...songsPushes,
  ...playbackPushes,
} as const;

type Contract = typeof contract;
type Pushes = typeof pushes;
type Calls = RowsOf<Contract> | (typeof reports)[keyof typeof reports];

/** Every request by channel, with its arguments and its answer. */
export type InvokeContract = ChannelTable<Extract<Calls, InvokeRow>>;

/** Every call that a listener takes, the synchronous one included. */
export type SendContract = ChannelTable<Exclude<Calls, InvokeRow>>;

/** Every push by channel, with its payload. */
export type PushContract = { readonly [Channel in keyof Pushes]: PayloadOf<Pushes[Channel]> };

export type PushChannel = keyof PushContract;
export type ControllerPushChannel = PushChannelFor<'controller'>;

/** The channels that a window of this role receives; for either role, those that both receive. */
export type PushChannelFor<Role extends WindowRole> = {
  [Channel in PushChannel]: [Role] extends [Receivers<Pushes[Channel]['to']>] ? Channel : never;
}[PushChannel];

type Receivers<Target extends PushTarget> = Target extends 'both' ? WindowRole : Target;

export function pushChannelsOf<Role extends WindowRole>(window: Role): readonly PushChannelFor<Role>[] {
  const receives = (channel: PushChannel): channel is PushChannelFor<Role> => {
    const { to } = pushes[channel];
    return to === window || to === 'both';
  };
  return Object.values(pushes)
    .map(({ channel }) => channel)
    .filter(receives);
}
