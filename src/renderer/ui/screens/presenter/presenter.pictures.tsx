/*
 * Describes the pictures taken of the presenter: a made-up service with a slideshow, a song,
 * photos and a film, and one entry per state to be shown. An entry of the exported record goes
 * through scene, which mounts the view with canned answers, pushes the playback state and the
 * playlist over the bridge, and then runs the entry's own presses. The states pick their slide by
 * its index in the queue, so adding or moving a slide shifts what they show.
 */
import { noGroupVisual } from '../../../../shared/playback/blank-slide';
import type { PlayableSlide } from '../../../../shared/playback/prepared-slide';
import type { PlaybackPublicState } from '../../../../shared/playback/session-records';
import { NO_SONG_LIVE } from '../../../../shared/songs/live/changes';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import dawn from '../../pictures/art/dawn.svg';
import fields from '../../pictures/art/fields.svg';
import night from '../../pictures/art/night.svg';
import sea from '../../pictures/art/sea.svg';
import stained from '../../pictures/art/window.svg';
import type { Picture, Pictures } from '../../pictures/picture';
import { exampleItems, exampleSongSlide } from '../../testing/example-song';
import { songEditorPort } from '../../window/ports/song-editor-port';
import { SongEditor } from '../song-editor/song-editor';
import { editorAnswers } from '../song-editor/test-rig';
import { Presenter } from './presenter';
import { crossfade, playlistOf, pushedState, SERVICE_ANSWERS, slideshow } from './testing/example-service';

const talkPad = crossfade({ type: 'auto_pad', autoPadConfig: '{"mode":"hold"}' });

/**
 * The still and the picture share one address, so a song's poster gets the same image from either.
 */
const backdrop = (mediaUrl: string) =>
  ({ kind: 'image', fit: 'cover', fileId: 'backdrop', mediaUrl, thumbnailUrl: mediaUrl }) as const;

/**
 * The changes are spread last, so a caller can replace any of the defaults, the media type
 * included.
 */
const picture = (id: string, title: string, mediaUrl: string, changes: Partial<PlayableSlide> = {}) =>
  preparedSlide({ id, title, slideType: 'media', mediaType: 'image', mediaUrl, thumbnailUrl: mediaUrl, ...changes });

/**
 * Music alone: the slideshow below pairs it with noGroupVisual, so no shared picture lies behind
 * its slides.
 */
const bed = { fileId: 'bed', mediaUrl: '', title: 'Morning light', volume: 0.8, crossfadeSeconds: 2, key: 'D' };

/**
 * Six slides of 8 seconds make a lap of 48. They hold the indices 0 to 5 of the queue, and what
 * follows starts at 6.
 */
const welcome = [
  ...slideshow('welcome', 6, {
    groupTitle: 'Welcome',
    groupEachSeconds: 8,
    thumbnailUrl: stained,
    mediaUrl: stained,
    groupBackground: { visual: noGroupVisual, audio: bed },
    groupExitTransition: crossfade({ type: 'auto_pad', autoPadConfig: '{"mode":"timed","totalTime":30}' }),
  }),
];

const lanterns = exampleSongSlide({ id: 'lanterns', audioBackdrop: backdrop(night), transition: talkPad });

/**
 * Indices 6 to 12 of the queue. The film's address doesn't start with file:, so takenFrame gives
 * no frame for it.
 */
const service = [
  picture('call', 'Call to worship', dawn, {
    textContent: 'O come, let us sing',
    textFontSize: 150,
    presenterNotes: 'Miriam welcomes everyone from the lectern. Wait for her nod, then Next.',
    transition: crossfade(),
  }),
  lanterns,
  picture('notices', 'Harvest notices', fields),
  preparedSlide({
    id: 'report',
    title: 'Mission report',
    slideType: 'media',
    mediaType: 'video',
    mediaUrl: 'qxmedia://report',
  }),
  picture('vision', 'Be Thou My Vision', sea),
  preparedSlide({ id: 'prayer', title: 'The Lord’s Prayer', slideType: 'background', backgroundColor: '#2a3f63' }),
  picture('abide', 'Abide with Me', sea),
];

/** The pad after the slideshow is in the queue once the operator has gone on. */
const slides = [...welcome.map((slide) => ({ ...slide, groupExitTransition: crossfade() })), ...service];

/**
 * Playback state to push, together with what scene needs to set the picture up; scene takes its
 * own fields out and passes on the rest.
 */
interface Scene extends Partial<PlaybackPublicState> {
  readonly queue?: readonly PlayableSlide[];
  /**
   * Address of an image laid over the stage's engine element.
   */
  readonly art?: string;
  /**
   * Runs last, once the state has been pushed and the art is in place.
   */
  readonly acts?: Picture['act'];
  readonly shell?: Picture['shell'];
  /** Settings that are on. */
  readonly on?: readonly string[];
}

/**
 * Returns a function, so view and answers are built anew whenever the picture is asked for. A
 * setting that isn't listed as on answers undefined, as one never stored would, and not false.
 */
const scene =
  ({ queue = slides, art, acts, shell, on = [], ...state }: Scene) =>
  (): Picture => ({
    view: <Presenter />,
    shell: { view: 'playback', ...shell },
    answers: { ...SERVICE_ANSWERS, 'store:get': (key) => on.includes(key) || undefined },
    async act(page, frame) {
      frame.bridge.push('playback:state-update', pushedState(queue, state));
      frame.bridge.push('playback:playlist-info', playlistOf(queue));
      document.body.classList.add('presenter-covers-title-bar');
      if (art) {
        const shown = Object.assign(new Image(), { src: art });
        shown.style.cssText = 'width: 100%; height: 100%; object-fit: cover';
        page.querySelector('.qx-stage-engine')?.append(shown);
      }
      // Gives the pushed state time to be drawn, since the presses look for elements that may
      // exist only then.
      await new Promise((resolve) => setTimeout(resolve, 50));
      await acts?.(page, frame);
    },
  });

/**
 * Takes the command first, so the result can serve as an entry's acts. A button that isn't there
 * is passed over in silence, and the picture is then taken without the press.
 */
const press = (command: string) => (page: HTMLElement) =>
  page.querySelector<HTMLElement>(`[data-cmd="${command}"]`)?.click();

/**
 * The closed output window is announced before the press, and the pause lets that news arrive
 * first.
 */
const present: Picture['act'] = async (page, { bridge }) => {
  bridge.push('playback:output-window', { open: false, state: null });
  await new Promise((resolve) => setTimeout(resolve, 50));
  press('toggle-presentation')(page);
};

const calling = { currentIndex: 6, currentTime: 12, art: dawn };
/**
 * Uses welcome itself, whose exit is still the 30-second pad, where slides has a plain crossfade.
 * The last of the six slides has played its 8 seconds in full, and 768 seconds are 16 whole laps
 * of 48.
 */
const holding = {
  queue: [...welcome.map((slide) => ({ ...slide, groupLoop: true })), ...service],
  currentIndex: 5,
  transitionState: 'waiting_advance',
  isPlaying: false,
  currentTime: 8,
  slideDuration: 8,
  slideshowElapsedSec: 768,
  volume: 0.8,
} as const;

/** Up to the fourth section. */
const singingLock = {
  fixedItemIds: exampleItems.slice(0, 4).map(({ id }) => id),
  playingItemId: exampleItems[3]?.id ?? null,
  holdingPad: false,
  nextFixed: false,
};

/**
 * Leaves the fifth to seventh items out of the song's order, and the first four are the ones
 * singingLock fixes. Index 7 is the song right after the opening photo.
 */
const singing = {
  currentIndex: 7,
  currentTime: 86,
  slideDuration: 242,
  volume: 0.8,
  songOrder: { items: exampleItems.filter((_, index) => index < 4 || index > 6), origins: {} },
  songLive: {
    ...NO_SONG_LIVE,
    groups: { vocals: { level: 0.65 }, piano: { level: 0.8 }, drums: { muted: true } },
    master: 0.9,
  },
  art: night,
  acts: (page: HTMLElement) => page.querySelector<HTMLElement>('.qx-song-controls > .qx-fold')?.click(),
};

export default {
  picture: scene(calling),
  song: scene({ ...singing, on: ['strip.tapHintDismissed', 'presenter.upNextCompact'] }),
  'song-alone': scene({
    ...singing,
    playlistId: '',
    // Takes the place of the acts in singing, so the fold isn't pressed here. The panel has to
    // open before its mixer choice can be found.
    async acts(page) {
      press('toggle-keytempo')(page);
      await new Promise((resolve) => setTimeout(resolve, 50));
      page.querySelector<HTMLElement>('.qx-key-tempo-panel input[value="mixer"]')?.click();
    },
  }),
  'song-editor': () => {
    // The port is filled before the scene is built, so the editor is there when the button is
    // pressed. Where both sets answer the same call, the scene's answer wins.
    songEditorPort.fill(SongEditor);
    const acts = (page: HTMLElement) => page.querySelector<HTMLElement>('.qx-edit-song')?.click();
    const picture = scene({ ...singing, songLock: singingLock, acts })();
    return { ...picture, answers: { ...editorAnswers(), ...picture.answers } };
  },
  hold: scene(holding),
  'more-controls': scene({ ...calling, acts: press('more-controls') }),
  'audio-setup': scene({
    ...calling,
    async acts(page) {
      press('more-controls')(page);
      await new Promise((resolve) => setTimeout(resolve, 100));
      press('more-monitorSetup')(page);
    },
  }),
  presenting: scene({ ...calling, acts: present }),
  'presenting-song': scene({ ...singing, playlistId: '', acts: present }),
  crossfade: scene({
    ...calling,
    transitionState: 'transitioning',
    // The state alone says that a transition runs; this message brings its lengths and the slide
    // it leads to, the song at index 7.
    acts: (_, { bridge }) =>
      bridge.push('playback:transition-start', {
        type: 'crossfade',
        duration: 2,
        fadeInDuration: 2,
        fadeOutDuration: 2,
        fadeOutDelay: 0,
        nextSlide: slides[7] ?? null,
      }),
  }),
  mini: scene({ ...calling, shell: { view: 'playlists' } }),
  film: scene({ currentIndex: 9, currentTime: 75, slideDuration: 242, volume: 0.8, art: sea }),
} satisfies Pictures;
