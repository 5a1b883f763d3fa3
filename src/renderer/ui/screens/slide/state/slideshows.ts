/*
 * Changes a slideshow's settings and puts backdrops, music and slides into it. Settings go through
 * typed fields and are written as changed columns, like those of a plain slide. Music takes one
 * path, `putBed`, whether it comes from the picker, from dropped files or is being removed. Since
 * picking and registering take time, the slideshow is looked up again by its id when the answer
 * comes, and its playlist may have been closed by then.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { SLIDE_AUDIO_COPY } from '../../../../../shared/customer-copy/playlists';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { type Log, reasonOf } from '../../../../../shared/log';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { normaliseSlide, type SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { ServiceMusicSelection } from '../../../../../shared/service-music/selection';
import type { BackgroundValue } from '../../../../../shared/slides/look/background-value';
import type { TextOverlay } from '../../../../../shared/slides/look/text-overlay';
import {
  healBed,
  poolOf,
  type SlideshowBed,
  showsAsEntry,
  slideshowConfig,
  slideshowHasBed,
  slideshowHasVisual,
} from '../../../../../shared/slides/slideshow/healed-settings';
import { registerDrop } from '../../../kit/drops/register-drop';
import { tellWhatWontPlay } from '../../../kit/stills/try-files';
import { showToast } from '../../../window/toasts/toasts';
import type { PickedFile, PlaylistsStore } from '../../playlists/editor';
import { serviceMusicBed, serviceMusicLevel } from '../../playlists/service-music';
import { planSlideshowDrop } from '../facts/slideshow/drop-plan';
import { changedSlideshowColumns, type SlideshowForm, slideshowFormOf } from '../facts/slideshow/slideshow-form';
import { pickBackdrop, sendToPicker } from './errand';
import { createTypedFields, type TypedFields } from './typed-fields';
import { columnWriter } from './write-columns';

/** Slideshows: their settings, and all that can be put into one. */
export interface Slideshows extends TypedFields<SlideshowForm> {
  setBackdrop(row: SlideRow, backdrop: BackgroundValue): void;
  pickBackdrop(row: SlideRow, before: BackgroundValue): void;
  pickMusic(row: SlideRow): void;
  removeMusic(row: SlideRow): Promise<void>;
  addSlides(slideshowId: string): void;
  /** Files from the computer's desktop. */
  drop(row: SlideRow, files: readonly File[]): Promise<void>;
}

export interface SlideshowPorts {
  readonly api: CorvaneAPI;
  readonly playlists: PlaylistsStore;
  readonly log: Pick<Log, 'warn' | 'error'>;
}

/**
 * No music is stored as a bed without a file, so removing it is a change like any other.
 */
const NO_MUSIC: SlideshowBed = { file_id: null, volume: 1 };

export function createSlideshows({ api, playlists, log }: SlideshowPorts): Slideshows {
  const order = () => runningOrder(playlists.getState().slides);
  // Whether it stands as one entry depends on its settings, its slides and whether its full view
  // was asked for, so this is worked out anew at each call.
  const isEntry = (row: SlideRow) =>
    showsAsEntry(slideshowConfig(row), order().childrenOf(row.id), playlists.getState().fullViewIds.has(row.id));

  const writeColumns = columnWriter(playlists, api);
  const write = (row: SlideRow, shown: SlideshowForm, known: SlideshowForm) =>
    writeColumns(row, changedSlideshowColumns(shown, known, row));
  // The form is also told whether the slideshow has slides, which the row alone doesn't say.
  const storedForm = (row: SlideRow) => slideshowFormOf(row, order().childrenOf(row.id).length > 0);
  const fields = createTypedFields<SlideshowForm>({ playlists, storedForm, write });

  /** Answers whether it is stored; the operator has been told otherwise. */
  async function putBed({ id, playlist_id }: SlideRow, bed: SlideshowBed): Promise<boolean> {
    if (order().row(id)) {
      // Goes through the typed fields, so a later choice replaces an earlier one that is still
      // waiting.
      fields.change(id, { bed });
      // What was wrong with the music before is looked at anew.
      await playlists.refreshEditor();
      const row = order().row(id);
      // After the refresh the row shows what was really stored; a refused bed differs from it and
      // gives false. The beds are compared as JSON, so the order of their properties counts.
      return row !== null && JSON.stringify(slideshowFormOf(row).bed) === JSON.stringify(bed);
    }
    // Its playlist isn't open any more: the slideshow is read there as it stands now.
    const stored = await api.playlists.getWithSlides(playlist_id).catch(() => null);
    const found = stored?.slides.find((slide) => slide.id === id);
    if (!found) return false;
    const row = normaliseSlide(found);
    const known = slideshowFormOf(row);
    // Both forms come from the same row and differ in the bed alone, so the other settings stay as
    // they are stored. A null answer or a failure counts as not stored.
    return write(row, { ...known, bed }, known).then(
      (after) => after !== null,
      () => false,
    );
  }

  async function takeTrack(row: SlideRow, track: PickedFile): Promise<void> {
    const usual = row.service_role ? serviceMusicLevel(api.store) : null;
    // The row was handed over when the picker opened, so the present one is preferred. A track
    // that replaces another keeps its volume, say 0.6; one that replaces a package starts at 1.
    const { audio } = slideshowConfig(order().row(row.id) ?? row).background;
    // A package plays more softly than a track, and walk-in music at its own level whatever it is.
    const level = usual ? await usual : 'source' in audio ? 1 : audio.volume;
    // Walk-in music without a level of its own gets the volume that a package is given by default.
    await putBed(row, { file_id: track.fileId, volume: level ?? healBed({ source: 'stock_pool' }).volume });
  }

  async function takePackage(row: SlideRow, selection: ServiceMusicSelection): Promise<void> {
    await putBed(row, await serviceMusicBed(api.store, selection));
  }

  /** Each becomes a slide, or the music, also when the panel has gone by then. */
  async function addFiles(row: SlideRow, files: readonly DownloadedFile[]): Promise<void> {
    // The first sound becomes the music before any slide is added; further sounds are passed over
    // below.
    const track = files.find(({ media_type }) => media_type === 'audio');
    if (track) await takeTrack(row, { fileId: track.file_id, title: track.filename });
    for (const { file_id: fileId, media_type } of files) {
      if (media_type === 'audio') continue;
      // One at a time, so the slides are added in the order of the files, and a failure stops
      // those after it.
      await api.playlists.addSlide({ playlistId: row.playlist_id, fileId, groupId: row.id });
    }
  }

  return {
    ...fields,
    setBackdrop(row, backdrop) {
      fields.change(row.id, { backdrop });
      // One that was missing is missed no more.
      if (backdrop.kind === 'none') void playlists.refreshEditor();
    },
    pickBackdrop(row, before) {
      const { id } = row;
      // Called when the picker has its answer. Words of null add nothing to the change.
      const put = (backdrop: BackgroundValue, words: TextOverlay | null) => {
        fields.change(id, { backdrop, ...words });
        void playlists.refreshEditor();
      };
      // Marks the full view before selecting, so that the slideshow is no longer held to be a
      // single entry when its panel is shown.
      const onSlideshow = () => {
        playlists.markSlideshowFullView(id);
        playlists.select({ kind: 'slide', id });
      };
      // Over its slides a slideshow has no words of its own.
      const only = isEntry(row) ? { onSlideshow } : { allowText: false };
      pickBackdrop(playlists, { kind: 'slide', id }, before, put, { title: 'Choose Background', ...only });
    },
    pickMusic(row) {
      const { id } = row;
      sendToPicker(playlists, { kind: 'slide', id }, 'Choose Audio', {
        types: ['audio'],
        serviceMusicSelection: poolOf(slideshowConfig(row)),
        // Other kinds of files are ignored. Nothing waits for the track to be stored, so the
        // picker isn't held up.
        onSelect: (item) => item.type === 'audio' && void takeTrack(row, item),
        onServiceMusic(selection) {
          // Leads back to the slideshow at once, while the package's level is still being read.
          playlists.select({ kind: 'slide', id });
          void takePackage(row, selection);
        },
      });
    },
    async removeMusic(row) {
      try {
        // What was made of a picture and its music is the picture again.
        if (isEntry(row) && slideshowHasVisual(slideshowConfig(row))) {
          // Taken before the conversion and called after it, once the picture is there to be
          // selected.
          const show = playlists.selectAfter();
          await playlists.convertGroupEntryToSlide(row.id);
          show(row.id);
        } else if (!(await putBed(row, NO_MUSIC))) return;
        showToast('success', SLIDE_AUDIO_COPY.removed);
      } catch (failure) {
        log.warn('playlists.slideshow-audio.remove-failed', { slideId: row.id, reason: reasonOf(failure) });
        showToast('error', SLIDE_AUDIO_COPY.removeFailed);
      }
    },
    addSlides(slideshowId) {
      playlists.openPicker({ place: { kind: 'slideshow', slideshowId }, title: 'Add slides' });
    },
    async drop(row, dropped) {
      // Judged by the music the slideshow had when the files were dropped; the plan uses it to
      // turn away a sound too many.
      const hasBed = slideshowHasBed(slideshowConfig(row));
      const plan = (paths: readonly string[]) => planSlideshowDrop(paths, hasBed);
      try {
        const files = await registerDrop({ userMedia: api.userMedia, log }, dropped, plan);
        // Not waited for, so adding the files goes on while they are tried.
        void tellWhatWontPlay(files);
        // The editor is read again after a failure too, because slides added before it are already
        // stored; the failure then still reaches the message below.
        await addFiles(row, files).finally(playlists.refreshEditor);
      } catch (failure) {
        log.error('playlists.slideshow-drop.failed', { reason: reasonOf(failure) });
        showToast('error', 'Those files couldn’t be added to this slideshow');
      }
    },
  };
}
