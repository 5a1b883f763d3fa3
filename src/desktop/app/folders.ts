import { join } from 'node:path';
import type { DesktopPath } from '../types';

/** The folders that belong to the application's name. */
export interface Folders {
  get(path: DesktopPath): string;
  set(path: DesktopPath, folder: string): void;
}

export function createFolders(environment: NodeJS.ProcessEnv, name: () => string): Folders {
  const folders: Partial<Record<DesktopPath, string>> = {};
  const appData = () => folders.appData ?? (environment.XDG_CONFIG_HOME || join(environment.HOME ?? '/', '.config'));
  return {
    get(path) {
      if (path === 'appData') return appData();
      // Both stay where they are once somebody knows one of them, whatever the application is called later.
      folders.userData ??= join(appData(), name());
      folders.logs ??= join(folders.userData, 'logs');
      return folders[path] ?? folders.userData;
    },
    set(path, folder) {
      folders[path] = folder;
    },
  };
}
