import type { SlideshowEntry, StoredGroupBackground } from '../../../../shared/playback/prepared-slide';
import { audioOf, type SlideDocument } from '../../../../shared/slides/document';
import { projectBedConfig } from '../../../../shared/slides/slideshow/settings';
import { isObject, type JsonRecord, numberOrNull, textOrNull } from '../../../../shared/values/json';
import type { PrepareSlideInput } from './slide-input';

/** What a slideshow's own row says of it, for the expansion that puts its slides in its place. */
export function slideshowFacts({ slide, childCount }: PrepareSlideInput, rotation: JsonRecord) {
  const { end_mode: endMode } = rotation;
  return {
    groupId: slide.id,
    groupKind: 'slideshow',
    groupIsEntry: true,
    groupTitle: slide.customTitle,
    groupNotes: slide.presenterNotes,
    groupEachSeconds: numberOrNull(rotation.each_seconds),
    groupEndMode: endMode === 'once' || endMode === 'timed' ? endMode : 'loop',
    groupTotalSeconds: numberOrNull(rotation.total_seconds),
    groupChildCount: childCount,
  } as const satisfies Partial<SlideshowEntry>;
}

/** Read from the document, since the older columns have no place for a backdrop's seam. */
export function storedBackground(doc: SlideDocument): StoredGroupBackground | null {
  const backdrop = isObject(doc.visual) && isObject(doc.visual.backdrop) ? doc.visual.backdrop : null;
  const bed = audioOf(doc).background;
  if (!backdrop && !bed) return null;
  return {
    visual: backdrop && {
      type: textOrNull(backdrop.kind) ?? 'none',
      color: textOrNull(backdrop.color),
      file_id: textOrNull(backdrop.file_id),
      fit: textOrNull(backdrop.fit),
      loop_crossfade_seconds: numberOrNull(backdrop.seam_crossfade_seconds),
    },
    audio: projectBedConfig(bed),
  };
}
