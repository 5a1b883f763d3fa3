import { basenameOf } from '../../../../shared/files/names/path-names';
import type { UserMediaImportReport } from '../../../../shared/ipc/user-media';
import { showToast } from '../../window/toasts/toasts';

export type RefusedFiles = UserMediaImportReport['errors'];

/** Names each file that isn't taken, and why; it stands until it was read. */
export function tellRefused(refused: RefusedFiles): void {
  if (refused.length === 0) return;
  const lines = refused.map(({ path, error }) => `${basenameOf(path)}: ${error || 'could not be imported'}`);
  showToast('warning', ['Some files could not be imported:', ...lines].join('\n'), { raw: true, duration: 0 });
}
