/*
 * Checks how answers of the service become typed values for access, file grants, contents,
 * refusals and stock folders. Hand-written answers go through the readers and the results are
 * compared, with no network or mocks. Most cases pair a well-formed member with a near miss, such
 * as a text where a boolean belongs, so that loose typing never turns into a permission. The
 * content fixture is read once and shared by its tests, which therefore must not change it.
 */
import { describe, expect, it, test } from 'vitest';
import { problemType } from '../network/problem-detail';
import { grantFromAnswer } from './grant';
import {
  decodeItemAccess,
  fileGrantOf,
  findDownloadEndpoint,
  findStreamEndpoint,
  grantAllowsDownload,
  normaliseAccessAnswer,
} from './item-access';
import { contentFromWire, contentMetadataPatch, mergeFilesWithAccess } from './item-content';
import { accessDeniedProblem, buildContentRemovedProblem, isContentRemovedProblem } from './refusals';
import { stockFolderTitles } from './stock-catalogue';

describe('an answer about access', () => {
  // The last two columns come from the type alone, apart from whether there is access: "lease"
  // leaves access true with no known type, while the text "true" fails the strict comparison.
  it.each([
    [{ has_access: true, access: { type: 'subscription' } }, true, 'store', true],
    [{ has_access: true, access: { type: 'free' } }, true, 'store', false],
    [{ has_access: true, access: { type: 'lease' } }, true, null, false],
    [{ has_access: 'true', access: 'free' }, false, null, false],
  ])('%j', (access, hasAccess, accessType, lapses) => {
    expect(normaliseAccessAnswer({ access })).toMatchObject({ hasAccess, accessType, lapses, notFound: false });
  });

  it('is no answer without its resource', () => {
    // An answer without the member throws instead of reading as a refusal, so a failed read can't
    // pass for lost access.
    expect(() => normaliseAccessAnswer({})).toThrow('The answer carried no access');
  });

  it('tells where a file is fetched and streamed', () => {
    const endpoints = { download: '/v2/me/serve/1', stream: '' };
    // No has_access is sent here, yet the files stay: this reader keeps them, whereas
    // decodeItemAccess empties the list.
    const answer = normaliseAccessAnswer({
      access: {
        files: [
          null,
          { id: 'a', access: { endpoints } },
          { id: 'b', access: { endpoints: { stream: '/s' }, endpoints_expire: '9' } },
        ],
      },
    });
    expect(findDownloadEndpoint(answer, 'a')).toBe('/v2/me/serve/1');
    expect(findStreamEndpoint(answer, 'a')).toBeNull();
    // The expiry goes through numberOrNull, so the text "9" becomes null; a grant's expires_at
    // accepts such texts.
    expect(findStreamEndpoint(answer, 'b')).toEqual({ stream: '/s', endpointsExpire: null });
    expect(findDownloadEndpoint(answer, 'c')).toBeNull();
  });
});

it('grants nothing of an item that the customer may not have', () => {
  const files = [{ id: 'a', access: { permissions: ['download'] } }, { id: 'b' }];
  const had = decodeItemAccess({ has_access: true, access: { type: 'library' }, files });
  expect(had).toMatchObject({ accessType: 'store', lapses: false });
  expect(['a', 'b', 'c'].map((id) => grantAllowsDownload(fileGrantOf(had, id)))).toEqual([true, false, false]);
  // The number 1 isn't true, so the type and files sent along are dropped, even the download
  // permission of "a".
  const denied = decodeItemAccess({ has_access: 1, access: { type: 'free' }, files });
  expect(denied).toMatchObject({ hasAccess: false, accessType: null, files: [] });
});

test('a grant is read from either of its members', () => {
  const serve = {
    id: 's',
    url: 'https://files',
    expires_at: '1700',
    report_playback: 1,
    replaced_by: { file_id: 'b' },
  };
  // With both members there, serve wins. The text "1700" becomes a number, but report_playback
  // needs a real true.
  expect(grantFromAnswer({ serve, preview: { id: 'p' } })).toEqual({
    id: 's',
    url: 'https://files',
    expiresAt: 1700,
    reportPlayback: false,
    replacedBy: 'b',
  });
  // A list is no record, so preview is read instead. A blank expiry must stay null, since Number("
  // ") would give 0, a time long past.
  expect(grantFromAnswer({ serve: [], preview: { id: 'p', expires_at: ' ' } })).toMatchObject({
    id: 'p',
    expiresAt: null,
  });
  expect(grantFromAnswer(null)).toMatchObject({ id: null, url: null });
});

describe('what an item holds', () => {
  const media = { type: 'video', duration: { seconds: 90, formatted: '1:30' }, resolution: '' };
  const content = contentFromWire({
    content: {
      product: { title: 'Anthem' },
      variant: { title: '' },
      files: [
        { id: 'a', filename: 'anthem.mp4', extension: 'mp4', size: 0, media },
        { id: 'b', filename: 'anthem-Standard.zip', size_formatted: '1 MB', media },
        'c',
      ],
    },
  });

  it('gives each file its size in one place', () => {
    // Two entries match the whole list, so the bare "c" was dropped. A size of 0 is a known size
    // and isn't null.
    expect(content.files).toMatchObject([{ size: { bytes: 0, formatted: null } }, { size: { formatted: '1 MB' } }]);
    expect(contentFromWire({ content: {} }).files).toBeNull();
  });

  it('changes nothing of a stored file that it leaves out', () => {
    // Facts are filtered by null and not by falsiness, which keeps fileSize 0; the empty variant
    // title and resolution are left out.
    expect(contentMetadataPatch(content, 'a')).toEqual({
      productTitle: 'Anthem',
      filename: 'anthem.mp4',
      extension: 'mp4',
      mediaType: 'video',
      fileSize: 0,
      durationSeconds: 90,
      durationFormatted: '1:30',
    });
    // The file's name outranks the media type "video" that the service sent.
    expect(contentMetadataPatch(content, 'b').mediaType).toBe('multitrack');
    expect(contentMetadataPatch(content, 'gone')).toEqual({ productTitle: 'Anthem' });
  });

  it('is joined with what the customer may do with it', () => {
    const access = { permissions: ['download'] };
    // The access entry without an id belongs to no file, so "b" gets null.
    const joined = mergeFilesWithAccess(content.files, [{ id: 'a', access }, { access }]);
    expect(joined.map((file) => file.access)).toEqual([access, null]);
    expect(mergeFilesWithAccess(null, [{ id: 'a', access }])).toEqual([]);
    // An empty access list returns the files as they were, without adding a null access to each.
    expect(mergeFilesWithAccess(content.files, [])).toEqual(content.files);
  });
});

test('a refusal says what the service gave as its reason', () => {
  expect(accessDeniedProblem(null)).toBeNull();
  // A null code falls back to access-denied, and the action carries just the member that had a
  // text.
  expect(accessDeniedProblem({ code: null, action: { url: 'https://site' } })).toEqual({
    type: expect.stringMatching(/\/errors\/access-denied$/),
    title: 'Access Denied',
    status: 403,
    detail: 'You do not have access to this content.',
    action: { url: 'https://site' },
  });
  const action = { title: 'Subscribe' };
  // The action has no description of its own and borrows the refusal's.
  expect(
    accessDeniedProblem({ code: 'lapsed', title: 'Over', description: 'Your subscription ended.', action }),
  ).toMatchObject({
    type: expect.stringMatching(/\/errors\/lapsed$/),
    action: { title: 'Subscribe', description: 'Your subscription ended.' },
  });
});

test('what is withdrawn is known by its type or its status', () => {
  const removed = buildContentRemovedProblem('file');
  expect(removed.title).toBe('File No Longer Available');
  expect(isContentRemovedProblem({ ...removed, status: 200 })).toBe(true);
  // Another code counts as withdrawn too when the status is 404 or 410.
  expect(isContentRemovedProblem({ ...removed, type: problemType('other'), status: 410 })).toBe(true);
  // A gateway in between answers so.
  expect(isContentRemovedProblem({ ...removed, type: 'about:blank', status: 404 })).toBe(false);
  expect(isContentRemovedProblem({ ...removed, type: 'other', status: 403 })).toBe(false);
  expect(isContentRemovedProblem(null)).toBe(false);
});

it('names a folder of the stock library by every id that its files are kept under', () => {
  const pads = { id: 'pads', title: 'Pads', items: [{ category_id: 'warm_pads' }], sub_folders: [{ items: [{}] }] };
  const films = { id: 'films', title: 'Films', sub_folders: [{ items: [{ category_id: 'loops' }] }] };
  // Folder "loops" takes the title of the category above it. Items without a category_id and
  // categories without a title add nothing.
  expect([...stockFolderTitles({ categories: [pads, films, { id: 'nameless', title: '' }, null] })]).toEqual([
    ['pads', 'Pads'],
    ['warm_pads', 'Pads'],
    ['films', 'Films'],
    ['loops', 'Films'],
  ]);
  expect(stockFolderTitles(null).size).toBe(0);
});
