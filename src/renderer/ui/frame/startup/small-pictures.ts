import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { isItsOwnStill, tryFile } from '../../kit/stills/try-files';

export interface SmallPicturePorts {
  readonly userMedia: Pick<CorvaneAPI['userMedia'], 'list'>;
  readonly playback: Pick<CorvaneAPI['playback'], 'getSession'>;
}

/** Whoever opens a playlist at once has its pictures first. */
const BEGIN_AFTER_MS = 10_000;
const LOOK_AGAIN_MS = 30_000;
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Pictures that came before small ones were made of them get theirs, one after the other, and none while a service runs.
 */
export async function makeSmallPictures({ userMedia, playback }: SmallPicturePorts): Promise<void> {
  await wait(BEGIN_AFTER_MS);
  const media = await userMedia.list().catch(() => []);
  for (const file of media.filter((file) => !file.file_missing && isItsOwnStill(file))) {
    while (await playback.getSession().catch(() => null)) await wait(LOOK_AGAIN_MS);
    await tryFile(file);
  }
}
