import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { presetName } from '../../../../../shared/slides/look/colour-presets';
import { capitalised } from '../../../../../shared/values/texts/capitalised';
import { liveSlideState, type SessionFacts, STATE_CLAUSES } from './live-state';
import type { LogicalPosition } from './running-order';
import { bedOf, groupVisualOf, isMusicEntry, isStill } from './slide-facts';
import { formatEachSeconds, formatTime, knownLength } from './time/times';

/** What is said of the slide on air beside its picture. The words come respelled; titles stand as the operator wrote them. */

type Spelling = (text: string) => string;

export interface InfoContext {
  readonly facts: SessionFacts;
  readonly position: LogicalPosition | null;
  readonly spell: Spelling;
}

/** How long it lasts; for a slideshow, where it has got to. Empty where there is nothing to say. */
export function slideInfoDurationText(
  slide: PreparedSlide | null,
  context: InfoContext & { readonly isSingle: boolean },
): string {
  const { facts, spell, isSingle } = context;
  if (!slide) return '';
  if (slide.isGroupChild) return slideshowCaption(slide, context);
  if (isSingle) {
    if (isStill(slide)) return '';
    // A streamed item has no length until its media tells one.
    const lengths = [facts.slideDurationSec, slide.fileDurationSeconds, facts.mediaDurationSec];
    return timeOf(lengths.map(knownLength).find((length) => length !== null));
  }
  if (slide.loop) {
    const setLength = knownLength(slide.frameDuration);
    return setLength === null ? spell('Looping') : `${spell('Looping')} (${formatTime(setLength)})`;
  }
  return timeOf(knownLength(facts.slideDurationSec));
}

const timeOf = (sec: number | null | undefined): string => (sec ? formatTime(sec) : '');

/** The slide of a slideshow that is up; null where the slideshow has only one. */
export function slideshowSubState(position: LogicalPosition | null, spell: Spelling): string | null {
  if (!position?.groupId || position.childCount <= 1) return null;
  return `${spell('Slide')} ${position.childNumber} ${spell('of')} ${position.childCount}`;
}

function slideshowCaption(slide: PreparedSlide, { facts, position, spell }: InfoContext): string {
  const state = liveSlideState(slide, facts);
  const clause = state && spell(STATE_CLAUSES[state]);
  const bedTitle = bedOf(slide)?.title || null;
  // Its title is its music's already.
  if (slide.groupIsEntry) return capitalised(clause ?? '');
  if (isMusicEntry(slide, position, facts.slideDurationSec)) {
    return bedTitle ? [bedTitle, clause].filter(Boolean).join(' · ') : capitalised(clause ?? '');
  }
  const counter = slideshowSubState(position, spell);
  const eachSec = counter && knownLength(slide.groupEachSeconds);
  const parts = [
    counter,
    eachSec && spell(`${formatEachSeconds(eachSec)}s each`),
    clause,
    bedTitle && `${spell('Audio')}: ${bedTitle}`,
  ];
  return capitalised(parts.filter(Boolean).join(' · '));
}

export interface MediaBadge {
  readonly icon: string;
  readonly label: string;
}

const BADGES = {
  video: { icon: 'video', label: 'Video' },
  audio: { icon: 'music', label: 'Audio' },
  image: { icon: 'image', label: 'Image' },
  background: { icon: 'square', label: 'Background' },
  slideshow: { icon: 'images', label: 'Slideshow' },
} as const satisfies Record<string, MediaBadge>;

/** What kind of slide it is. */
export function mediaBadgeOf(slide: PreparedSlide | null): MediaBadge | null {
  if (!slide) return null;
  if (slide.groupIsEntry) {
    if (bedOf(slide)) return BADGES.audio;
    const visual = groupVisualOf(slide)?.type;
    return visual === 'video' || visual === 'image' ? BADGES[visual] : BADGES.background;
  }
  if (slide.isGroupChild) return BADGES.slideshow;
  const { mediaType } = slide;
  if (mediaType === 'video' || mediaType === 'audio' || mediaType === 'image') return BADGES[mediaType];
  return slide.slideType === 'background' ? BADGES.background : null;
}

export interface BackgroundRow {
  /** Null for a colour without a name. */
  readonly label: string | null;
  readonly fill: string | null;
  readonly thumbnailUrl: string | null;
}

/** What lies behind music: nothing else of the slide names its picture. */
export function backgroundRowOf(slide: PreparedSlide | null): BackgroundRow | null {
  if (!slide) return null;
  if (slide.groupIsEntry) return entryBackgroundOf(slide);
  if (slide.isGroupChild || slide.mediaType !== 'audio' || !slide.audioBackdrop) return null;
  const { audioBackdrop: backdrop } = slide;
  if (backdrop.kind === 'color') {
    return { label: presetName(backdrop.colour), fill: backdrop.colour, thumbnailUrl: null };
  }
  const kind = backdrop.kind === 'image' ? 'Image' : 'Video';
  return { label: backdrop.title || kind, fill: null, thumbnailUrl: backdrop.thumbnailUrl ?? null };
}

function entryBackgroundOf(slide: PreparedSlide): BackgroundRow | null {
  const visual = bedOf(slide) && groupVisualOf(slide);
  if (!visual || visual.type === 'none') return null;
  const isColour = visual.type === 'color';
  const label = visual.title || (isColour ? null : 'Background');
  return isColour && visual.color
    ? { label, fill: visual.color, thumbnailUrl: null }
    : { label, fill: null, thumbnailUrl: visual.thumbnailUrl };
}
