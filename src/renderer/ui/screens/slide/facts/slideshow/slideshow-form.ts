import type { Columns } from '../../../../../../shared/ipc/playlists';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { slideshowTotalSeconds } from '../../../../../../shared/playlists/editor/slideshow-length';
import { isDefaultEntryTitle } from '../../../../../../shared/service-music/entry-title';
import { resolveImageFit } from '../../../../../../shared/slides/look/appearance';
import { type BackgroundValue, colourBackground } from '../../../../../../shared/slides/look/background-value';
import {
  sanitiseTextOverlay,
  type TextOverlay,
  textOverlayOf,
} from '../../../../../../shared/slides/look/text-overlay';
import {
  endModeOf,
  type SlideshowBed,
  type SlideshowEndMode,
  type SlideshowSettings,
  type SlideshowVisual,
  slideshowConfig,
  slideshowHasVisual,
} from '../../../../../../shared/slides/slideshow/healed-settings';
import { changedMembers } from '../../../../../../shared/values/changed-members';
import { clockTime } from '../../../../../../shared/words/clock-time';
import { type NumberRange, typedNumber } from '../connector/typed-number';

/** What stands in a slideshow's fields: numbers and times as they are typed. Its words show only while it has no slides. */
export interface SlideshowForm extends TextOverlay {
  readonly title: string;
  readonly presenterNotes: string;
  readonly eachSeconds: string;
  readonly crossfade: string;
  readonly endMode: SlideshowEndMode;
  /** Of one that ends after a set time. */
  readonly totalTime: string;
  readonly backdrop: BackgroundValue;
  readonly bed: SlideshowBed;
}

export const EACH_SEC: NumberRange = { min: 1, max: 600 };
export const SLIDE_CROSSFADE_SEC: NumberRange = { min: 0, max: 10 };

export function slideshowFormOf(
  row: Pick<SlideRow, 'group_config' | 'custom_title' | 'presenter_notes'>,
  hasSlides = false,
): SlideshowForm {
  const settings = slideshowConfig(row);
  const { each_seconds, crossfade_seconds, total_seconds, background } = settings;
  // What the application calls music gives way to the picture over it, while that is all there is to see.
  const isNamedByPicture = !hasSlides && isDefaultEntryTitle(row.custom_title) && slideshowHasVisual(settings);
  return {
    ...sanitiseTextOverlay(settings.text),
    title: isNamedByPicture ? '' : (row.custom_title ?? ''),
    presenterNotes: row.presenter_notes ?? '',
    eachSeconds: String(each_seconds),
    crossfade: String(crossfade_seconds),
    endMode: endModeOf(settings),
    totalTime: clockTime(slideshowTotalSeconds('', total_seconds)),
    backdrop: backdropOf(background.visual),
    bed: background.audio,
  };
}

function backdropOf({ type, file_id, color, fit }: SlideshowVisual): BackgroundValue {
  if (type === 'color') return colourBackground(color);
  if (type !== 'image' && type !== 'video') return { kind: 'none', colour: null, fileId: null, fit: null };
  return { kind: type, fileId: file_id, colour: null, fit: type === 'image' ? resolveImageFit(fit, 'cover') : null };
}

const visualOf = ({ kind, fileId, colour, fit }: BackgroundValue): SlideshowVisual => ({
  type: kind === 'colour' ? 'color' : kind,
  file_id: fileId,
  color: kind === 'colour' ? colour : null,
  fit: fit ?? 'cover',
});

/**
 * The columns in which a form differs from the one that is stored. The settings are one of them and written whole, from what
 * the slideshow holds by then.
 */
export function changedSlideshowColumns(form: SlideshowForm, known: SlideshowForm, row: SlideRow): Columns {
  const { title, presenterNotes, ...settings } = changedMembers(form, known);
  return {
    ...(title !== undefined && { custom_title: form.title.trim() || null }),
    ...(presenterNotes !== undefined && { presenter_notes: form.presenterNotes }),
    ...(Object.keys(settings).length > 0 && {
      group_config: JSON.stringify(settingsWith(form, settings, slideshowConfig(row))),
    }),
  };
}

/** A field that nobody has touched keeps exactly what is stored. */
function settingsWith(form: SlideshowForm, changed: Columns, stored: SlideshowSettings): SlideshowSettings {
  const has = (field: keyof SlideshowForm) => field in changed;
  const isReworded = Object.keys(sanitiseTextOverlay(form)).some((field) => field in changed);
  const words = textOverlayOf(form);
  const { text, background, ...rotation } = stored;
  return {
    ...(isReworded ? words && { text: { ...text, ...words } } : text && { text }),
    ...rotation,
    ...(has('eachSeconds') && { each_seconds: typedNumber(form.eachSeconds, EACH_SEC) ?? stored.each_seconds }),
    ...(has('crossfade') && {
      crossfade_seconds: typedNumber(form.crossfade, SLIDE_CROSSFADE_SEC) ?? stored.crossfade_seconds,
    }),
    ...((has('endMode') || has('totalTime')) && {
      end_mode: form.endMode,
      // One that ran for no time would never be seen.
      total_seconds: form.endMode === 'timed' ? slideshowTotalSeconds(form.totalTime, stored.total_seconds) : null,
    }),
    background: {
      visual: has('backdrop') ? visualOf(form.backdrop) : background.visual,
      audio: has('bed') ? form.bed : background.audio,
    },
  };
}
