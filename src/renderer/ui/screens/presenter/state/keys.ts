import type { PlaybackStore } from './playback-store';
import {
  isSessionActive,
  isSingleSession,
  selectPadHolds,
  selectPresentButtonHidden,
  selectWaitingAdvance,
} from './selectors';

/**
 * What a key does while a service runs: a clicker sends the arrows, the page keys and the space bar. Answers whether the key is
 * the service's; any other does what it does elsewhere. One that is held down only moves the volume, and now and then the place
 * in what plays on its own: it would run through the whole service.
 */
export function pressKey(store: PlaybackStore, pressed: string, isHeld = false, maySeek = false): boolean {
  const key = pressed.length === 1 ? pressed.toLowerCase() : pressed;
  const action = actionOf(store, key);
  const isSeek = (action === seekBack || action === seekAhead) && !selectPadHolds(store.getState());
  if (action && (!isHeld || action === louder || action === softer || (maySeek && isSeek))) action(store);
  return action !== null;
}

function actionOf({ getState }: PlaybackStore, key: string): Action | null {
  const state = getState();
  if (!isSessionActive(state)) return null;
  // In the mini player, another screen has all keys but this one.
  if (state.mini) return key === ' ' ? playOrPause : null;
  if (isSingleSession(state)) return SINGLE[key] ?? COMMON[key] ?? null;
  if (/^\d$/.test(key)) return ({ goToLogicalSlide }) => goToLogicalSlide(Number(key) || 10);
  const navigating = state.upDownArrowBehaviour === 'navigate' ? NAVIGATING[key] : undefined;
  return navigating ?? PLAYLIST[key] ?? COMMON[key] ?? null;
}

type Action = (store: PlaybackStore) => void;
type KeyMap = Readonly<Record<string, Action>>;

const VOLUME_STEP = 10;
const SEEK_STEP_SEC = 10;

const isPresenting = ({ getState }: PlaybackStore) => getState().mode === 'presentation';

/** To the next slide, also out of one that waits for it. */
export const goOn: Action = (store) => (selectWaitingAdvance(store.getState()) ? store.advance() : store.next());
const louder: Action = ({ adjustVolume }) => adjustVolume(VOLUME_STEP);
const softer: Action = ({ adjustVolume }) => adjustVolume(-VOLUME_STEP);
const playOrPause: Action = ({ togglePlayPause }) => togglePlayPause();
const goBack: Action = ({ previous }) => previous();
const seekBack: Action = ({ seekBy }) => seekBy(-SEEK_STEP_SEC);
/** A song that holds on its pad goes on into the music. */
const seekAhead: Action = (store) => (selectPadHolds(store.getState()) ? store.next() : store.seekBy(SEEK_STEP_SEC));

const COMMON: KeyMap = {
  m: ({ toggleMute }) => toggleMute(),
  p: playOrPause,
  ArrowUp: louder,
  ArrowDown: softer,
};

const SINGLE: KeyMap = {
  ' ': playOrPause,
  f: ({ togglePresentation }) => togglePresentation(),
  ArrowLeft: seekBack,
  ArrowRight: seekAhead,
  Escape: (store) => (isPresenting(store) ? store.exitPresentation() : void store.exitPlayback({ fade: true })),
};

const NAVIGATING: KeyMap = { ArrowUp: goBack, ArrowDown: goOn };

const PLAYLIST: KeyMap = {
  ' ': (store) => {
    const { spaceBarBehaviour } = store.getState();
    if (selectWaitingAdvance(store.getState())) store.advance();
    else if (spaceBarBehaviour === 'pause') store.togglePlayPause();
    else if (spaceBarBehaviour === 'advance') store.next();
  },
  // Beside an output window there is nothing to present here.
  f: (store) =>
    selectPresentButtonHidden(store.getState()) ? void store.toggleWindowFullscreen() : store.togglePresentation(),
  ArrowLeft: goBack,
  PageUp: goBack,
  ArrowRight: goOn,
  PageDown: goOn,
  Home: ({ goToFirst }) => goToFirst(),
  End: ({ goToLast }) => goToLast(),
  Escape: (store) => (isPresenting(store) ? store.exitPresentation() : store.requestExit()),
};
