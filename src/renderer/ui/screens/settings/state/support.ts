import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ShellApi } from '../../../window/shell-api';
import { showToast } from '../../../window/toasts/toasts';
import { LOGS_FOLDER_NOT_OPENED } from '../facts/notices';

/** The application's version, null until it is known, and the ways out of the application. */
export interface SupportStore extends StoreApi<string | null> {
  readVersion(): Promise<void>;
  openLink(link: string): Promise<void>;
  openLogsFolder(): Promise<void>;
}

export function createSupportStore({
  settings,
  auth,
  diagnostics,
}: Pick<ShellApi, 'settings' | 'auth' | 'diagnostics'>): SupportStore {
  const version = createStore<string | null>(() => null);
  return {
    ...version,
    async readVersion() {
      version.setState(await settings.getAppVersion().catch(() => null), true);
    },
    async openLink(link) {
      // The main process opens web and mail addresses alone, and tells its log why not.
      if (link) await auth.openBrowser(link).catch(() => undefined);
    },
    async openLogsFolder() {
      const answer = await diagnostics.openLogsFolder().catch(() => null);
      if (!answer?.success) showToast('error', LOGS_FOLDER_NOT_OPENED);
    },
  };
}
