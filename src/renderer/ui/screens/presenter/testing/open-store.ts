import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { PlaybackPublicState } from '../../../../../shared/playback/session-records';
import { createRecordingLog } from '../../../../../shared/testing/recording-log';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { sessionState } from '../../../window/playback/session-state';
import { createShellStore, type ShellStart } from '../../../window/state/shell-store';
import { createPlaybackStore } from '../state/playback-store';
import { playlistOf, pushedState, SERVICE_ANSWERS } from './example-service';

/** The presenter's store over a main process that answers what a test says. */
export function openStore({ answers = {}, shell = {} }: { answers?: Answers; shell?: ShellStart } = {}) {
  sessionState.setState({ last: null });
  const bridge = createTestBridge({ answers: { ...SERVICE_ANSWERS, ...answers } });
  const frame = createShellStore({ view: 'playback', sessionSignedIn: true, ...shell });
  const log = createRecordingLog();
  const clock = { ms: 0 };
  const store = createPlaybackStore({ api: bridge.api, shell: frame, log, now: () => clock.ms });
  const stop = store.start();

  /** As the main process tells of a slide that it has on air. */
  function onAir(slides: readonly PreparedSlide[], changes: Partial<PlaybackPublicState> = {}): void {
    bridge.push('playback:state-update', pushedState(slides, changes));
    const { sessionId = 'session-1', playlistId = 'sunday' } = changes;
    if (store.getState().playlist?.sessionId !== sessionId) {
      bridge.push('playback:playlist-info', playlistOf(slides, { sessionId, id: playlistId || sessionId }));
    }
  }

  return { store, bridge, frame, log, clock, stop, onAir, state: store.getState };
}

/** Until every answer that is there has been taken. */
export const settled = () => new Promise((resolve) => setTimeout(resolve));
