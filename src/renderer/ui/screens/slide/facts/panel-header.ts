import { toFileUrl } from '../../../../../shared/files/file-url';
import type { BackdropDisplay } from '../../../../../shared/playlists/editor/backdrop-display';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { slideDisplayTitle } from '../../../../../shared/playlists/editor/slide-title';
import type { Wording } from '../../../../../shared/words/wording';

/** The top of a slide's panel. */
export interface SlidePanelHeader {
  readonly title: Wording;
  readonly subtitle: string | null;
  readonly thumbnail: string | null;
  /** A song that is here as its video. */
  readonly videoFormat: boolean;
  readonly compact: boolean;
}

/** `backdrop` leads where a sound is seen first; "pending" while its file is being read. */
export function slidePanelHeader(row: SlideRow, backdrop: BackdropDisplay | null | 'pending'): SlidePanelHeader {
  if (backdrop === 'pending') return { ...PLAIN, title: { copy: 'Untitled' } };
  if (backdrop) return { ...PLAIN, title: backdrop.title, subtitle: backdrop.subtitle || null };

  const { song, media_type, awaits_song } = row;
  const videoFormat = !song && !awaits_song && media_type === 'video' && row.catalogue_song;
  const isOurs = row.slide_type === 'background' && !row.custom_title?.trim();
  const title = slideDisplayTitle(row);
  // The church's own media and stock are known by their picture alone, and a film's card names its version.
  const isPlain = row.slide_type === 'background' || row.user_media || row.stock;
  const names = !isPlain && !awaits_song && media_type !== 'video';
  return {
    title: isOurs ? { copy: title } : { name: title },
    subtitle: names ? row.variant_title : null,
    thumbnail: isPlain ? null : toFileUrl(row.thumbnail_path ?? row.thumbnail_url) || null,
    videoFormat,
    compact: videoFormat || awaits_song || song !== null,
  };
}

const PLAIN = { subtitle: null, thumbnail: null, videoFormat: false, compact: false } as const;
