import { shallow } from 'zustand/shallow';
import type { TransitionStart } from '../../../../../../shared/ipc/playback-pushes';
import type { PlaybackPublicState } from '../../../../../../shared/playback/session-records';
import { sessionState } from '../../../../window/playback/session-state';
import { showToast } from '../../../../window/toasts/toasts';
import { latest } from '../../../../window/tools/latest';
import { readThenFollow } from '../../../../window/tools/read-then-follow';
import type { StoreContext } from '../context';
import type { Levels } from '../controls/levels';
import type { OwnMoves } from '../controls/own-moves';
import { isSingleSession } from '../selectors';
import { NO_SESSION, type PlaybackState } from '../state';
import { createBedEntries } from './bed-entries';
import { withSavedSong, withSongPad } from './changed-song';
import { followPush } from './follow-push';

/** Keeps the store at what the main process says of the session, and tells the others of its turns. */
export interface SessionFollower {
  start(): () => void;
  /** Shows again what was told last. */
  showStored(): void;
  /** The session is over here before the main process says so. */
  end(): void;
}

export interface SessionTurns {
  /** Before another session, or none, takes the place of the one that is still in the state. */
  leaving(): void;
  /** The state holds a new session, or a new slide. */
  slideLoaded(): void;
  /** After every word on the session. */
  told(): void;
  ended(before: PlaybackState): void;
  /** The playlist has played out, and asks to be closed. */
  finished(): void;
}

export interface FollowedParts {
  readonly moves: Pick<OwnMoves, 'isAhead' | 'forget'>;
  readonly levels: Pick<Levels, 'padTurned'>;
  readonly refreshDisplays: () => void;
  readonly turns: SessionTurns;
}

export function createSessionFollower(context: StoreContext, parts: FollowedParts): SessionFollower {
  const { api, get, set, now } = context;
  const { moves, levels, turns } = parts;
  const askAboutSession = latest();
  const beds = createBedEntries((groupId) => void api.playback.refreshGroupBedTracks(groupId).catch(() => undefined));
  let last: PlaybackPublicState | null = null;
  /** Rises with each word on how the slide on air ends. */
  let endNews = 0;

  function take(push: PlaybackPublicState | null): void {
    last = push;
    const { snapshot: before } = get();
    if (!push) {
      end();
      return;
    }
    const isNewSession = before?.sessionId !== push.sessionId;
    const isNewSlide = isNewSession || before?.occupancyId !== push.occupancyId;
    if (isNewSession && before) turns.leaving();
    if (isNewSlide) {
      endNews += 1;
      moves.forget();
    }
    const state = get();
    const news = followPush(state, push, moves.isAhead);
    // Every view asks the store again after each change of it.
    if (!shallow(state, { ...state, ...news })) set(news);
    if (isNewSession) void readSession();
    if (isNewSlide) {
      beds.comesTo(push.currentSlide);
      turns.slideLoaded();
    }
    turns.told();
  }

  function end(): void {
    askAboutSession.close();
    beds.staysOn(null);
    const before = get();
    if (!before.snapshot) return;
    turns.leaving();
    set(NO_SESSION);
    turns.ended(before);
  }

  /** What no push carries. The answer counts only for the session that it was asked of. */
  async function readSession(): Promise<void> {
    const isOpen = askAboutSession();
    const heard = endNews;
    const read = await api.playback.getState().catch(() => null);
    const { snapshot } = get();
    if (!isOpen() || !snapshot || !read) return;
    set({
      snapshot: { ...snapshot, singleSlideId: read.singleSlideId },
      ...(heard === endNews && endOverrideOf(read.endOverride)),
    });
    turns.told();
  }

  /** The running order is pushed as a service begins, and as it changes. */
  async function readOrder(): Promise<void> {
    const read = await api.playback.getSession().catch(() => null);
    const { snapshot, playlist } = get();
    if (read && read.sessionId === snapshot?.sessionId && read.sessionId !== playlist?.sessionId) {
      set({ playlist: read.snapshot });
    }
  }

  function followTransition({ nextSlide, countInBars = 0, ...fade }: TransitionStart): void {
    beds.comesTo(nextSlide);
    const seconds = Math.max(fade.fadeInDuration, fade.fadeOutDelay + fade.fadeOutDuration);
    const label = countInBars > 0 && nextSlide ? 'Count-in' : 'Crossfade';
    set({ transition: { label, seconds, endsAt: now() + seconds * 1000 } });
  }

  function takeEnd(changes: Partial<ReturnType<typeof endOverrideOf>>): void {
    endNews += 1;
    set(changes);
  }

  return {
    start() {
      const { on } = api;
      const stops = [
        on('playback:state-update', take),
        on('playback:playlist-info', (playlist) => set({ playlist })),
        on('playback:song-content', ({ slide }) => set(withSavedSong(get(), slide))),
        on('playback:song-pad-landed', ({ slideId, padUrl }) => set(withSongPad(get(), slideId, padUrl))),
        on('playback:pause-at-end-change', ({ pauseAtEnd }) => takeEnd({ pauseAtEnd })),
        on('playback:pad-at-end-change', ({ padAtEnd }) => takeEnd({ padAtEnd })),
        on('playback:pad-level-change', ({ onAir }) => {
          if (onAir && onAir.slideId === get().currentSlide?.id) levels.padTurned(onAir.volume);
        }),
        on('playback:transition-start', followTransition),
        on('playback:transition-cancel', () => {
          beds.staysOn(get().currentSlide);
          set({ transition: null });
        }),
        on('playback:ended', () => {
          set({ transition: null });
          if (isSingleSession(get())) return;
          showToast('info', 'Playlist finished');
          turns.finished();
        }),
        readThenFollow({
          read: api.playback.getOutputWindowState,
          follow: (listener) => on('playback:output-window', listener),
          take(output) {
            set({ output });
            parts.refreshDisplays();
          },
        }),
        on('displays:changed', parts.refreshDisplays),
      ];
      // What was told before this screen was there.
      const { last: told } = sessionState.getState();
      if (told) {
        take(told);
        void readOrder();
      }
      return () => {
        askAboutSession.close();
        for (const stop of stops) stop();
        set({ output: null, stageError: false });
      };
    },
    showStored() {
      if (last && get().snapshot) set(followPush(get(), last, moves.isAhead));
    },
    end,
  };
}

const endOverrideOf = (override: 'none' | 'pauseAtEnd' | 'padAtEnd') => ({
  pauseAtEnd: override === 'pauseAtEnd',
  padAtEnd: override === 'padAtEnd',
});
