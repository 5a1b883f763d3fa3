import type { Columns } from '../../../shared/ipc/playlists';
import { padBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { wireText } from '../../../shared/playlists/wire-text';
import { AWAITED, isSlideshow } from '../../../shared/slides/document';
import { fileRefs } from '../../../shared/slides/file-refs';
import { project } from '../../../shared/slides/legacy/project';
import { isObject, type JsonRecord, recordOf, textOrNull } from '../../../shared/values/json';
import type { TransitionRow } from '../../db/schema';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { AwaitedSlot, SlideFileReference } from '../channels/ports';

/**
 * What a playlist lacks that has no row on this computer, so that only the account's copy can name it. Slides that keep
 * their references need nobody to.
 */
export interface UnknownMedia {
  readonly slideId: string;
  readonly slots: readonly AwaitedSlot[];
}

export function unknownMedia(
  slides: readonly SlideRecord[],
  transitions: readonly TransitionRow[],
  isKnown: (fileId: string) => boolean,
): UnknownMedia[] {
  const pads = new Map(transitions.map((transition) => [transition.fromSlideId, transition]));
  return slides
    .filter(({ layers }) => !(AWAITED in layers))
    .map((slide) => {
      const pad = pads.get(slide.id);
      const backdrop = pad?.type === 'auto_pad' ? padBackdropFileId(pad.autoPadConfig) : null;
      const slots: AwaitedSlot[] = isSlideshow(slide.layers) ? slideshowSlots(slide, isKnown) : ownSlots(slide);
      if (backdrop !== null && !isKnown(backdrop)) slots.push('auto_pad_background');
      return { slideId: slide.id, slots };
    })
    .filter(({ slots }) => slots.length > 0);
}

function slideshowSlots({ layers }: SlideRecord, isKnown: (fileId: string) => boolean): AwaitedSlot[] {
  const slots: Readonly<Record<string, AwaitedSlot>> = {
    'visual.backdrop.file_id': 'group_background:visual',
    'audio.background.file_id': 'group_background:audio',
  };
  return fileRefs(layers).flatMap(({ slot, file_id: fileId }) => (isKnown(fileId) ? [] : (slots[slot] ?? [])));
}

function ownSlots({ availabilityStatus, primaryFileId }: SlideRecord): AwaitedSlot[] {
  const isMissing = availabilityStatus === 'missing' || availabilityStatus === 'missing_local';
  return isMissing && primaryFileId === null ? ['primary', 'audio_background', 'song_package'] : [];
}

/**
 * Finds the references in the account's copy of the playlist. Slides may have been moved and changed since that was
 * stored: an entry at a slide's place counts only when it describes the same slide, or another slide's file would be
 * linked into it.
 */
export function referencesInCloud(
  unknown: readonly UnknownMedia[],
  slides: readonly SlideRecord[],
  cloudPlaylist: unknown,
): SlideFileReference[] {
  const data = recordOf(cloudPlaylist);
  const entries = byPlace(data.slides, 'position');
  const connectors = byPlace(data.transitions, 'from_position');
  const stored = new Map(slides.map((slide) => [slide.id, slide]));
  return unknown.flatMap(({ slideId, slots }) => {
    const slide = stored.get(slideId);
    const entry = slide && entries.get(slide.position);
    if (!entry || !describes(entry, slide)) return [];
    const connector = connectors.get(slide.position) ?? {};
    return slots.flatMap((slot) => {
      const fileRef = referenceAt(slot, entry, connector);
      return isObject(fileRef) ? [{ slideId, slot, fileRef }] : [];
    });
  });
}

function byPlace(list: unknown, place: string): ReadonlyMap<unknown, JsonRecord> {
  const entries = Array.isArray(list) ? list.filter(isObject) : [];
  // The first at a place counts.
  return new Map(entries.toReversed().map((entry) => [entry[place], entry]));
}

function describes(entry: Columns, { layers, customTitle }: SlideRecord): boolean {
  const columns = project(layers);
  const isSame = (['slide_type', 'text_content', 'background_color'] as const).every(
    (column) => textOn(entry, column) === textOn(columns, column),
  );
  return isSame && textOn(entry, 'custom_title') === textOrNull(customTitle);
}

const textOn = (columns: Columns, name: string) => textOrNull(wireText(columns[name]));

function referenceAt(slot: AwaitedSlot, entry: Columns, connector: Columns): unknown {
  switch (slot) {
    case 'primary':
      return entry.file_reference;
    case 'audio_background':
      return entry.audio_background_ref;
    case 'group_background:visual':
      return recordOf(entry.group_background_refs).visual;
    case 'group_background:audio':
      return recordOf(entry.group_background_refs).audio;
    case 'song_package':
      return recordOf(entry.layer_refs)['song.fileId'];
    case 'auto_pad_background':
      return connector.auto_pad_background_ref;
  }
}
