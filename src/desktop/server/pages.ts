import { readFile, stat } from 'node:fs/promises';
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

const kinds: Readonly<Record<string, string>> = { js: 'script', css: 'style', woff2: 'font' };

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
      const own: Record<string, string> = { 'cache-control': ASKED_ABOUT };
      if (path.startsWith('/assets/') && response.status < 300) own['cache-control'] = FOR_GOOD;
      if (file.endsWith('.html') && response.status < 400) own.link = assetsOf(await readFile(file, 'utf8'));
      return { ...response, headers: { ...response.headers, ...own } };
    },
  };
}

/**
 * Names what a page's head loads, for its header: the browser asks for it at once, while the bridge's script still runs. The
 * head itself is read only then.
 */
function assetsOf(html: string): string {
  const loaded = [...html.matchAll(/(?:src|href)="(\/assets\/[^"]+\.(js|css|woff2))"/g)];
  return loaded
    .map(([, address, ending = '']) => `<${address}>; rel=preload; as=${kinds[ending]}; crossorigin`)
    .join(', ');
}
