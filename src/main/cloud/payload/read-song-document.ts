import { type IncomingReference, withAwaited } from '../../../shared/slides/awaited-files';
import type { SlideDocument } from '../../../shared/slides/document';
import { fileRefs, repointing } from '../../../shared/slides/file-refs';
import { project } from '../../../shared/slides/legacy/project';
import { read } from '../../../shared/songs/slide/song-slot';
import { isObject, nonEmptyString, ownMember, recordOf } from '../../../shared/values/json';
import type { PendingReference } from '../references/download-reference';
import { type FileLookup, resolveFileReference } from '../references/file-references';
import { SONG_PACKAGE_SLOT } from './write-slide';

export interface SongDocument {
  /** As it came, but for the files that this computer holds under ids of its own. */
  readonly layers: SlideDocument;
  /** What the slide's columns don't tell of already. */
  readonly pending: readonly PendingReference[];
  readonly resolvedStoreRefs: readonly IncomingReference[];
}

export type HoldsSong = (songId: string) => boolean;

/** Reads a trusted document of a song slide, which holds more than the columns can. */
export function readIncomingDocument(
  doc: SlideDocument,
  layerRefs: unknown,
  lookup: FileLookup,
  holdsSong: HoldsSong,
): SongDocument {
  const columns = project(doc);
  const toldByColumns = [columns.file_id, columns.audio_background_id].filter(nonEmptyString);
  const pending: PendingReference[] = [];
  const resolvedStoreRefs: IncomingReference[] = [];
  const awaited: Record<string, IncomingReference> = {};
  let layers = doc;

  for (const { slot, file_id: documentFileId } of fileRefs(doc)) {
    const ref = ownMember(recordOf(layerRefs), slot);
    if (!isObject(ref)) continue;
    const isTold = toldByColumns.includes(documentFileId);
    const file = resolveFileReference(ref, lookup);
    if (!file) {
      awaited[`document:${slot}`] = ref;
      if (!isTold) pending.push({ ref, slot: `document:${slot}`, documentFileId });
      continue;
    }
    if (ref.type === 'store' && !isTold) resolvedStoreRefs.push(ref);
    if (file.fileId !== documentFileId) layers = repointing(layers, slot, file.fileId);
  }

  const download = ownMember(recordOf(layerRefs), SONG_PACKAGE_SLOT);
  const song = read(doc.song);
  if (song && isObject(download) && download.type === 'store') {
    const isKnown = resolveFileReference(download, lookup) !== null;
    if (!isKnown) awaited.song_package = download;
    // A download may be known by name alone, as those of the included playlists are.
    if (!holdsSong(song.songId)) {
      if (isKnown) resolvedStoreRefs.push(download);
      else pending.push({ ref: download, slot: 'song_package' });
    }
  }
  return { layers: withAwaited(layers, awaited), pending, resolvedStoreRefs };
}
