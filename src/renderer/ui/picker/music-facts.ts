import { useEffect } from 'react';
import { useOptionalDownloadQueueApi } from '../shell/downloads/download-queue';
import { useShellApi } from '../shell/shell-api';
import { serviceMusicOf } from './store/service-music';

/** Keeps the playlists' screen told how slideshows stand with their music, while it is on show. */
export function useMusicFacts(): void {
  const api = useShellApi();
  const queue = useOptionalDownloadQueueApi();
  useEffect(() => (queue ? serviceMusicOf(api).follow(queue) : undefined), [api, queue]);
}
