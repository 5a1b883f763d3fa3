import { formatBytes } from '../../../../../shared/service-music/package-size';
import { isServiceMusicFileId, VARIANT_ID } from '../../../../../shared/service-music/package-tracks';
import { FEATURE_NAME } from '../../../../../shared/service-music/selection';
import { type DownloadQueueGroup, isOwedStatus } from '../queue/queue-state';
import { serviceMusicProgress } from './progress';

/** Some sixty tracks that the operator knows as one download. */
const SERVICE_MUSIC_QUEUE_GROUP: DownloadQueueGroup = {
  id: VARIANT_ID,
  title: FEATURE_NAME,
  owns: isServiceMusicFileId,
  summarise(members, run) {
    const held = members.filter(({ status }) => status === 'completed');
    const arriving = members.filter(({ status }) => isOwedStatus(status));
    const { expected, percent } = serviceMusicProgress({ held, arriving, run });
    return { size: formatBytes(expected), percent };
  },
};

const ROW_PREFIX = 'downloads-row:';

/** A brand that names rows of its own gets exactly these; any other gets the service music. */
export const wantsServiceMusic = (plugins: readonly string[] | null | undefined): boolean =>
  !plugins?.some((id) => id.startsWith(ROW_PREFIX)) || plugins.includes(`${ROW_PREFIX}service-music`);

const WITH_SERVICE_MUSIC = [SERVICE_MUSIC_QUEUE_GROUP];
const NONE: readonly DownloadQueueGroup[] = [];

/** The same list each time, for the same answer. */
export const productQueueGroups = (plugins: readonly string[] | null | undefined): readonly DownloadQueueGroup[] =>
  wantsServiceMusic(plugins) ? WITH_SERVICE_MUSIC : NONE;
