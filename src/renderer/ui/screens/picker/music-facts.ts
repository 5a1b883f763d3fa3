import { useEffect } from 'react';
import { useOptionalDownloadQueueApi } from '../../window/downloads/download-queue';
import { useShellApi } from '../../window/shell-api';
import { serviceMusicOf } from './state/service-music';

/** Keeps the playlists' screen told how slideshows stand with their music, while it is on show. */
export function useMusicFacts(): void {
  const api = useShellApi();
  const queue = useOptionalDownloadQueueApi();
  useEffect(() => (queue ? serviceMusicOf(api).follow(queue) : undefined), [api, queue]);
}
