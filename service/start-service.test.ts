/*
 * Tries the running service over HTTP, mostly by reading its answers with the application's own
 * parsers, so that a change on either side which breaks the other shows up here. All tests share
 * one service, one signed-in customer and one clock that is only moved forward. Their order
 * therefore matters: records stay from test to test, and a test that moves the clock must sign in
 * again for those after it. Arranged accidents are the exception, as they are lifted before each
 * test.
 */
import { createHash } from 'node:crypto';
import { unzipSync } from 'fflate';
import { afterAll, beforeAll, beforeEach, describe, expect, it, test } from 'vitest';
import { readRelease } from '../src/desktop/os/updater/release';
import { checkPackMembership } from '../src/shared/songs/package/pack-membership';
import { parse } from '../src/shared/songs/package/reader';
import { grantFromAnswer } from '../src/shared/store/grant';
import { findDownloadEndpoint, normaliseAccessAnswer } from '../src/shared/store/item-access';
import { contentFromWire } from '../src/shared/store/item-content';
import { type Service, startService } from './start-service';
import { answerSignIn, authorizeRequest, fetchTokens, signIn } from './testing/sign-in';

let service: Service;
let token: string;
/**
 * The service reads this through a closure, so adding to it lets hours pass at once. It stands
 * still between changes.
 */
let nowMs = Date.now();

beforeAll(async () => {
  service = await startService({ nowMs: () => nowMs });
  token = await signIn(service.origin);
});
afterAll(() => service.close());
// An accident arranged without a number of times would otherwise reach into the next test.
beforeEach(() => {
  service.accidents.lift();
});

/**
 * Gives the status and the fields of the JSON body in one object, so a body field called status
 * would replace the real one. The default for "as" is read at each call, which is why a renewed
 * token is used from then on. An empty body leaves the status alone; a body that isn't JSON
 * throws.
 */
async function ask(
  path: string,
  { method = 'GET', body, as = token }: { method?: string; body?: object; as?: string } = {},
) {
  const answer = await fetch(new URL(path, service.origin), {
    method,
    headers: { Authorization: `Bearer ${as}` },
    ...(body ? { body: JSON.stringify(body) } : {}),
  });
  const text = await answer.text();
  return { status: answer.status, ...(text === '' ? {} : JSON.parse(text)) };
}

/** The road of a download, up to the address of its bytes. */
async function addressOf(itemId: string, fileId: string): Promise<string> {
  // Two questions are needed: the access answer names an endpoint for the file, and that endpoint
  // grants the address. The tests fetch the address without a token.
  const endpoint = findDownloadEndpoint(normaliseAccessAnswer(await ask(`/v2/me/access/${itemId}`)), fileId);
  return grantFromAnswer(await ask(endpoint ?? '')).url ?? '';
}

/**
 * An item's id, whereas the next one is the id of a file within that item.
 */
const look = 'var_first_light_motion';
const film = 'first-light-motion';

describe('signing in', () => {
  it('leads from the page through a code to tokens that are renewed, each good for one use', async () => {
    const { url, verifier } = authorizeRequest(service.origin);
    expect(await (await fetch(url)).text()).toContain('Maren Holt');
    const link = new URL(await answerSignIn(url, 'maren'));
    expect(link.href).toMatch(/^razudurizeror:\/\/oauth\/callback\?code=.+&state=some-state$/);

    const code = link.searchParams.get('code') ?? '';
    // Kept as an object because the same exchange is sent a second time at the end, where it must
    // fail.
    const exchange = { grant_type: 'authorization_code', code, code_verifier: verifier };
    const first = await fetchTokens(service.origin, exchange);
    // The service was started without accessTokenSec, so this is its default of 3600.
    expect(first).toMatchObject({ status: 200, expires_in: 3600 });
    expect(await ask('/v2/me/profile', { as: first.access_token })).toMatchObject({
      profile: { user: { username: 'maren', initial: 'M' }, preferences: { country_code: 'GB' } },
    });
    const refresh = { grant_type: 'refresh_token', refresh_token: first.refresh_token };
    expect(await fetchTokens(service.origin, refresh)).toMatchObject({ status: 200 });

    const refused = { status: 400, error: 'invalid_grant' };
    // The first renewal used this refresh token up, as the first exchange did with the code.
    expect(await fetchTokens(service.origin, refresh)).toMatchObject(refused);
    expect(await fetchTokens(service.origin, exchange)).toMatchObject(refused);
  });

  it('is denied, or proven by somebody else', async () => {
    // The same address is answered twice below, once with a refusal and once with an account; a
    // sign-in request isn't used up by its answer.
    const { url } = authorizeRequest(service.origin);
    expect(await answerSignIn(url, '')).toContain('error=access_denied');
    const code = new URL(await answerSignIn(url, 'maren')).searchParams.get('code') ?? '';
    // The verifier is hashed and put into the binding, which then differs from the one inside the
    // code.
    const stolen = { grant_type: 'authorization_code', code, code_verifier: 'of somebody else' };
    expect(await fetchTokens(service.origin, stolen)).toMatchObject({ status: 400, error: 'invalid_grant' });
    // Changes only the scheme of the encoded return address. It is then none of those listed for
    // the application, so no redirect takes place.
    await expect(answerSignIn(url.replace('razudurizeror%3A', 'https%3A'), 'maren')).rejects.toThrow('refuses');
  });
});

test('the store is browsed by page, filter and search', async () => {
  const { store } = await ask('/v2/stores/store_lumaret');
  // The id is made from the title, in small letters and with hyphens for spaces; the category
  // filter below is given in that form.
  expect(store.categories[0].values).toContainEqual({ id: 'all-year', title: 'All year' });
  const list = async (query: string) => {
    const { products, pagination } = await ask(`/v2/stores/store_lumaret/products?${query}`);
    return { titles: products.map(({ title }: { title: string }) => title), ...pagination };
  };
  const first = await list('limit=1&type=az');
  expect(first).toMatchObject({ titles: ['First Light'], has_more: true });
  // The cursor is the id of the last product on the page. With two products and a limit of 1, the
  // second page starts at index 1, and 1 + 1 is no longer less than 2, so has_more is false.
  const after = first.cursors.starting_after;
  expect(await list(`limit=1&type=az&starting_after=${after}`)).toMatchObject({
    titles: ['Three Seconds to Go'],
    has_more: false,
  });
  expect((await list('category=all-year')).titles).toEqual(['First Light']);
  expect((await list('search=seconds')).titles).toEqual(['Three Seconds to Go']);
});

describe('a song', () => {
  it('comes in packs that the application takes', async () => {
    const fetchPack = async (id: string) => {
      const answer = await fetch(await addressOf(look, id));
      expect(answer.headers.get('content-type')).toBe('application/zip');
      return unzipSync(new Uint8Array(await answer.arrayBuffer()));
    };
    const [standard, full] = [await fetchPack('first-light-standard'), await fetchPack('first-light-full')];
    const reading = parse(Buffer.from(standard['song.json'] ?? []).toString());
    expect(reading).toMatchObject({ ok: true, warnings: [] });
    // Never taken when the expectation above holds; it only tells the compiler that pkg exists.
    if (!reading.ok) return;
    // Just the names of the files in each archive are compared with what the package says belongs
    // to each pack.
    const delivered = { standard: Object.keys(standard), full: Object.keys(full) };
    expect(checkPackMembership(reading.pkg, delivered)).toEqual({ ok: true, errors: [] });
  });

  it('needs a subscription', async () => {
    const guest = await signIn(service.origin, 'jonas');
    const { access } = await ask(`/v2/me/access/${look}`, { as: guest });
    expect(access).toMatchObject({ has_access: false, reason: { code: 'subscription-required' } });
    // Shows that the refusal above belongs to the item, not to the customer.
    expect(await ask('/v2/me/access/prod_countdown', { as: guest })).toMatchObject({ access: { has_access: true } });
    // The endpoint is looked up with the subscriber's token and then asked with the guest's. So
    // the endpoint has to check the right itself and can't rely on the guest never having learnt
    // its path.
    const endpoint = findDownloadEndpoint(normaliseAccessAnswer(await ask(`/v2/me/access/${look}`)), film);
    expect(await ask(endpoint ?? '', { as: guest })).toMatchObject({ status: 403 });
  });

  it('is reported by the id it was served under', async () => {
    const endpoint = findDownloadEndpoint(normaliseAccessAnswer(await ask(`/v2/me/access/${look}`)), film);
    // The id comes from the grant, so a download must be granted before it can be reported.
    const { id } = grantFromAnswer(await ask(endpoint ?? ''));
    const timestamp = new Date(nowMs).toISOString();
    const events = [
      { id, event: 'download_started', timestamp },
      { id: 'serve_unknown', event: 'download_started', timestamp },
    ];
    // An unknown id is rejected by itself and the other event is still accepted: two processed,
    // one of each.
    const errors = [{ id: 'serve_unknown', error: 'serve_not_found', message: expect.any(String) }];
    const verdict = { processed: 2, accepted: 1, rejected: 1, errors };
    expect(await ask('/v2/me/reporting', { method: 'POST', body: { events } })).toMatchObject(verdict);
  });
});

// The columns are the range, the status, the number of bytes and the start of Content-Range. Both
// ends count, so 0-3 is four bytes, and -5 means the last five. A start beyond the end gives 416
// without bytes. Two ranges at once are answered with the whole file, for which null stands in the
// last two columns.
test.each([
  ['bytes=0-3', 206, 4, 'bytes 0-3/'],
  ['bytes=-5', 206, 5, 'bytes '],
  ['bytes=99999999-', 416, 0, 'bytes */'],
  ['bytes=0-1,4-5', 200, null, null],
])('the range %s is answered with %i', async (range, status, length, told) => {
  const address = await addressOf(look, film);
  const whole = Buffer.from(await (await fetch(address)).arrayBuffer());
  const answer = await fetch(address, { headers: { range } });
  const bytes = Buffer.from(await answer.arrayBuffer());
  expect(answer.status).toBe(status);
  expect(bytes).toHaveLength(length ?? whole.length);
  // A missing header becomes null on the left, and a null expectation stays null on the right. Any
  // other row compares true with true.
  expect(answer.headers.get('content-range')?.startsWith(told ?? '') ?? null).toBe(told && true);
  if (range === 'bytes=-5') expect(bytes).toEqual(whole.subarray(-5));
});

describe('the feeds', () => {
  const feed = (name: string) => ask(`/app/production/razudurizeror/${name}`);

  it('offer films, pads by their keys, music by its tags, and a playlist', async () => {
    const { categories } = await feed('v3/stock-media.json');
    const pads = categories.find(({ id }: { id: string }) => id === 'pads');
    expect(pads.items[0]).toMatchObject({ key: 'G', category_id: 'warm_pads', media_type: 'audio', extension: 'm4a' });
    // Fetched without a token: the address in the feed is enough.
    expect((await fetch(pads.items[0].download_url)).headers.get('content-type')).toBe('audio/mp4');
    expect((await feed('v3/service-music.json')).items[0]).toMatchObject({
      id: 'service_first-light',
      tags: ['upbeat'],
    });
    expect(await feed('included-playlists.json')).toMatchObject({ version: 1, playlists: [{ default_id: 'welcome' }] });
  });

  it('tell the newest version, signed', async () => {
    const { platforms } = await feed('updates.json');
    expect(platforms.electron).toMatchObject({ latest: { version: '3.0.0' }, minimumVersion: '1.0.0' });
    const release = await feed('releases/latest-linux.json');
    // The release is written out as JSON again before it is read, with the status that ask has
    // added, and must still be accepted with the service's key.
    expect(readRelease(JSON.stringify(release), service.updateKey)).toMatchObject({ version: '3.0.0' });
    const file = await fetch(`${service.origin}/app/production/razudurizeror/releases/${release.file}`);
    const bytes = Buffer.from(await file.arrayBuffer());
    // Ties the file to the release: the hash of the bytes as served must be the one the release
    // states.
    expect(createHash('sha512').update(bytes).digest('base64')).toBe(release.sha512);
  });
});

test('a playlist is kept as it was sent, for its owner alone', async () => {
  const data = { slides: [{ position: 0, text_content: 'Welcome' }], final_action: 'loop' };
  const path = '/v2/me/player/playlists/6f1c';
  const body = { name: 'Sunday', data, user_file_hashes: [] };
  expect(await ask(path, { method: 'PUT', body })).toMatchObject({ status: 200 });
  expect(await ask(path)).toMatchObject({ playlist: { id: '6f1c', name: 'Sunday', data } });
  // Counts on no earlier test having left a playlist with this customer.
  expect((await ask('/v2/me/player/playlists')).playlists).toHaveLength(1);
  // Somebody else's playlist is answered like one that doesn't exist.
  expect(await ask(path, { as: await signIn(service.origin, 'jonas') })).toMatchObject({ status: 404 });
  // The encoded slashes keep this a single part of the path. Written plainly, the dots would be
  // resolved by the URL before the request was sent.
  expect(await ask('/v2/me/player/playlists/..%2F..%2Fkeys')).toMatchObject({ status: 404 });
  await ask(path, { method: 'DELETE' });
  expect(await ask(path)).toMatchObject({ status: 404 });
});

describe("a customer's own file", () => {
  const post = (name: string, body: object) => ask(`/v2/me/player/files/${name}`, { method: 'POST', body });
  const hashOf = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

  // Follows whichever way the service chooses: one address for the whole file, or a list of
  // numbered parts. The hash can be given separately so that a test may announce another file than
  // it sends.
  async function upload(bytes: Buffer<ArrayBuffer>, hash = hashOf(bytes)) {
    const wanted = { hash, filename: 'own.jpg', size: bytes.length, mime_type: 'image/jpeg' };
    const { upload_url, upload_id, parts = [] } = await post('upload-request', wanted);
    if (upload_url) {
      await fetch(upload_url, { method: 'PUT', body: bytes });
      return post('upload-confirm', { hash });
    }
    const sent = parts.map(async ({ part_number, url }: { part_number: number; url: string }) => {
      // Part numbers begin at 1. Of 21,000,000 bytes, part 1 is 0 to 10,000,000, part 2 runs to
      // 20,000,000, and part 3 is the last 1,000,000, since subarray stops at the end.
      const part = bytes.subarray((part_number - 1) * 10_000_000, part_number * 10_000_000);
      const answer = await fetch(url, { method: 'PUT', body: part });
      return { PartNumber: part_number, ETag: answer.headers.get('etag') };
    });
    // The parts are sent side by side, but Promise.all returns them in the order of the list.
    return post('upload-confirm', { hash, upload_id, parts: await Promise.all(sent) });
  }

  it.each([
    ['at once', Buffer.from('a picture')],
    ['in parts', Buffer.alloc(21_000_000, 'film ')],
  ])('arrives %s, and comes back as it was until nobody has asked after it for two days', async (_, bytes) => {
    const hash = hashOf(bytes);
    expect(await upload(bytes)).toMatchObject({ status: 200 });
    // The size is wrong on purpose: a file already there is recognised by its hash.
    expect(await post('upload-request', { hash, size: 1 })).toMatchObject({ exists: true });
    // The second hash was never uploaded, and is simply absent from the files in the answer.
    const { files } = await post('download-urls', { hashes: [hash, '0'.repeat(64)] });
    expect(files).toMatchObject([{ hash, filename: 'own.jpg', size: bytes.length }]);
    expect(hashOf(Buffer.from(await (await fetch(files[0].url)).arrayBuffer()))).toBe(hash);

    // One hour short of two days, so the file is still there. The access token lasts only an hour,
    // hence the new sign-in after each step of the clock.
    nowMs += 47 * 3600_000;
    token = await signIn(service.origin);
    expect(await post('check', { hashes: [hash] })).toMatchObject({ existing: [{ hash }] });
    // Counted from the check just made, this is one hour more than two days.
    nowMs += 49 * 3600_000;
    token = await signIn(service.origin);
    expect(await post('download-urls', { hashes: [hash] })).toMatchObject({ files: [], expired: [hash] });
  });

  it('is refused when it is another one than was announced', async () => {
    // Both texts go in at their true length, so it is the hash that gives the difference away.
    expect(await upload(Buffer.from('one'), hashOf(Buffer.from('another')))).toMatchObject({ status: 422 });
  });
});

test('support asks for diagnostics, and is answered', async () => {
  service.accidents.arrange({ what: 'diagnostics-wanted', at: '', request: 'r1', note: 'No sound' });
  // The wish for diagnostics travels with an ordinary access answer, and does so until it is
  // deleted below.
  expect((await ask(`/v2/me/access/${look}`)).diagnostics).toMatchObject({ requested: true, request_id: 'r1' });
  const form = new FormData();
  form.set('file', new Blob(['zip']), 'logs.zip');
  form.set('metadata', new Blob([JSON.stringify({ request_id: 'r1' })]));
  const send = () => fetch(`${service.origin}/v2/me/player/diagnostics`, { method: 'POST', body: form });
  expect(await (await send()).json()).toEqual({ bundle_id: expect.any(String) });
  await ask('/v2/me/player/diagnostics/request', { method: 'DELETE', body: { request_id: 'r1' } });
  expect((await ask(`/v2/me/access/${look}`)).diagnostics).toBeUndefined();
  // With the one sent above these make five; the sixth is refused as too many.
  for (let more = 0; more < 4; more += 1) await send();
  expect((await send()).status).toBe(429);
});

test('the front page shows what is here, and lets accidents happen', async () => {
  // The markup in the name is there to be seen escaped on the page, where 60 and 62 are the
  // character codes of the angle brackets.
  await ask('/v2/me/player/playlists/front', { method: 'PUT', body: { name: '<b>Easter</b>', data: { slides: [] } } });
  const page = async () => (await fetch(service.origin)).text();
  expect(await page()).toContain('First Light');
  expect(await page()).toContain('&#60;b&#62;Easter');
  // A browser sets this header by itself. Here it is written by hand, so that a form from another
  // site can be imitated.
  const press = (path: string, form: Record<string, string>, site = 'same-origin') =>
    fetch(`${service.origin}${path}`, {
      method: 'POST',
      body: new URLSearchParams(form),
      headers: { 'sec-fetch-site': site },
    });
  await press('/accidents', { accident: '0', at: '/here/' });
  expect(service.accidents.all()).toMatchObject([{ what: 'refused', at: '/here/' }]);
  // The accident must survive this, which is why the same request is sent again from the same
  // origin before the list is expected to be empty.
  expect((await press('/accidents/lift', {}, 'cross-site')).status).toBe(403);
  await press('/accidents/lift', {});
  expect(service.accidents.all()).toEqual([]);
});

describe('by accident', () => {
  it.each([
    [401, 'unauthenticated'],
    [403, 'insufficient_scope'],
    [404, 'not-found'],
    [410, 'content-removed'],
    [429, 'rate-limited'],
    [500, 'server-error'],
  ])('a request is refused with %i, as often as was arranged', async (status, code) => {
    // Arranged for one time, so the second request shows that the service recovers without being
    // told to.
    service.accidents.arrange({ what: 'refused', at: '/v2/me/access/', times: 1, status });
    expect(await ask(`/v2/me/access/${look}`)).toMatchObject({ status, code });
    expect(await ask(`/v2/me/access/${look}`)).toMatchObject({ status: 200 });
  });

  it.each([200, 302, 403, 404] as const)(
    'a web filter answers everything with %i, but for the page where it is lifted',
    async (status) => {
      service.accidents.arrange({ what: 'filtered', status, at: '' });
      const profile = new URL('/v2/me/profile', service.origin);
      // Without manual, fetch would follow the 302 and the status itself would never be seen.
      expect((await fetch(profile, { redirect: 'manual' })).status).toBe(status);
      expect(await (await fetch(profile)).text()).toContain('This site is blocked');
      // The front page has to stay reachable, as the accident is lifted there.
      expect(await (await fetch(service.origin)).text()).toContain('Accidents');
    },
  );

  it('a file breaks off, comes slowly, or is shorter than it was', async () => {
    const address = await addressOf(look, film);
    const read = async () => (await (await fetch(address)).arrayBuffer()).byteLength;
    // The true length, against which the damaged reads are measured. Each accident below lasts for
    // one read, so they don't add up.
    const length = await read();
    service.accidents.arrange({ what: 'dropped', at: film, times: 1 });
    await expect(read()).rejects.toThrow();
    service.accidents.arrange({ what: 'wrong-length', at: film, times: 1, by: 100 });
    await expect(read()).rejects.toThrow();
    // Unlike the two before, this read succeeds. Only a comparison with the expected size shows
    // that 100 bytes are absent.
    service.accidents.arrange({ what: 'wrong-length', at: film, times: 1, by: -100 });
    expect(await read()).toBe(length - 100);
    // At ten times its length per second the file takes about 100 ms. The limit below is half of
    // that, to leave room for inexact timers.
    service.accidents.arrange({ what: 'slow', at: film, times: 1, bytesPerSec: length * 10 });
    const startedMs = performance.now();
    expect(await read()).toBe(length);
    expect(performance.now() - startedMs).toBeGreaterThan(50);
  });

  it('an address has run out', async () => {
    const address = await addressOf(look, film);
    // The hour ends the life of the address and of the shared access token alike, so the last line
    // signs in again for the tests that follow.
    nowMs += 3600_000;
    expect((await fetch(address)).status).toBe(403);
    token = await signIn(service.origin);
  });

  it('an item is withdrawn', async () => {
    // Arranged for the product, yet it shows on its variant too, and one of the two products is
    // left in the list.
    service.accidents.arrange({ what: 'withdrawn', at: 'prod_first_light' });
    expect(await ask(`/v2/me/access/${look}`)).toMatchObject({ status: 404, code: 'content-removed' });
    expect((await ask('/v2/stores/store_lumaret/products')).products).toHaveLength(1);
  });

  it('a file is replaced', async () => {
    // Asked for before the file is replaced, since this old endpoint must still answer afterwards
    // and name the successor.
    const before = findDownloadEndpoint(normaliseAccessAnswer(await ask(`/v2/me/access/${look}`)), film);
    service.accidents.arrange({ what: 'replaced', at: film, by: 'film-2' });
    const content = contentFromWire(await ask(`/v2/me/content/${look}`));
    expect(content).toMatchObject({ file_aliases: { [film]: 'film-2' } });
    expect(content.files?.map(({ id }) => id)).toContain('film-2');
    expect(grantFromAnswer(await ask(before ?? '')).replacedBy).toBe('film-2');
    expect((await fetch(await addressOf(look, 'film-2'))).status).toBe(200);
  });

  it('the application is too old', async () => {
    // Two accidents hold at the same time, each for its own feed. The version they bring, 99.0.0,
    // is above the 3.0.0 that is published by default.
    service.accidents.arrange({ what: 'too-new', at: 'included-playlists' });
    service.accidents.arrange({ what: 'update-required', at: '' });
    const feeds = '/app/production/razudurizeror';
    const { playlists } = await ask(`${feeds}/included-playlists.json`);
    expect(playlists[0].min_app_version.desktop).toBe('99.0.0');
    const { platforms } = await ask(`${feeds}/updates.json`);
    expect(platforms.electron.minimumVersion).toBe('99.0.0');
  });
});
