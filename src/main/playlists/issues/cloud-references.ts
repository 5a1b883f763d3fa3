import type { Columns } from '../../../shared/ipc/playlists';
import type { FilePlace } from '../../../shared/playlists/file-places';
import { wireText } from '../../../shared/playlists/wire-text';
import type { AwaitedSlot } from '../../../shared/slides/awaited-files';
import { project } from '../../../shared/slides/legacy/project';
import { isObject, type JsonRecord, recordOf, textOrNull } from '../../../shared/values/json';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { SlideFileReference } from '../channels/ports';
import { referenceAt } from './lacking-files';

/**
 * Finds in the account's copy of a playlist what its places lack, which earlier versions left without a word. Slides may
 * have been moved and changed since that was stored: an entry at a slide's place counts only when it describes the same
 * slide, or another slide's file would be linked into it.
 */
export function referencesInCloud(
  untold: readonly FilePlace[],
  slides: readonly SlideRecord[],
  cloudPlaylist: unknown,
): SlideFileReference[] {
  const data = recordOf(cloudPlaylist);
  const entries = byPlace(data.slides, 'position');
  const connectors = byPlace(data.transitions, 'from_position');
  const stored = new Map(slides.map((slide) => [slide.id, slide]));
  return untold.flatMap((place) => {
    const slide = stored.get(place.slideId);
    const entry = slide && entries.get(slide.position);
    if (!entry || !describes(entry, slide)) return [];
    const connector = connectors.get(slide.position) ?? {};
    // A slide that lacks its main file doesn't tell what lay behind it.
    const slots: AwaitedSlot[] = place.slot === 'primary' ? ['primary', 'audio_background'] : [place.slot];
    return slots.flatMap((slot) => {
      const fileRef = namedIn(entry, connector, slot);
      return isObject(fileRef) ? [referenceAt(place, slot, fileRef)] : [];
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

function namedIn(entry: Columns, connector: Columns, slot: AwaitedSlot): unknown {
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
    default:
      return recordOf(entry.layer_refs)[slot.slice('document:'.length)];
  }
}
