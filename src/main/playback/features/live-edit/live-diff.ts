import type { PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import type { LiveDiff, LiveDiffBucket, LiveDiffEntry } from '../../../../shared/playback/session-records';
import { canonicalJson } from '../../../../shared/values/json';
import { keepPlace } from './keep-place';

/** Two readings of one playlist, each in its order and before any expansion. */
export interface ComparedPlaylists {
  /** What the service has taken. */
  readonly baseline: readonly PreparedSlide[];
  /** What is stored now. */
  readonly persisted: readonly PreparedSlide[];
  /** The stored slide that the service stands on: for a slide of a slideshow, the slideshow. */
  readonly anchorSlideId: string | null;
  /** Null while no stored slide is on air itself. */
  readonly currentSlideId: string | null;
}

/** The edits that the service hasn't taken: those ahead of it, at the slide on air, and behind it. */
export function diffAgainstSnapshot(given: ComparedPlaylists): LiveDiff {
  const { baseline, persisted, anchorSlideId, currentSlideId } = given;
  const was = new Map(baseline.map((slide) => [slide.id, slide]));
  const stored = new Map(persisted.map((slide) => [slide.id, slide]));
  const placeWas = placesOf(baseline, anchorSlideId);
  const placeIs = placesOf(keepPlace(persisted, baseline, anchorSlideId), anchorSlideId);
  const orderWas = indexes(baseline.filter(({ id }) => stored.has(id)));
  const orderIs = indexes(persisted.filter(({ id }) => was.has(id)));

  const changeOf = (slide: PreparedSlide): LiveDiffEntry[] => {
    const { id: slideId } = slide;
    const before = was.get(slideId);
    if (!before) return [];
    const sameBody = contentOf(before) === contentOf(slide);
    const sameExit = exitOf(before) === exitOf(slide);
    const isEdited = !sameBody || !sameExit;
    if (!isEdited && orderWas.get(slideId) === orderIs.get(slideId)) return [];

    // In a slideshow or out of it, as the slide is stored now.
    const entry = { slideId, bucket: placeWas(slide), persistedBucket: placeIs(slide) };
    if (!isEdited) return [{ type: 'move', ...entry }];
    // The slide on air is still to be left: another connector does that without loading the slide again.
    const transitionOnly = sameBody && slideId === currentSlideId && entry.bucket === 'current';
    return [{ type: 'edit', ...entry, ...(transitionOnly && { transitionOnly, bucket: 'upcoming' }) }];
  };

  const entries: LiveDiffEntry[] = [
    ...persisted
      .filter(({ id }) => !was.has(id))
      .map((slide) => ({ type: 'insert', slideId: slide.id, bucket: placeIs(slide) }) as const),
    ...baseline
      .filter(({ id }) => !stored.has(id))
      .map((slide) => ({ type: 'delete', slideId: slide.id, bucket: placeWas(slide) }) as const),
    ...persisted.flatMap(changeOf),
  ];
  const count = (wanted: LiveDiffBucket) => entries.filter(({ bucket }) => bucket === wanted).length;
  const [upcoming, current, past] = [count('upcoming'), count('current'), count('past')];
  return {
    entries,
    counts: { total: entries.length, upcoming, current, past, notApplicable: current + past },
    anchorSlideId,
    currentSlideId,
    currentDeleted: currentSlideId !== null && !stored.has(currentSlideId),
  };
}

function indexes(slides: readonly PreparedSlide[]): ReadonlyMap<string, number> {
  return new Map(slides.map(({ id }, index) => [id, index]));
}

/** Where a playlist's slides stand as seen from the service; without a place in it, that is at its first slide. */
function placesOf(slides: readonly PreparedSlide[], anchorId: string | null) {
  const order = indexes(slides);
  const anchorAt = order.get(anchorId ?? '') ?? 0;
  return ({ id, groupId }: PreparedSlide): LiveDiffBucket => {
    const index = order.get(id) ?? 0;
    // The slideshow on air plays to its end as it stands.
    if (index === anchorAt || (anchorId !== null && groupId === anchorId)) return 'current';
    return index < anchorAt ? 'past' : 'upcoming';
  };
}

/** What an operator can edit of a slide. The rest changes by itself: addresses, titles of files, numbers in the queue. */
const EDITABLE = [
  'slideType',
  'fileId',
  'startTime',
  'endTime',
  'frameDuration',
  'holdUntilAdvanced',
  'imageFit',
  'keyOffset',
  'loop',
  'loopCrossfade',
  'volume',
  'playbackRate',
  'splitTrack',
  'leftVolume',
  'rightVolume',
  'backgroundColor',
  'title',
  'presenterNotes',
  'textContent',
  'textFontSize',
  'textFontColor',
  'textFontFamily',
  'textAlignment',
  'textVerticalAlignment',
  'musicKey',
  'groupId',
  'servicePhase',
  'groupBackground',
  'groupEachSeconds',
  'groupEndMode',
  'groupTotalSeconds',
] as const satisfies readonly (keyof PreparedSlide)[];

const EDITABLE_EXIT = [
  'type',
  'overlapDuration',
  'fadeOutDuration',
  'fadeInDuration',
  'autoPadConfig',
  'presenterNotes',
] as const satisfies readonly (keyof PreparedTransition)[];

function contentOf(slide: PreparedSlide): string {
  const chosen = [chosenOf(slide.audioBackdrop), chosenOf(slide.audioBackground), slide.song?.content];
  return canonicalJson([...EDITABLE.map((field) => slide[field]), ...chosen]);
}

/** Of a backdrop or a bed, its file's name, picture and address change by themselves, as when it is downloaded. */
function chosenOf(media: PreparedSlide['audioBackdrop'] | PreparedSlide['audioBackground']) {
  return media && { ...media, title: null, thumbnailUrl: null, mediaUrl: null };
}

function exitOf({ transition }: PreparedSlide): string {
  return JSON.stringify(transition && EDITABLE_EXIT.map((field) => transition[field] ?? null));
}
