import { applyPatch } from '../../../shared/slides/apply-patch';
import { isSlideshow, type SlideDocument } from '../../../shared/slides/document';
import { attempt } from '../../../shared/values/attempt';
import type { CapturedPlaylist } from '../../db/playlists/captured-playlist';
import type { CapturedSlide } from '../../db/slides/remove-slides';
import { bedVolumeSlots, vocalLevelColumns } from '../save/levels';
import { buildSlidePatch } from '../save/save-plan';

// The copy of a running playlist that the operator's Revert puts back. It starts as the playlist was when it went on
// air, and moves on with all that has been heard since: a Revert undoes only what still waits to be applied.

/** What an Apply has put into effect. */
export interface AppliedSlides {
  /** The slide that the service stood on. */
  readonly anchorId: string;
  /** The slides stored after it, but for those of its own slideshow. */
  readonly slideIds: ReadonlySet<string>;
}

/**
 * The copy after an Apply, of which `fresh` is the playlist as it was stored then: what was applied is as stored, what
 * was held back as before. `applied` is null when the service had no place in the stored playlist, so that nothing was.
 */
export function revertCopy(
  previous: CapturedPlaylist,
  fresh: CapturedPlaylist,
  applied: AppliedSlides | null,
): CapturedPlaylist {
  if (!applied) return { ...fresh, rows: previous.rows };
  const { anchorId, slideIds } = applied;
  const anchorAt = previous.rows.findIndex(({ slide }) => slide.id === anchorId);
  if (anchorAt < 0) return fresh;

  const isApplied = ({ slide }: CapturedSlide) => slideIds.has(slide.id);
  const isPastAnchor = ({ slide }: CapturedSlide, index: number) => index > anchorAt && slide.groupId !== anchorId;
  const end = previous.rows.findIndex(isPastAnchor);
  const held = previous.rows.slice(0, end < 0 ? undefined : end).filter((row) => !isApplied(row));
  const behind = end < 0 ? [] : previous.rows.slice(end);
  const rows = [...held, ...upcoming(behind, fresh.rows, isApplied)];

  const anchor = fresh.rows.find(({ slide }) => slide.id === anchorId);
  return {
    ...fresh,
    rows: inWholeSlideshows(rows).map(({ slide, transition }, position) => ({
      slide: { ...slide, position },
      transition: anchor && slide.id === anchorId ? anchor.transition : transition,
    })),
  };
}

/** With a bed's level as it is heard. */
export function withBedVolume(copy: CapturedPlaylist, slideshowId: string, level: number): CapturedPlaylist {
  return withDocument(copy, slideshowId, (layers) => {
    const slots = bedVolumeSlots(layers, level);
    return slots && applyPatch(layers, slots);
  });
}

/** With a slide's vocals as they are heard. */
export function withVocalLevel(copy: CapturedPlaylist, slideId: string, level: number): CapturedPlaylist {
  return withDocument(copy, slideId, (layers) =>
    attempt(() => buildSlidePatch(layers, vocalLevelColumns(level)).layers, null),
  );
}

/** With a slide's song as it was saved during the service. */
export function withSongSlot(copy: CapturedPlaylist, slideId: string, slot: unknown): CapturedPlaylist {
  return withDocument(copy, slideId, (layers) => applyPatch(layers, { song: slot }));
}

/** The copy itself where there is nothing to change. */
function withDocument(
  copy: CapturedPlaylist,
  slideId: string,
  changed: (layers: SlideDocument) => SlideDocument | null,
): CapturedPlaylist {
  const index = copy.rows.findIndex(({ slide }) => slide.id === slideId);
  const row = copy.rows[index];
  const layers = row && changed(row.slide.layers);
  return layers ? { ...copy, rows: copy.rows.with(index, { ...row, slide: { ...row.slide, layers } }) } : copy;
}

/** The applied slides as stored, with those that were moved up from among them back after the slide they followed. */
function upcoming(
  behind: readonly CapturedSlide[],
  stored: readonly CapturedSlide[],
  isApplied: (row: CapturedSlide) => boolean,
): CapturedSlide[] {
  const storedIds = new Set(stored.map(({ slide }) => slide.id));
  const movedUp = new Map<string | null, CapturedSlide[]>();
  let followed: string | null = null;
  for (const row of behind) {
    const { id } = row.slide;
    if (!storedIds.has(id)) continue;
    if (isApplied(row)) followed = id;
    else movedUp.set(followed, [...(movedUp.get(followed) ?? []), row]);
  }
  const after = (slideId: string | null) => movedUp.get(slideId) ?? [];
  return [...after(null), ...stored.filter(isApplied).flatMap((row) => [row, ...after(row.slide.id)])];
}

/** Each slideshow's slides behind it, whatever has come between them; one whose slideshow has gone stands by itself. */
function inWholeSlideshows(rows: readonly CapturedSlide[]): CapturedSlide[] {
  const slidesOf = new Map<string, CapturedSlide[]>(
    rows.filter(({ slide }) => isSlideshow(slide.layers)).map(({ slide }) => [slide.id, []]),
  );
  const topLevel = rows.filter((row) => {
    const siblings = slidesOf.get(row.slide.groupId ?? '');
    siblings?.push(row);
    return !siblings;
  });
  return topLevel.flatMap(({ slide, transition }) => [
    { slide: { ...slide, groupId: null }, transition },
    ...(slidesOf.get(slide.id) ?? []),
  ]);
}
