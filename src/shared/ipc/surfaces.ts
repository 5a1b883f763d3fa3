import { isCallRow, type NamespaceRows, type Surface, type SurfaceOf, type WindowRole } from './define';
import { contract, type PushChannel, type PushChannelFor, type PushContract, reports } from './index';

/** The rows by which a playing window steers the session and reports to it. */
const playbackBridge = {
  ...only(
    contract.playback,
    'start',
    'stop',
    'getState',
    'play',
    'pause',
    'next',
    'previous',
    'goToSlide',
    'advance',
    'quickCrossfade',
    'togglePauseAtEnd',
    'togglePadAtEnd',
    'seek',
    'setVolume',
    'setSplitTrackVolumes',
    'setMonoOutput',
    'setAudioRigs',
    'countInChanged',
    'setPadLevel',
    'setKeyTempo',
    'tapSongStrip',
    'tapSongPad',
    'seekSong',
    'setSongGroup',
    'setSongStem',
    'takeSongMix',
    'setSongMaster',
    'setSongFullMixer',
    'setSongLyrics',
    'resetSongLive',
    'setSongCapo',
    'getOutputWindowState',
    'getSession',
    'diffAgainstSnapshot',
    'applyLiveChanges',
    'revertToSnapshot',
  ),
  ...contract.sound,
  ...only(
    reports,
    'reportMediaTime',
    'reportMediaEnded',
    'reportMediaError',
    'reportMediaStall',
    'reportBedTrack',
    'reportSongOrder',
    'reportSongPad',
    'reportSongLock',
    'reportSongMix',
    'reportClickOutput',
  ),
} as const;

/**
 * The globals that each window's page holds: members made from rows, and by path those that the bridge builds itself.
 * The output window shows media from the network, so it holds only what playing and reporting need.
 */
export const surfaces = {
  controller: {
    corvaneAPI: {
      rows: contract,
      built: ['on', 'menu.onAction', 'diagnostics.onUploadProgress', 'userMedia.pathForFile'],
    },
    playbackApi: { rows: playbackBridge, built: ['on'] },
  },
  output: {
    playbackApi: { rows: { ...playbackBridge, ...only(reports, 'reportOutputMediaError') }, built: ['on'] },
    outputAPI: {
      rows: { diagnostics: only(contract.diagnostics, 'log'), ...only(reports, 'dispatchMediaKey') },
      built: [],
    },
  },
} as const satisfies Record<WindowRole, Record<string, { rows: Surface; built: readonly string[] }>>;

export type Unsubscribe = () => void;

/** A subscription to one channel. */
export type Subscribe<Channel extends PushChannel> = (
  listener: (payload: PushContract[Channel]) => void,
) => Unsubscribe;

/** A subscription to any channel that the window receives; to another one it fails at once. */
export type SubscribeFor<Role extends WindowRole> = <Channel extends PushChannelFor<Role>>(
  channel: Channel,
  listener: (payload: PushContract[Channel]) => void,
) => Unsubscribe;

/** A window's `playbackApi`; for either role, what both windows have. */
export type PlaybackApiOf<Role extends WindowRole> = Common<
  SurfaceOf<(typeof surfaces)[Role]['playbackApi']['rows']>
> & {
  readonly role: Role;
  readonly channels: readonly PushChannel[];
  readonly on: SubscribeFor<Role>;
};

/** The members that every type of a union has. */
type Common<Api> = Pick<Api, keyof Api>;

export type OutputAPI = SurfaceOf<(typeof surfaces)['output']['outputAPI']['rows']>;

/** The windows whose page may call a channel; none for a channel that is no row. */
export function rolesOf(channel: string): readonly WindowRole[] {
  const roles: readonly WindowRole[] = ['controller', 'output'];
  return roles.filter((role) => Object.values(surfaces[role]).some(({ rows }) => holds(rows, channel)));
}

function holds(surface: Surface, channel: string): boolean {
  return Object.values(surface).some((entry) => (isCallRow(entry) ? entry.channel === channel : holds(entry, channel)));
}

/** The rows of these names; a name whose row has gone is passed over. */
function only<Rows extends NamespaceRows, Member extends string>(
  rows: Rows,
  ...members: Member[]
): Pick<Rows, Extract<keyof Rows, Member>>;
function only(rows: NamespaceRows, ...members: string[]): NamespaceRows {
  return Object.fromEntries(Object.entries(rows).filter(([member]) => members.includes(member)));
}
