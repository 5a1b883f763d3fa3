/*
 * Puts the playback channels on top of a test session and lets a test call them by name.
 * Registration hands its answers to a map in place of real IPC, and ask() looks them up there.
 * What the channels do beyond the session is written down as short texts or pushed messages for
 * the test to read.
 */
import { registerPlaybackIpc } from '../channels/register-playback';
import type { PlaylistLoader } from '../prepare/playlist-loader';
import type { ArrangementSlides } from '../prepare/songs/arrangement-slides';
import { createSessionRig, type RigOptions } from './session-rig';
import { songSlide } from './slides';

export interface ChannelRigOptions extends RigOptions {
  readonly loader?: Partial<PlaylistLoader>;
  readonly arrangements?: Partial<ArrangementSlides>;
  readonly playedFromDownloads?: () => void;
}

/** A session behind its channels, called as a window would. */
export function createChannelRig({ loader, arrangements, playedFromDownloads, ...options }: ChannelRigOptions = {}) {
  const pushed: [channel: string, payload: unknown][] = [];
  const rig = createSessionRig(options);
  const answers = new Map<string, (...args: unknown[]) => unknown>();
  // Serves for all three kinds of registration. A channel claimed twice keeps the later answer.
  const claim = (channel: string, answer: (...args: unknown[]) => unknown) => void answers.set(channel, answer);
  /** What the channels had done beside the session. */
  const done: string[] = [];

  registerPlaybackIpc({
    ipc: { handle: claim, on: claim, handleSync: claim },
    session: rig.session,
    ...rig.features,
    asQueued: (slide) => slide,
    push: (channel, ...[payload]) => void pushed.push([channel, payload]),
    log: rig.log,
    output: { state: () => ({ open: true, state: 'open' }), raise: () => void done.push('raise') },
    loader: {
      // By default nothing can be loaded; a test overrides just the loaders it needs, as its own
      // are spread in last.
      loadPlaylist: () => null,
      prepareLivePlaylist: () => null,
      prepareOneSlide: () => null,
      prepareSongPreview: (id) => songSlide({ id: String(id) }),
      prepareStandaloneSong: (_, id) => songSlide({ id }),
      ...loader,
    },
    arrangements: {
      // The prefix in the id shows which of the two ways a slide was prepared.
      prepareArrangement: (id) => songSlide({ id: `arrangement_${id}` }),
      prepareNewArrangement: (id) => songSlide({ id: `new_${id}` }),
      ...arrangements,
    },
    countIn: {
      takeClickOutput: () => void done.push('click output'),
      settingChanged: () => void done.push('count-in changed'),
    },
    songPadMissing: (musicKey) => void done.push(`pad in ${musicKey}`),
    playedArrangement: (id) => void done.push(`used ${id}`),
    playedFromDownloads: playedFromDownloads ?? ((fileId) => void done.push(`used ${fileId}`)),
    restoreSnapshot: () => void done.push('restored'),
  });

  return {
    ...rig,
    // A channel that nobody claimed answers undefined rather than throwing.
    ask: (channel: string, ...args: unknown[]) => answers.get(channel)?.(...args),
    channels: () => [...answers.keys()],
    /** What was pushed past the session. */
    pushed,
    // Reading empties the list, so each call gives only what was done since the last one; pushed,
    // by contrast, keeps growing.
    done: () => done.splice(0),
    // Empties the whole log, including the event lines it leaves out of its answer.
    logged: () => rig.log.lines.splice(0).filter(({ level }) => level !== 'event'),
  };
}
