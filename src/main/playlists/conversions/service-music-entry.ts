/*
 * Turns a single slide into an empty slideshow that plays service music over its picture, and
 * turns such an entry back into a slide. Both directions check the slide first, build a new
 * document from the visual and the text, and store it through one shared step. That step replaces
 * the document, reconciles the playlist's order and reads the slide again, all in one transaction.
 */
import { PLAYLIST_RULES_COPY } from '../../../shared/customer-copy/playlists';
import type { Columns } from '../../../shared/ipc/playlists';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { FEATURE_NAME, poolFromBedConfig } from '../../../shared/service-music/selection';
import { isSlideshow, type SlideDocument } from '../../../shared/slides/document';
import { project } from '../../../shared/slides/legacy/project';
import { normalise } from '../../../shared/slides/normalise';
import { FIRST_ROTATION } from '../../../shared/slides/slideshow/defaults';
import { isOverlay, readGroupConfig } from '../../../shared/slides/slideshow/settings';
import { type JsonRecord, nonEmptyString, recordOf, textOrNull } from '../../../shared/values/json';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { projectSlide } from '../rows/slide-row';
import { existingSlide } from '../slides/existing-slide';
import { NO_COLOUR } from './media-settings';
import { ownVisualOf } from './own-visual';
import type { ConversionPorts } from './ports';

/**
 * A picture or colour that plays service music is a slideshow without slides, its entry: the picture is its backdrop and
 * the music its bed, since a package of music has no file that a slide could name as its own.
 */
export interface ServiceMusicEntries {
  convertSlideToGroupEntry(slideId: string, audioSlot: Columns): LegacySlideRow;
  convertGroupEntryToSlide(slideId: string): LegacySlideRow;
}

export function createServiceMusicEntries(ports: ConversionPorts): ServiceMusicEntries {
  const { playlists, files, transact, log, reconcilePlaylistOrder, reportSlidesChanged } = ports;

  /** The order's upkeep may name the entry, so the slide is read anew. */
  const become = (slide: SlideRecord, layers: SlideDocument) =>
    transact(() => {
      // The new document replaces the old one whole, so whatever the callers do not put into it is
      // gone.
      playlists.replaceSlideDocument(slide.id, normalise(layers));
      reconcilePlaylistOrder(slide.playlistId);
      return existingSlide(playlists, slide.id);
    });

  return {
    convertSlideToGroupEntry(slideId, audioSlot) {
      const before = existingSlide(playlists, slideId);
      // Checked ahead of the choice of music, so a slideshow is refused as such even when that
      // choice is invalid too.
      if (isSlideshow(before.layers)) throw new Error('This entry is already a slideshow');
      if (before.groupId !== null) throw new Error(PLAYLIST_RULES_COPY.audioOnSlideshowChild);
      const background = normaliseBed(audioSlot);
      if (!background) throw new Error(`${FEATURE_NAME} selection is not valid`);
      const backdrop = ownVisualOf(project(before.layers), files);
      if (!backdrop) throw new Error(`Only image, video and colour slides can take ${FEATURE_NAME}`);

      // The visual becomes the backdrop of a slideshow that has no children yet. A film thus gives
      // kind children with a backdrop of kind video and its file id.
      const visual = { kind: 'children', rotation: FIRST_ROTATION, backdrop };
      const after = become(before, { visual, audio: { background }, ...textOf(before.layers) });
      log.event('playlists.slide.converted-to-entry', { slideId, backdrop: backdrop.kind });
      // Passes the record read at the start along with the new one, so a receiver can compare the
      // two.
      reportSlidesChanged({ kind: 'slide-rewritten', before, after });
      return projectSlide(after);
    },

    convertGroupEntryToSlide(slideId) {
      const slide = existingSlide(playlists, slideId);
      if (!isSlideshow(slide.layers)) throw new Error(PLAYLIST_RULES_COPY.notASlideshow);
      // With children inside, a single document would have no place for them, so this is refused
      // before the backdrop is looked at.
      if (playlists.countGroupChildren(slideId) > 0) {
        throw new Error('A slideshow with slides in it cannot become a single slide');
      }
      // The document is loosely typed, so both levels are read as records before a field is taken
      // from them.
      const backdrop = recordOf(recordOf(slide.layers.visual).backdrop);
      const { kind } = backdrop;
      if (!nonEmptyString(kind) || kind === 'none') throw new Error('This slideshow has no visual to keep');
      const fileId = textOrNull(backdrop.file_id);
      // A colour needs no file; any other kind must name one that still has a row, or the slide
      // would point at nothing.
      if (kind !== 'color' && !(fileId && files.getById(fileId))) throw new Error('Background file not found');

      const after = become(slide, { ...slotsOfVisual(backdrop), ...textOf(slide.layers) });
      log.event('playlists.slide.converted-to-slide', { slideId, promoted: kind });
      return projectSlide(after);
    },
  };
}

/** The bed that plays a package of service music, as the editor chose it; null for any other choice. */
function normaliseBed(audioSlot: unknown): JsonRecord | null {
  // Without a pool the result is null, which the caller turns into a refusal. The pool is spread
  // in last, so it wins over one in the bed that readGroupConfig returns.
  const pool = poolFromBedConfig(audioSlot);
  return pool && { ...readGroupConfig({ background: { audio: audioSlot } }).bed, pool };
}

/**
 * The reverse of placing a visual as backdrop. A colour yields just a visual slot, using #000000
 * if none was stored, and a video also gets an audio slot.
 */
function slotsOfVisual({ kind, color, file_id, fit }: JsonRecord): SlideDocument {
  if (kind === 'color') return { visual: { kind, color: textOrNull(color) ?? NO_COLOUR } };
  const visual = { kind, file_id, fit: fit || 'contain' };
  // The video sounds again, as it did before it went behind the music.
  const primary = { source: 'visual', split: { enabled: false, left: 1, right: 1 } };
  // A picture has no sound of its own, so it gets no audio slot.
  return kind === 'video' ? { visual, audio: { primary } } : { visual };
}

/**
 * Answers an object to spread, which is empty when the slide has no overlay text, so no text key
 * with undefined enters the new document.
 */
const textOf = ({ text }: SlideDocument) => (isOverlay(text) ? { text } : {});
