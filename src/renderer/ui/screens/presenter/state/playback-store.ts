/*
 * Builds the presenter's store and joins its parts: the controls, the screen, the start and end of
 * a service, and the session follower. Presses go out through the shared context, and the
 * follower's turns bring the news back into the same state. The parts also share one buffering
 * latch, one question and one slot for the stage. The parts refer to one another in a ring, so
 * some links are closures that may run only once createPlaybackStore has built them all.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CountInBeat } from '../../../../../engine/song/song-controls';
import { KEY_TEMPO_PLUGIN_ID } from '../../../../../shared/tenant/plugins';
import { keepWindow } from '../../../window/leaving/leaving';
import { stageFacts } from '../../../window/playback/stage-facts';
import { createQuestion } from '../../../window/tools/question';
import { createSlot, type Slot } from '../../../window/tools/slot';
import { createBufferingLatch } from './buffering';
import { createCall, hasPlugin, type PlaybackPorts, type StartQuestion, type StoreContext } from './context';
import { createLevels, type LevelActions } from './controls/levels';
import { createOwnMoves } from './controls/own-moves';
import { createSongActions, type SongActions } from './controls/song-controls';
import { createTransport, type TransportActions } from './controls/transport';
import { createDisplays, type DisplayActions } from './screen/displays';
import { createPreferences, type PreferenceActions } from './screen/preferences';
import { createPresentation, type PresentationActions } from './screen/presentation';
import { selectSongPlaying, selectTransitioning } from './selectors';
import { createSessionFollower } from './session/follow-session';
import { createExit, type ExitActions, type InSilence } from './start-and-end/exit';
import { createResume } from './start-and-end/resume';
import { createSlideSession } from './start-and-end/slide-session';
import { createStarts, type StartActions } from './start-and-end/starts';
import { type PlaybackState, RESTING } from './state';

/** The stage in this window, for those beside it. */
export interface StageInView {
  /** Silences it until what it answers is called; null where the room hears another window. */
  mute(): (() => void) | null;
  /**
   * Null is one of its answers, so a caller must be ready for no beat.
   */
  countInBeat(): CountInBeat | null;
  /** How far the song up now is heard, in seconds of its plan. */
  heard(): { readonly slideId: string; readonly planSec: number } | null;
}

export interface PlaybackActions
  extends TransportActions,
    SongActions,
    LevelActions,
    PresentationActions,
    ExitActions,
    StartActions,
    DisplayActions,
    PreferenceActions {
  /** Follows the session until what it answers is called. */
  start(): () => void;
  readonly question: StartQuestion;
  readonly stage: Slot<StageInView>;
  /** The stage waits for data, or has it. */
  stageStalls(buffering: boolean): void;
  /** The slide on air can't be shown, or is. */
  stageFails(failed: boolean): void;
}

/** The presenter's mirror of the one session, and every press on it. A press is sent; what it does comes back as news. */
export interface PlaybackStore extends StoreApi<PlaybackState>, PlaybackActions {}

/** Until a mute has come out of the speakers. */
const MUTE_SETTLE_MS = 50;

/**
 * Nothing is followed until `start` is called on the store that this returns; before that, the
 * state is what RESTING holds, with the key and tempo switch set from the tenant's plugins.
 */
export function createPlaybackStore(ports: PlaybackPorts): PlaybackStore {
  const { api, shell } = ports;
  const keyTempoLiveEnabled = hasPlugin(api, KEY_TEMPO_PLUGIN_ID);
  const store = createStore<PlaybackState>(() => ({ ...RESTING, keyTempoLiveEnabled }));
  const set = (changes: Partial<PlaybackState>) => store.setState(changes);
  const call = createCall({ set });
  // The order of the spread matters: ports may bring a clock of their own in place of Date.now,
  // but can't replace get, set or call.
  const context: StoreContext = { now: Date.now, ...ports, get: store.getState, set, call };

  const stage = createSlot<StageInView>();
  // Without a stage, or with a stage that answers null, `act` runs at once. Otherwise it waits 50
  // ms after the mute, so that the sound has gone before anything is changed. The unmute stands in
  // `finally`: an `act` that throws must not leave the room silent.
  const inSilence: InSilence = async (act) => {
    const unmute = stage.value?.mute();
    if (unmute) await new Promise((resolve) => setTimeout(resolve, MUTE_SETTLE_MS));
    try {
      return await act();
    } finally {
      unmute?.();
    }
  };
  const buffering = createBufferingLatch({
    onChange: (visible) => set({ buffering: visible }),
    isCrossfading: () => selectTransitioning(store.getState()),
  });
  const question: StartQuestion = createQuestion();
  // `follower` is declared further down. The arrow puts off reading it until a move needs it;
  // passed directly, it would throw here.
  const moves = createOwnMoves(call, () => follower.showStored());
  const levels = createLevels(context, moves);
  const resume = createResume(context, question);
  const slideSession = createSlideSession(context);
  // Both callbacks reach for things made later: leavePresentation uses `presentation`, which
  // itself needs the exitPlayback made here.
  const { exitPlayback } = createExit(context, {
    slideSession,
    inSilence,
    leavePresentation: () => leavePresentation(store.getState()),
    sessionEnded: () => follower.end(),
  });
  const presentation = createPresentation(context, { exitPlayback });
  const displays = createDisplays(context, { inSilence });
  const starts = createStarts(context, {
    question,
    resume,
    levels,
    exitPlayback,
    // Raised here as a stream starts, and lowered by slideLoaded, by the end of the session or by
    // the stop that `start` answers.
    streamStarts: () => buffering.report(true),
  });
  const preferences = createPreferences(context);

  const follower = createSessionFollower(context, {
    moves,
    levels,
    refreshDisplays: () => void displays.refreshDisplays(),
    turns: {
      leaving: slideSession.report,
      // The latch is let go before the slide session hears that the slide has opened.
      slideLoaded() {
        buffering.report(false);
        slideSession.opened();
      },
      told() {
        resume.follow();
        const songPlaying = selectSongPlaying(store.getState());
        // Told only when it differs, so that those who listen to stageFacts aren't woken by news
        // that changes nothing for them.
        if (stageFacts.getState().songPlaying !== songPlaying) stageFacts.setState({ songPlaying });
      },
      // `before` is the state handed over with the end, and its mode decides whether the full
      // picture has to be left.
      ended(before) {
        resume.end();
        buffering.report(false);
        stageFacts.setState({ songPlaying: false });
        leavePresentation(before);
        // There is nothing left that a preview would interrupt, and nothing to go on with.
        const asked = question.state.getState()?.kind;
        // A question of kind 'single' stays open, 'preview' is answered yes, and whatever else is
        // asked, or nothing at all, gets a no.
        if (asked !== 'single') question.answer(asked === 'preview');
        shell.getState().setServiceRunning(false);
      },
      finished: () => void exitPlayback(),
    },
  });

  function leavePresentation({ mode }: PlaybackState): void {
    if (mode === 'presentation') presentation.exitPresentation();
  }

  // The levels are picked by name, because the whole object also serves the starts and the
  // follower; only these of its members become actions of the store.
  return {
    ...store,
    ...createTransport(context),
    ...createSongActions(context, moves),
    dismissHud: levels.dismissHud,
    setVolumePercent: levels.setVolumePercent,
    setVocalPercent: levels.setVocalPercent,
    adjustVolume: levels.adjustVolume,
    toggleMute: levels.toggleMute,
    setLiveKeyOffset: levels.setLiveKeyOffset,
    setLiveTempoPercent: levels.setLiveTempoPercent,
    ...presentation,
    ...displays,
    ...preferences,
    ...starts,
    exitPlayback,
    // What it answers undoes it: the follower stops first, then the window is let go, and the two
    // facts that would otherwise stay lit, buffering and a playing song, are put out.
    start() {
      void preferences.refreshPreferences();
      const stop = follower.start();
      const letWindowGo = keepWindow(slideSession);
      return () => {
        stop();
        letWindowGo();
        buffering.report(false);
        stageFacts.setState({ songPlaying: false });
      };
    },
    question,
    stage,
    stageStalls: buffering.report,
    stageFails: (stageError) => set({ stageError }),
  };
}
