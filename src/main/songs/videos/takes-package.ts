import { isAway } from '../../../shared/files/file-status';
import { selectSongPacks, songPackKindOf } from '../../../shared/files/song-packs';
import { isTrimmed } from '../../../shared/songs/upgrade/carried-settings';
import { itemFileFacts } from '../../../shared/store/item-file';
import type { FileRow } from '../../db/schema';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { isHeldVideo, isOfStore } from '../library/song-files';
import { songCanReplace } from '../views/placement';
import type { PulledReference, StoreSong, VideoSongPorts } from './ports';

/** A row may not know the type of its file before the store has described it. */
const isVideo = (mediaType: unknown): boolean =>
  [undefined, null, '', 'unknown', 'video'].some((type) => type === mediaType);

/** A song's video: fetched or not, never its package. */
export const isSongVideo = ({ mediaType, filename }: FileRow): boolean =>
  isVideo(mediaType) && songPackKindOf(filename) === null;

/** The version of the store's that a press is about to fetch as a video; null for any other file. */
export function videoVariantOf(row: FileRow | null): { readonly productId: string; readonly variantId: string } | null {
  if (!row?.variantId || !isSongVideo(row) || !isAway(row) || !isOfStore(row)) return null;
  return { productId: row.productId, variantId: row.variantId };
}

/** Where a slide shows its own file. */
const OWN_SLOTS = ['primary_file_id', 'visual.file_id', 'audio.primary.file_id'];

/**
 * Whether the song's package comes in place of its video: where all that names the video are slides that can become the
 * song. `pulled` are the slides that are about to play it, null standing for another use. A video that nothing names is a
 * download of its own.
 */
export type TakesPackage = (fileId: string, song: StoreSong, pulled?: readonly (SlideRecord | null)[]) => boolean;

export function createTakesPackage<Song extends StoreSong, Reference extends PulledReference>({
  files,
  playlists,
  projectSlide,
}: Pick<VideoSongPorts<Song, Reference>, 'files' | 'playlists' | 'projectSlide'>): TakesPackage {
  /** A trim is lost only where there is no other way, or its operator has agreed to it. */
  function canBecomeSong(slide: SlideRecord, isListed: boolean): boolean {
    const row = projectSlide(slide);
    return songCanReplace(row) && (!isListed || !isTrimmed({ ...row }) || slide.songUpgradeRequestedAt !== null);
  }

  /** The slides that name the video, null for those that do so for anything but playing it. */
  function slidesNaming(fileId: string): (SlideRecord | null)[] {
    return playlists.getFileReferences(fileId).map(({ slideId, kind, slot }) => {
      const slide = kind === 'slide' && OWN_SLOTS.includes(slot) ? playlists.getSlide(slideId) : null;
      return slide?.primaryFileId === fileId ? slide : null;
    });
  }

  return (fileId, { item, files: listed }, pulled = []) => {
    const { standard, others } = selectSongPacks(listed);
    const entry = listed.find(({ id }) => id === fileId);
    if (!standard || (entry && !(others.includes(entry) && isVideo(itemFileFacts(entry).mediaType)))) return false;
    if (files.getByVariant(item.productId, item.variantId).some(isHeldVideo)) return false;
    const slides = [...slidesNaming(fileId), ...pulled];
    return slides.length > 0 && slides.every((slide) => slide !== null && canBecomeSong(slide, entry !== undefined));
  };
}
