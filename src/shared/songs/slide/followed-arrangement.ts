import { isObject } from '../../values/json';
import type { SavedArrangement } from '../arrangement/saved-arrangement';
import { read, type SlotSource, type SongSlideContent, write } from './song-slot';

/** A slide's copy of a saved arrangement, which follows it. */
export function arrangementSlideContent({ id, revision, songId, fileId, content }: SavedArrangement): SongSlideContent {
  return { songId, fileId, ...content, sourceId: id, sourceRevision: revision, sourceName: null, basedOn: null };
}

/** The slide's song with the arrangement as it is saved now, which it follows from then on. */
export function following({ songId, fileId }: SongSlideContent, saved: SavedArrangement): SongSlideContent {
  return { ...arrangementSlideContent(saved), songId, fileId };
}

/**
 * The changed song as its playlist's own, which follows nothing and names the arrangement that it came from; null when
 * nothing has changed.
 */
export function playlistOnly(content: SongSlideContent, changed: SongSlideContent): SongSlideContent | null {
  if (JSON.stringify(write(content)) === JSON.stringify(write(changed))) return null;
  if (changed.sourceId === null) return changed;
  return { ...changed, basedOn: changed.sourceId, sourceId: null, sourceRevision: null, sourceName: null };
}

/**
 * Whether the saved arrangement a slide follows has been saved again since it was copied. Its present revision is
 * null when the arrangement isn't on this computer.
 */
export function isStale(
  { sourceId, sourceRevision }: Pick<SlotSource, 'sourceId' | 'sourceRevision'>,
  libraryRevision: number | null,
): boolean {
  return sourceId !== null && sourceRevision !== null && libraryRevision !== null && libraryRevision > sourceRevision;
}

/**
 * The stored slot as it goes to the cloud, with this computer's name of the arrangement it follows. Every other member
 * passes through, those of a later version too; a slot with nothing to change is answered itself.
 */
export function stampSourceName<Slot>(slot: Slot, nameOf: (arrangementId: string) => string | null): Slot {
  const content = read(slot);
  if (!isObject(slot) || !content?.sourceId) return slot;
  const sourceName = nameOf(content.sourceId) ?? content.sourceName;
  return sourceName === content.sourceName ? slot : { ...slot, sourceName };
}
