/*
 * Turns the reports of `relocate` and `relink` into one yes or no. A changed file is forgotten in
 * `stills` before success is told, so that its old picture isn't shown for the new bytes.
 */
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { MY_MEDIA_FOUND, MY_MEDIA_NOT_FOUND, USE_DIFFERENT_FILE } from '../../../../shared/customer-copy/files';
import type { UserMediaRelinkReport } from '../../../../shared/ipc/user-media';
import { showToast } from '../../window/toasts/toasts';
import type { Question } from '../../window/tools/question';
import { stills } from './stills';

/** Has the operator show where a file of their own lies now; answers whether it was found. They are told either way. */
export async function findFile(
  fileId: string,
  {
    userMedia,
    ask,
  }: {
    readonly userMedia: Pick<CorvaneAPI['userMedia'], 'relocate' | 'relink'>;
    readonly ask: Question['ask'];
  },
): Promise<boolean> {
  // A different file is relinked only after a yes, and that second report is settled here again. A
  // no answers false without a toast.
  async function settle(report: UserMediaRelinkReport): Promise<boolean> {
    switch (report.status) {
      case 'canceled':
        return false;
      case 'refused':
        showToast('warning', report.error);
        return false;
      case 'different':
        return (await ask(USE_DIFFERENT_FILE)) && settle(await userMedia.relink(fileId, report.path, true));
      case 'relinked':
        if (report.changed) stills.forget(fileId);
        showToast('success', MY_MEDIA_FOUND);
        return true;
    }
  }
  try {
    // The `await` keeps a failure inside this `try`; returning the bare promise would pass the
    // `catch` by.
    return await settle(await userMedia.relocate(fileId));
  } catch {
    showToast('error', MY_MEDIA_NOT_FOUND);
    return false;
  }
}
