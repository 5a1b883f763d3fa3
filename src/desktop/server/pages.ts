import { stat } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import type { MediaRequest, MediaResponse } from '../types';
import { respondWithFile } from './file-response';
import { pageTypeOf } from './media-types';

/** The application's built pages, and what they load. */
export interface Pages {
  has(page: string): Promise<boolean>;
  respond(path: string, headers: MediaRequest['headers']): Promise<MediaResponse>;
}

/** The browser keeps either with its compiled scripts. The build names what lies in `assets` by its content. */
const FOR_GOOD = 'max-age=31536000, immutable';
const ASKED_ABOUT = 'no-cache';

export function createPages(folder: string): Pages {
  // Made absolute first, so no number of steps up leads out of the folder.
  const fileOf = (path: string) => join(folder, normalize(`/${decodeURIComponent(path)}`));

  return {
    has: (page) =>
      stat(fileOf(page)).then(
        (found) => found.isFile(),
        () => false,
      ),
    async respond(path, headers) {
      const file = fileOf(path);
      const response = await respondWithFile(file, pageTypeOf(file), headers);
      const isNamedByContent = path.startsWith('/assets/') && response.status < 300;
      return {
        ...response,
        headers: { ...response.headers, 'cache-control': isNamedByContent ? FOR_GOOD : ASKED_ABOUT },
      };
    },
  };
}
