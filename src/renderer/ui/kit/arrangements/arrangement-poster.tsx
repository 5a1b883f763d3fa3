import type { ShownBackground } from '../../../../shared/slides/look/song-background';
import { SongInlinePreview, type SongInlinePreviewProps } from '../preview/song-inline-preview';
import { useBackgroundLook } from '../stills/use-stills';

/** An arrangement's look with the song's credits over it, and half a minute of it in the same place. */
export function ArrangementPoster({
  background,
  ...preview
}: { readonly background: ShownBackground | null } & Omit<SongInlinePreviewProps, 'posterUrl' | 'fill'>) {
  return <SongInlinePreview {...preview} {...useBackgroundLook(background)} />;
}
