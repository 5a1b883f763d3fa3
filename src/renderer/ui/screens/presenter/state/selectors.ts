import { isSongEditPreviewSlideId } from '../../../../../shared/songs/slide/unstored-slide-ids';
import { pauseAtEndFadesNow } from '../../../../../shared/timing/fade-to-pause';
import type { NavigationPayload } from '../../../window/state/shell-store';
import { nextLogicalSlideFrom } from '../facts/running-order';
import { isStill } from '../facts/slide-facts';
import type { PlaybackState } from './state';

/** Every decision that more than one control shows, taken in one place. Each answers a plain value, or one that stands in the state. */

type State = PlaybackState;
type Select<Value> = (state: State) => Value;

export const isSessionActive: Select<boolean> = ({ snapshot }) => snapshot !== null;
export const isSingleSession: Select<boolean> = ({ snapshot }) => snapshot?.sessionTag === 'single';

/** The Song Editor waits under it. */
export const isSongEditPreviewSession: Select<boolean> = (state) =>
  isSingleSession(state) && isSongEditPreviewSlideId(state.currentSlide?.id ?? '');

/** An item of the library, played on its own: the only play that keeps a level and a place of its own. */
export const isLibraryItem: Select<boolean> = (state) =>
  isSingleSession(state) && state.snapshot?.singleSlideId === null;

/** A session without a playlist carries its own id in the playlist's place. */
export const playlistIdOf: Select<string | null> = ({ snapshot, playlist }) =>
  (snapshot?.sessionTag === 'playlist' && playlist?.id) || null;

export function playlistPayload(state: State): NavigationPayload | undefined {
  const playlistId = playlistIdOf(state);
  return playlistId ? { playlistId } : undefined;
}

/** The keys and the panels over the presenter are for whoever sees it. */
export const isFullPlaybackActive: Select<boolean> = (state) => isSessionActive(state) && !state.mini;
export const isOnController: Select<boolean> = (state) => isFullPlaybackActive(state) && state.mode === 'controller';

export const upNextSlide: Select<State['currentSlide']> = ({ playlist, snapshot }) =>
  nextLogicalSlideFrom(playlist?.slides, snapshot?.currentIndex);

/** Without an output window, the room watches the controller's own stage. */
export const selectStageIsAudience: Select<boolean> = ({ output }) => output?.open === false;
export const selectOperatorOverlaysHidden: Select<boolean> = (state) =>
  state.mode === 'presentation' && selectStageIsAudience(state);

/** A choice that is forced stays in view wherever it could be undone. */
export const selectDisplayConflictVisible: Select<boolean> = ({ displayConflict }) =>
  displayConflict?.forceDualOutput ? displayConflict.count > 1 : displayConflict?.wouldFallBack === true;

/** Only an output that is there: a display that is connected during a service can then be chosen. */
export const selectOutputDisplayShown: Select<number | null> = (state) =>
  selectStageIsAudience(state) ? null : state.outputDisplayId;
export const selectPresentButtonHidden: Select<boolean> = ({ output }) => output?.open === true;

export const selectWaitingAdvance: Select<boolean> = ({ snapshot }) => snapshot?.transitionState === 'waiting_advance';
export const selectTransitioning: Select<boolean> = ({ snapshot }) => snapshot?.transitionState === 'transitioning';

/** `isPending`: an item was asked for, and nothing plays yet. */
export const selectComposeAsSingle =
  (isPending: boolean): Select<boolean> =>
  (state) =>
    state.snapshot ? isSingleSession(state) : isPending;

/** A single picture has no sound that would be worth keeping on. */
export const selectHasMinimise =
  (isPending: boolean): Select<boolean> =>
  (state) =>
    !selectComposeAsSingle(isPending)(state) || (state.currentSlide !== null && !isStill(state.currentSlide));

/** Of a slide in a playlist, the editor sets them. Stock media comes in a fixed key. */
export const selectKeyTempoLive: Select<boolean> = (state) => {
  const { keyTempoLiveEnabled, currentSlide: slide } = state;
  if (!keyTempoLiveEnabled || !isSingleSession(state) || !slide || slide.stock || !slide.musicKey) return false;
  if (slide.slideType === 'song') return Boolean(slide.song?.download);
  return slide.mediaType === 'audio' || slide.mediaType === 'video';
};

/** The main process says which files have no vocals to move: the operator's own, and stock. */
export const selectHasVocals: Select<boolean> = ({ currentSlide: slide }) =>
  (slide?.mediaType === 'audio' || slide?.mediaType === 'video') && slide.vocalGated !== true;

/** The main process says so of the slide; a missing word never takes a control away. */
export const selectPadAtEndOffered: Select<boolean> = ({ currentSlide }) => currentSlide?.padAtEndOffered !== false;
/** One that is armed can be disarmed, whatever has become of its pad. */
export const selectPadAtEndPressable: Select<boolean> = ({ currentSlide, padAtEnd }) =>
  padAtEnd || currentSlide?.padAtEndReady !== false;
export const selectPauseAtEndFadesNow: Select<boolean> = ({ snapshot, currentSlide }) =>
  snapshot !== null && pauseAtEndFadesNow(snapshot.slideDurationSec, currentSlide);

export const selectSongPlaying: Select<boolean> = ({ snapshot, currentSlide }) =>
  snapshot?.isPlaying === true && currentSlide?.slideType === 'song';
/** The song holds on its pad until it is let go on. */
export const selectPadHolds: Select<boolean> = ({ songPad }) => songPad?.pad.holding === true;

/** A song that this computer can play has its sections in the seek bar's place. */
export const selectSongStripShown: Select<boolean> = ({ currentSlide }) => {
  const { content, download } = currentSlide?.song ?? {};
  const sections = download?.song.sections;
  return content?.arrangement.items.some((item) => sections?.some(({ id }) => id === item.sectionId)) ?? false;
};

/** While a slide holds, nothing plays, and the service still runs. */
export const selectEndAsks: Select<boolean> = (state) =>
  isSessionActive(state) &&
  !isSingleSession(state) &&
  (state.snapshot?.isPlaying === true || selectWaitingAdvance(state));
