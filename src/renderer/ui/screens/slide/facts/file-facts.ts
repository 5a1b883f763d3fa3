import { hasFileFacts } from '../../../../../shared/files/file-status';
import { slideFileName, slideInCardPreviewSource } from '../../../../../shared/playlists/editor/slide-media';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { durationWords } from '../../../../../shared/words/duration-words';
import { keyLabel } from '../../../../../shared/words/key-words';
import { type Badge, fileBadges, fileFactsFromRow } from '../../../kit/file-card/file-badges';
import type { PreviewSource } from '../../../window/previews/card-preview';

/** What a slide's own file is called on its card, and what is said of it. */
export interface SlideFileFacts {
  readonly title: string;
  readonly extension: string | null;
  readonly badges: readonly Badge[];
}

export function slideFileFacts(row: SlideRow, keyOffset: number): SlideFileFacts {
  // A store's film is known by its version, not by its file.
  if (row.media_type === 'video' && row.variant_title && !row.stock && !row.user_media) {
    const key = keyLabel(row.music_key, keyOffset);
    const length = row.duration_seconds ? [{ icon: 'clock', value: durationWords(row.duration_seconds) }] : [];
    return {
      title: row.variant_title,
      extension: null,
      badges: [...(key ? [{ icon: 'music', value: key }] : []), ...length],
    };
  }
  const isKnown = hasFileFacts(row.file_status, row.user_media);
  return {
    title: slideFileName(row),
    extension: isKnown ? row.extension : null,
    badges: isKnown ? fileBadges(fileFactsFromRow(row)) : [],
  };
}

/** Where the slide's card plays it from; null for what only its own engine can play. */
export function slidePreviewSource(row: SlideRow): PreviewSource | null {
  const source = slideInCardPreviewSource(row);
  if (source.kind === 'none') return null;
  const [local, endpoint] = source.kind === 'source' ? [source.url, null] : [null, source.endpoint];
  return { fileId: row.file_id, local, endpoint };
}
