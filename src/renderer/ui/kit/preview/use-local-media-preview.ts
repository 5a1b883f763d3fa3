import { type ReactNode, useEffect, useState } from 'react';
import { editionUrl, toFileUrl } from '../../../../shared/files/file-url';
import { previewGate } from '../../window/previews/preview-gate';
import { useCapturedPoster } from '../stills/use-stills';
import type { PreviewPosterProps } from './preview-poster';

/** A file of the operator's own. */
export interface LocalMedia {
  readonly fileId: string;
  readonly title: string;
  readonly mediaType: string;
  readonly localPath: string | null;
  readonly contentHash: string | null;
  readonly posterPath: string | null;
  readonly durationSeconds: number | null;
  readonly durationFormatted: string | null;
  /** False for one that is missing from the disk. */
  readonly playable?: boolean;
  /** Over its picture. */
  readonly overlay?: ReactNode;
}

/** What a card's poster draws of such a file, and plays in its place from the disk. */
export function useLocalMediaPreview(media: LocalMedia): PreviewPosterProps {
  const { fileId, title, mediaType, durationSeconds, durationFormatted, overlay, playable = true } = media;
  const [playing, setPlaying] = useState<string | null>(null);
  const captured = useCapturedPoster(fileId);
  const stop = () => setPlaying(null);
  useEffect(() => previewGate.onStopAll(() => setPlaying(null)), []);

  const url = editionUrl(media.localPath, media.contentHash);
  const poster = {
    posterUrl: toFileUrl(media.posterPath) || captured,
    title,
    overlay,
    posterFallback: mediaType === 'image' ? 'image' : 'video',
  } as const;
  if (!playable || !url || (mediaType !== 'video' && mediaType !== 'audio')) return poster;
  return {
    ...poster,
    mediaType,
    durationSeconds,
    durationFormatted,
    expandedSrc: playing === url ? url : null,
    onExpandedEnded: stop,
    onExpandedError: stop,
    onPlay: () => void previewGate.request().then((isAllowed) => isAllowed && setPlaying(url)),
  };
}
