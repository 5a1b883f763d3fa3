import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { PREVIEW_UNAVAILABLE } from '../../../../shared/customer-copy/playback';
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { editionUrl } from '../../../../shared/files/file-url';
import {
  type CardPreview,
  type CardPreviewPorts,
  createCardPreview,
  type PreviewSource,
  previewKey,
} from '../../window/previews/card-preview';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { showToast } from '../../window/toasts/toasts';
import type { PreviewPosterProps } from './preview-poster';

/** The previews of a panel's cards, of which one plays at a time. */
export function useCardPreviews(area: CardPreviewPorts['area']): CardPreview {
  const api = useShellApi();
  const log = useRendererLog();
  const [previews] = useState(() =>
    createCardPreview({ api, area, log, onUnplayable: () => showToast('warning', PREVIEW_UNAVAILABLE) }),
  );
  useEffect(() => previews.follow(), [previews]);
  return previews;
}

/** What a poster plays its card's own preview with. */
export type PosterPreview = Pick<
  PreviewPosterProps,
  'expandedSrc' | 'loading' | 'onPlay' | 'onExpandedEnded' | 'onExpandedError'
>;

/** Nothing where there is nothing to play. */
export function usePosterPreview(previews: CardPreview, source: PreviewSource | null): PosterPreview {
  const key = source && previewKey(source);
  const open = useStore(previews.state, (preview) => (preview?.key === key ? preview : null));
  if (!source || key === null) return {};
  return {
    expandedSrc: open?.url,
    loading: open !== null && open.url === null,
    onPlay: () => void previews.play(source),
    onExpandedEnded: previews.stop,
    onExpandedError: () => void previews.fail(),
  };
}

/** A film behind a slide, once its file is on this computer. */
export const backgroundPreviewSource = (file: DownloadedFile | null): PreviewSource | null =>
  file?.media_type === 'video' && file.status === 'completed' && file.local_path
    ? { fileId: file.file_id, local: editionUrl(file.local_path, file.content_hash), endpoint: null }
    : null;
