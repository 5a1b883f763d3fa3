/*
 * Builds a store for tests out of real repositories on a test database and a scripted service with
 * a single item. Content and access answers pass through the same normalising functions as wire
 * data, so tests write them in the service's own shape. Downloads and alias maps are only
 * recorded, in `queued` and `applied`, for the test to read afterwards.
 */
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { problemType } from '../../../shared/network/problem-detail';
import { normaliseAccessAnswer } from '../../../shared/store/item-access';
import { contentFromWire } from '../../../shared/store/item-content';
import { createCatalogueCacheRepository } from '../../db/caches/catalogue-cache-repository';
import { createFileRepository } from '../../db/files/file-repository';
import { openTestDatabase } from '../../db/testing/open-test-database';
import { createFileRows } from '../pull/file-rows';

/** A failure as a request to the service ends with. */
export const failureOf = (statusCode: number): Error =>
  Object.assign(new Error(`HTTP ${statusCode}`), { statusCode, problemDetail: { type: problemType('refused') } });

/**
 * The extension is what follows the last dot, so `song.mp4` gives `mp4`; the media type is `video`
 * even for a zip.
 */
const file = (id: string) => ({
  id,
  filename: id,
  extension: id.split('.').at(-1),
  size: 10,
  media: { type: 'video' },
});

/** The store over a real database: what it answers of its one item can be changed, and what is done is kept. */
export function openStore() {
  const { ports, log } = openTestDatabase();
  const files = createFileRepository(ports);
  // Both parts are read at each call, so a test can swap them between calls. An `Error` put here
  // is thrown as it stands.
  const service = {
    content: {
      product: { id: 'prod', title: 'Harbour' },
      files: [file('a.mp4'), file('b.mp4')],
    } as Record<string, unknown> | Error,
    access: { has_access: true, access: { type: 'subscription' } } as Record<string, unknown> | Error,
  };
  const queued: { readonly title: string; readonly files: readonly unknown[] }[] = [];
  const applied: unknown[] = [];
  const images = { ensure: async (url: string): Promise<string | null> => `/cache/${url}` };
  return {
    log,
    files,
    file,
    service,
    queued,
    applied,
    images,
    catalogue: createCatalogueCacheRepository(ports),
    rows: createFileRows({ files, images, log }),
    content: {
      // Takes no item id: whichever item is asked for, the same content is answered.
      async fetchContent() {
        if (service.content instanceof Error) throw service.content;
        return contentFromWire({ content: service.content });
      },
    },
    access: {
      async checkAccess() {
        if (service.access instanceof Error) throw service.access;
        return normaliseAccessAnswer({ access: service.access });
      },
    },
    library: { cacheContent: () => undefined },
    aliases: { apply: async (map: unknown) => void applied.push(map) },
    // Succeeds without a `code`, because the song queue throws as soon as one is present.
    async queueDownload({ title }: { readonly title: string }, listed: readonly StoreFile[]) {
      queued.push({ title, files: listed.map(({ id }) => id) });
      return { success: true, addedCount: listed.length };
    },
  };
}
