/*
 * Exercises the library and the reader of item details together, over a test database and a faked
 * service. openDetails wires both to the same repositories and item cache, so what a test writes
 * through one is read through the other. The tests change the service's body and sign-in state
 * between calls, which shows whether an answer came from the store or from the service.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { contentFromWire } from '../../../shared/store/item-content';
import { recordOf } from '../../../shared/values/json';
import { createAccessRepository } from '../../db/access/access-repository';
import { createCatalogueCacheRepository } from '../../db/caches/catalogue-cache-repository';
import { openTestDatabase } from '../../db/testing/open-test-database';
import { createItemCache } from './item-cache';
import { createItemDetailsReader } from './item-details-reader';
import { createDownloadsLibrary } from './library-port';
import { hasSpecificationHeading, hasSpecifications } from './specifications';

const key = { label: 'Original Key', value: 'G' };
/**
 * The changes replace whole members of the content, since they are spread last and not merged:
 * answer({ banner: 'b' }) keeps the product, the variant and the files.
 */
const answer = (changes: object = {}) => ({
  content: {
    has_access: true,
    product: { id: 'prod', title: 'Anthem', specifications: [key] },
    variant: { id: 'var_1', title: '', specifications: [] },
    files: [{ id: 'a', filename: 'anthem-standard.zip', extension: 'zip' }],
    ...changes,
  },
});

function openDetails() {
  const { db, ports, log } = openTestDatabase();
  const access = createAccessRepository(ports);
  const catalogue = createCatalogueCacheRepository(ports);
  const items = createItemCache(catalogue);
  const library = createDownloadsLibrary({ transact: db.transaction, access, catalogue, items });
  // The reader's ports look at this object when they are called, so a test can assign to it after
  // the wiring is done.
  const service = { body: answer() as unknown, isSignedIn: true };
  const reader = createItemDetailsReader({
    cache: catalogue,
    library: access,
    items,
    content: { fetchContent: async () => contentFromWire(service.body) },
    aliases: { apply: async () => null },
    isAuthenticated: () => service.isSignedIn,
    log,
  });
  const register = () =>
    library.registerItem({ productId: 'prod', variantId: 'var_1', productTitle: 'Anthem', lapses: true });
  return { library, items, reader, service, register, catalogue };
}

let details: ReturnType<typeof openDetails>;
beforeEach(() => {
  details = openDetails();
});

it('keeps what the service says of an item that has a row, with what the customer may do', () => {
  const content = contentFromWire(answer());
  const access = { permissions: ['download'] };
  details.library.cacheContent(content, 'var_1', [{ id: 'a', access }]);
  // No row has been registered yet, so the content is dropped and doesn't create one.
  expect(details.library.getCachedDetail('prod', 'var_1')).toBeNull();

  details.register();
  details.library.cacheContent(content, 'var_1', [{ id: 'a', access }]);
  // Null grants leave the earlier ones in place: the file keeps its access below while the banner
  // becomes 'b'.
  details.library.cacheContent(contentFromWire(answer({ banner: 'b' })), 'var_1', null);
  expect(details.library.getCachedDetail('prod', 'var_1')).toMatchObject({
    id: 'var_1',
    type: 'variant',
    title: '',
    banner: 'b',
    files: [{ id: 'a', access }],
    specifications: [key],
  });
  expect(details.items.listsSongPackage('prod', 'var_1')).toBe(true);

  // Neither an answer without access nor a filled-in detail replaces what is kept, so the banner
  // stays 'b'.
  details.library.cacheContent(contentFromWire(answer({ has_access: false, banner: 'c' })), 'var_1', null);
  details.library.cacheItemDetail('prod', 'var_1', { banner: 'd' });
  expect(details.library.getCachedDetail('prod', 'var_1')).toMatchObject({ banner: 'b' });
});

describe('the windows are answered', () => {
  it('from what is kept, unless it lacks what they came for', async () => {
    const { reader, service, register } = details;
    register();
    expect(reader.getCached('var_1')).toMatchObject({ success: true, data: { title: 'Anthem' } });
    // The row alone satisfies getCached above, but with no detail kept yet fetch goes to the
    // service.
    expect(await reader.fetch('var_1')).toMatchObject({ success: true, fromCache: false });
    service.body = answer({ banner: 'new' });
    // The heading matches the kept one once trimmed and lower-cased, so the old copy with its null
    // banner answers.
    expect(await reader.fetch('var_1', { refreshWhenSpecificationMissing: 'original key ' })).toMatchObject({
      fromCache: true,
      data: { banner: null },
    });
    // A heading has to match as a whole: 'Original' isn't 'Original Key', so the service is asked
    // again.
    expect(await reader.fetch('var_1', { refreshWhenSpecificationMissing: 'Original' })).toMatchObject({
      fromCache: false,
      data: { banner: 'new' },
    });
  });

  it('without a network too', async () => {
    const { reader, service, register } = details;
    expect(reader.getCached('var_1')).toEqual({ success: false, error: 'Not cached' });
    service.body = {};
    expect(await reader.fetch('var_1')).toEqual({
      success: false,
      error: 'The answer carried no content',
      isOffline: false,
    });
    service.isSignedIn = false;
    expect(await reader.fetch('var_1')).toMatchObject({ success: false, status: 401 });
    register();
    // Written past the library, this detail has no specifications, so the fetch below wants a
    // refresh; signed out, it falls back to what is kept.
    details.catalogue.updateItemDetail('prod', 'var_1', { kept: true });
    expect(recordOf(await reader.fetch('var_1', { refreshWhenSpecificationsEmpty: true })).data).toEqual({
      kept: true,
    });
  });
});

// In the second row the list sits four levels down, one past MAX_DEPTH. An empty value leaves the
// row counted but its heading unanswered, while the number 0 is a value.
it.each([
  [{ data: { product: { specifications: [key] } } }, true, true],
  [{ data: { data: { data: { data: { specifications: [key] } } } } }, false, false],
  [[{ heading: 'Original Key', value: '' }], true, false],
  [[{ name: 'original key', text: 0 }], true, true],
  [null, false, false],
])('%j has specifications: %s, and that heading: %s', (document, some, heading) => {
  expect([hasSpecifications(document), hasSpecificationHeading(document, 'Original Key')]).toEqual([some, heading]);
});
