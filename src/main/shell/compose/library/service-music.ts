import { join } from 'node:path';
import { siteSpaces } from '../../../../shared/tenant/config';
import { createKeptText } from '../../../host/disk/one-file/kept-text';
import { createServiceMusicFeed, type ServiceMusicFeed } from '../../../store/feeds/service-music-feed';
import type { Launch } from '../application/launch';
import type { Online } from '../application/online';

/** The list of the music before and after a service, for all who play or fetch it. */
export const composeServiceMusic = ({ shell, tenant, log }: Launch, { readSiteFile }: Online): ServiceMusicFeed =>
  createServiceMusicFeed({
    readSiteFile,
    contentSpace: siteSpaces(tenant).content,
    copy: createKeptText(join(shell.app.getPath('userData'), 'service-music-feed.json')),
    nowMs: Date.now,
    log,
  });
