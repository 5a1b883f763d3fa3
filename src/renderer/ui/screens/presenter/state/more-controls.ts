/*
 * Describes the presenter's occasional controls and carries them out. Faces, armed states and
 * enabled states come from functions that take the control first and the playback state second, so
 * that the inner function can serve as a selector. Performing a control either acts on the store
 * and answers null, or names a panel that the caller has to open.
 */
import type { PlaybackStore } from './playback-store';
import {
  isSingleSession,
  playlistIdOf,
  selectPadAtEndOffered,
  selectPadAtEndPressable,
  selectPauseAtEndFadesNow,
} from './selectors';
import type { PlaybackState } from './state';

/** The controls of a running service that are wanted now and then, by their sections. */
export type MoreControl =
  | 'crossfadeNow'
  | 'pauseAtEnd'
  | 'padAtEnd'
  | 'countIn'
  | 'mixer'
  | 'chordsDisplay'
  | 'editSong'
  | 'editPlaylist'
  | 'endPlaylist'
  | 'monitorSetup';

/**
 * The type doesn't demand that every control is listed here, so a new one has to be added to a
 * section by hand. FACES, in contrast, fails the type check when one is absent.
 */
export const MORE_CONTROLS: readonly { readonly title: string; readonly controls: readonly MoreControl[] }[] = [
  { title: 'Playback', controls: ['crossfadeNow', 'pauseAtEnd', 'padAtEnd', 'countIn'] },
  { title: 'This song', controls: ['mixer', 'chordsDisplay', 'editSong'] },
  { title: 'Playlist', controls: ['editPlaylist', 'endPlaylist'] },
  { title: 'Setup', controls: ['monitorSetup'] },
];

export interface ControlFace {
  readonly title: string;
  readonly detail: string;
  readonly icon: string;
}

const FACES: Readonly<Record<MoreControl, ControlFace>> = {
  crossfadeNow: { title: 'Crossfade now', detail: 'into the next slide', icon: 'arrow-down' },
  pauseAtEnd: { title: 'Pause at end', detail: 'of this slide', icon: 'pause' },
  padAtEnd: { title: 'Pad at end', detail: 'of this slide', icon: 'water' },
  countIn: { title: 'Count-in', detail: 'per device', icon: 'stopwatch' },
  mixer: { title: 'Mixer', detail: 'in Song controls', icon: 'sliders' },
  chordsDisplay: { title: 'Chords display', detail: 'in Song controls', icon: 'music' },
  editSong: { title: 'Edit current song', detail: 'in the Song Editor', icon: 'pen' },
  editPlaylist: { title: 'Edit playlist', detail: 'opens the editor', icon: 'list' },
  endPlaylist: { title: 'End playlist', detail: 'stop and close', icon: 'xmark' },
  monitorSetup: { title: 'Monitor setup', detail: 'Audio Setup', icon: 'headphones' },
};

/** Of a slide that has no end to pause at. */
const FADE_TO_PAUSE: ControlFace = { title: 'Fade to pause', detail: 'and hold until Next', icon: 'pause' };

/** The same on the controls bar and in the dialog. */
export const faceOf = (control: MoreControl) => (state: PlaybackState) =>
  control === 'pauseAtEnd' && selectPauseAtEndFadesNow(state) ? FADE_TO_PAUSE : FACES[control];

/** Null for a control that is never armed. */
export const isArmed = (control: MoreControl) => (state: PlaybackState) =>
  control === 'pauseAtEnd' || control === 'padAtEnd' ? state[control] : null;

/**
 * A control without an entry in ENABLED counts as enabled. That table is declared further down,
 * which works because it is only read once the inner function runs.
 */
export const isEnabled = (control: MoreControl) => (state: PlaybackState) => ENABLED[control]?.(state) ?? true;

const ENABLED: { readonly [Control in MoreControl]?: (state: PlaybackState) => boolean } = {
  // It has to be both offered for the slide and pressable at the moment.
  padAtEnd: (state) => selectPadAtEndOffered(state) && selectPadAtEndPressable(state),
  mixer: hasSongControls,
  chordsDisplay: hasSongControls,
  editSong: (state) => state.songOnAir !== null,
  editPlaylist: (state) => playlistIdOf(state) !== null,
};

/** The song's controls stand in the sidebar, which one item doesn't have. */
function hasSongControls(state: PlaybackState): boolean {
  // The empty object lets a missing slide or song fall through to false. With a song, its content
  // and at least one of the two mixes are needed.
  const { content, download } = state.currentSlide?.song ?? {};
  return !isSingleSession(state) && Boolean(content && (download?.mixes.hasSimple || download?.mixes.hasFull));
}

/** What opens over the presenter instead of acting. */
export type PanelOverPresenter = 'audioSetup' | 'songEditor';

/**
 * isEnabled isn't consulted here, so that check belongs to the caller.
 */
export function performMoreControl(store: PlaybackStore, control: MoreControl): PanelOverPresenter | null {
  // There is no default on purpose of the type: under strict checking, a new control without a
  // case leaves a path with no return and is reported.
  switch (control) {
    case 'countIn':
    case 'monitorSetup':
      return 'audioSetup';
    case 'editSong':
      return 'songEditor';
    case 'crossfadeNow':
      store.quickCrossfade();
      return null;
    case 'pauseAtEnd':
      store.togglePauseAtEnd();
      return null;
    case 'padAtEnd':
      store.togglePadAtEnd();
      return null;
    // This and chordsDisplay open the same song controls and differ only in the row brought into
    // view.
    case 'mixer':
      store.showSongControl('mixer');
      return null;
    case 'chordsDisplay':
      store.showSongControl('chords');
      return null;
    case 'editPlaylist':
      store.minimise();
      return null;
    case 'endPlaylist':
      // The exit isn't awaited: null is answered while the fade may still be running.
      void store.exitPlayback({ fade: true });
      return null;
  }
}
