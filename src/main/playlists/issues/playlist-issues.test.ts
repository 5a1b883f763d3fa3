/*
 * Runs the playlist checks and the download press on a rig of playlists and files, with the disk,
 * the songs and the download sources replaced by plain variables. These are reset before each
 * test, and the ports read them when called, so a test can change the disk or a source halfway and
 * check again. The first tests compare the issues told with the statuses stored on slides and
 * files. One test covers what lies behind slides, and the last ones follow what a press asks of
 * the sources, and in which order.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { MISSING_FROM_DISK_REASON } from '../../../shared/files/file-status';
import type { BackgroundIssues } from '../../../shared/playlists/background-issues';
import type { FileRow } from '../../db/schema';
import type { PlaylistIssues, SlideFileReference } from '../channels/ports';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import type { MediaSources } from './download-missing';
import { createPlaylistIssues } from './playlist-issues';

let rig: PlaylistRig;
let playlistId: string;
let issues: PlaylistIssues;
/**
 * Paths that exist. Files and song folders are both looked up here, so a path taken out is gone
 * for either.
 */
let disk: Set<string>;
let songsHere: string[];
/** What a press has asked for, in turn. */
let looked: (readonly string[])[];
/**
 * An entry is the word 'settled' or a list that starts with the name of the source, so comparing
 * the whole array checks the order of the requests as well.
 */
let asked: unknown[];
/**
 * Sources that a test puts in place of the defaults, one by one; the proxy below prefers them at
 * each access.
 */
let given: Partial<MediaSources>;
/**
 * The two pad and mix sources both answer with 'pad', which lets a test see that a file named
 * twice is listed once. They and the service music leave no trace in `asked`.
 */
const sources: MediaSources = {
  hydrationSettled: async () => void asked.push('settled'),
  fetchCloudPlaylist: (serverId) => answer('cloud', serverId, null),
  requeueFiles: (fileIds) => answer('requeue', fileIds, { queuedCount: fileIds.length, queuedFileIds: fileIds }),
  queueStoreRefs: (_, refs) => queue('store', refs),
  queueStockRefs: (_, refs) => queue('stock', refs),
  queueServiceMusic: async () => ({ queued: 1, fileIds: ['track'] }),
  async downloadUserMedia(_, wanted, lost) {
    // A call with nothing to fetch isn't recorded, so an 'own' entry means that there was
    // something to ask for.
    if (wanted.length + lost.length > 0) asked.push(['own', wanted, lost]);
    return { downloaded: 1 };
  },
  queueMissingCoverage: async () => ({ queued: 1, fileIds: ['pad'] }),
  queueFullMixes: async () => ({ fileIds: ['mix', 'pad'] }),
};
/**
 * The request is noted before the promise is handed back, so `asked` keeps the order of the calls
 * and not of the answers.
 */
async function answer<Answer>(door: string, what: unknown, then: Answer): Promise<Answer> {
  asked.push([door, what]);
  return then;
}
const queue = (door: string, refs: readonly SlideFileReference[]) =>
  answer(door, refs, { queued: refs.length, fileIds: refs.map(({ fileRef }) => String(fileRef.file_id)) });

beforeEach(() => {
  rig = createPlaylistRig();
  playlistId = rig.playlistId;
  disk = new Set(['/here']);
  songsHere = [];
  asked = [];
  looked = [];
  given = {};
  issues = createPlaylistIssues({
    ...rig,
    ...rig.order,
    fileExists: (path) => disk.has(path),
    holdsSong: (folder) => disk.has(folder),
    lookAgain: (fileIds) => void looked.push(fileIds),
    songs: { openViews: () => () => null },
    openSongs:
      () =>
      ({ songId }) =>
        songsHere.includes(songId) ? {} : null,
    refs: { referenceFor: (fileId) => ({ type: 'user_file', hash: fileId }) },
    sources: new Proxy(sources, { get: (target, name: keyof MediaSources) => given[name] ?? target[name] }),
  });
});
/**
 * Without a second argument the file lies on the disk; null leaves the slide naming a file that
 * has no row.
 */
const add = (fileId: string, file: Partial<FileRow> | null = { localPath: '/here' }) => {
  if (file) rig.addFile(fileId, 'video', { filename: `${fileId}.mp4`, ...file });
  return rig.playlists.addSlide({ playlistId, layers: { visual: { kind: 'video', file_id: fileId } } }).id;
};
const song = { songId: 'grace', arrangement: { items: [], groups: {}, stems: {}, master: 1 } };
/**
 * Forced unless told otherwise, so most tests look at the disk itself and not at what was stored.
 */
const check = (force = true) => issues.validatePlaylist(playlistId, force);
const stored = () => rig.playlists.getSlides(playlistId).map(({ availabilityStatus }) => availabilityStatus);

describe('a check of a playlist', () => {
  // Each row gives the file's state, then the status and the reason that the slide must get. The
  // null row stands for a file that no row describes.
  it.each<[string, Partial<FileRow> | null, string, string]>([
    ['never came', null, 'missing', 'Content not downloaded'],
    ['failed to come', { status: 'failed', localPath: '/gone' }, 'missing', 'Content not downloaded'],
    ['has gone from the disk', { localPath: '/gone' }, 'missing', 'File not found on disk'],
    ['was withdrawn', { contentRemovedAt: 5, localPath: '/here' }, 'content_removed', 'File no longer available'],
    [
      'lies on an unplugged drive',
      { accessType: 'user_media', localPath: '/gone' },
      'missing_local',
      "Can't open this file",
    ],
    ['left My Media', { accessType: 'user_media', status: 'removed' }, 'missing_local', 'User media removed'],
  ])('finds a file that %s', (_, file, status, reason) => {
    const slideId = add('film', file);
    // Without a row there is no file name to show, so the title falls back to the general word.
    const title = file ? 'film.mp4' : 'Unknown';
    expect(check()).toEqual({
      valid: false,
      issues: [
        { slideId, position: 0, title, status, reason, cloudBacked: false, refindable: reason.startsWith("Can't") },
      ],
    });
    // The unforced check right after it answers from the stored statuses, and must say the same as
    // the look at the disk.
    expect(check(false)).toEqual(check());
    expect(stored()).toEqual([status]);
  });

  it('finds nothing wrong with what is here, on its way, or plays no file', () => {
    add('film');
    for (const status of ['pending', 'downloading', 'paused'] as const) add(status, { status });
    rig.addCards('Card', 'Show', ' Slide');
    // The song is here although the file that its slide names has no row: having the song is
    // enough.
    songsHere = ['grace'];
    rig.playlists.addSlide({ playlistId, layers: { song: { ...song, fileId: 'elsewhere' } } });
    check();
    for (const { id } of rig.playlists.getSlides(playlistId)) rig.playlists.updateAvailability(id, 'removed');
    // The four films and the song make five. The cards were marked too, but they play no file and
    // are left out.
    expect(check(false).issues).toHaveLength(5);
    // A forced check doesn't trust the marks set above: it finds everything playable and writes
    // 'available' back.
    expect(check()).toEqual({ valid: true, issues: [] });
    expect(new Set(stored())).toEqual(new Set(['available']));

    // With the song gone, the slide is judged by the file it names, which has no row.
    songsHere = [];
    expect(check().issues).toMatchObject([{ status: 'missing', reason: 'Content not downloaded' }]);
  });

  it('finds a song whose package is damaged, which is fetched again', async () => {
    rig.addFile('pack', 'multitrack', { filename: 'grace-standard.zip', localPath: '/damaged' });
    rig.playlists.addSlide({ playlistId, layers: { song: { ...song, fileId: 'pack' } } });
    expect(check().issues).toMatchObject([{ status: 'missing', reason: 'File not found on disk' }]);
    await issues.downloadMissing(playlistId);
    expect(asked).toContainEqual(['requeue', ['pack']]);
    // It has another song in it than the slide plays.
    disk.add('/damaged');
    // The path exists again, so the row is mended to 'completed', but for a song slide that isn't
    // enough while the song itself can't be opened.
    expect([check().valid, rig.files.getById('pack')?.status]).toEqual([false, 'completed']);
    songsHere = ['grace'];
    expect(check().valid).toBe(true);
  });

  it('has files of the operator’s own looked at again, which may hold something else by now', () => {
    add('film');
    add('own', { accessType: 'user_media', localPath: '/here' });
    check();
    // Only the file of the operator's own is handed over, in a single call.
    expect(looked).toEqual([['own']]);
  });

  it('keeps what an earlier one found of a slide that names no file', () => {
    // With no file id there is nothing to look up, so a check can't learn anything new about such
    // a slide.
    const waiting = { visual: { kind: 'image', file_id: null, pending: true } };
    const words = ['media_expired', 'content_removed', 'missing_local', 'missing'] as const;
    for (const availabilityStatus of words) rig.playlists.addSlide({ playlistId, layers: waiting, availabilityStatus });
    check();
    // The check was forced, and still none of the four words was replaced.
    expect(stored()).toEqual(words);
  });

  it('looks at the files again after five minutes, and leaves the playlist where it stands in the list', () => {
    add('film');
    const { updatedAt } = rig.playlists.getById(playlistId) ?? {};
    // Moving the clock on first makes sure that a check which touched updatedAt would show in the
    // last comparison.
    rig.time.nowSec += 60;
    expect(check(false).valid).toBe(true);
    disk.clear();
    // At 299 seconds the earlier answer still holds, so the emptied disk goes unnoticed; one
    // second later the limit of 300 is reached and the files are looked at.
    rig.time.nowSec += 299;
    expect(check(false).valid).toBe(true);
    rig.time.nowSec += 1;
    expect(check(false).valid).toBe(false);
    expect(rig.playlists.getById(playlistId)?.updatedAt).toBe(updatedAt);
    expect(() => issues.validatePlaylist('gone', false)).toThrow('Playlist not found');
  });

  it("has a file that has gone fetched again or mended once it is back, but never the operator's own", () => {
    add('film');
    add('own', { accessType: 'user_media', localPath: '/here' });
    // This one failed for a reason of its own and not because it had gone from the disk, so
    // finding its path again must not mend it.
    add('half', { status: 'failed', errorMessage: 'offline', localPath: '/here' });
    const statuses = () => ['film', 'own', 'half'].map((fileId) => rig.files.getById(fileId)?.status);
    disk.clear();
    expect(check().issues).toHaveLength(3);
    // A vanished download is marked as failed with the reason that later allows mending. The
    // operator's own file keeps its status, although its slide is reported.
    expect([statuses(), rig.files.getById('film')?.errorMessage]).toEqual([
      ['failed', 'completed', 'failed'],
      MISSING_FROM_DISK_REASON,
    ]);
    disk.add('/here');
    // What a broken-off download has left plays in no service.
    expect(check().issues).toMatchObject([{ title: 'half.mp4' }]);
    // The film's error is cleared along with its status, while the half download stays failed.
    expect([statuses(), rig.files.getById('film')?.errorMessage]).toEqual([['completed', 'completed', 'failed'], null]);
    expect(rig.log.lines).toMatchObject([{ name: 'playlists.file.healed-on-disk', payload: { fileId: 'film' } }]);
  });
});

it('what lies behind slides is found missing where it belongs', () => {
  const lacking = (fileId: string, file: Partial<FileRow> = { status: 'failed' }) => rig.addFile(fileId, 'image', file);
  for (const fileId of ['hall', 'lake', 'drop', 'bed', 'pad']) lacking(fileId);
  // Its row says nothing of a failure; only the look at the disk shows that it is missing.
  lacking('own', { accessType: 'user_media', localPath: '/gone' });
  lacking('paused', { status: 'paused' });
  lacking('coming', { status: 'pending' });
  // The sound is what this slide plays, which makes the picture something that lies behind it.
  const behindSound = (fileId: string) =>
    rig.playlists.addSlide({
      playlistId,
      layers: { visual: { kind: 'image', file_id: fileId }, audio: { primary: { source: 'file', file_id: 'sound' } } },
    }).id;
  const sounds = ['hall', 'own', 'paused', 'coming'].map(behindSound);
  // Here the same picture is what the slide plays, so this slide must not turn up in the answer.
  rig.playlists.addSlide({ playlistId, fileId: 'hall' });
  const backdrop = { kind: 'image', file_id: 'drop' };
  const show = rig.playlists.addGroupSlide({ playlistId, backdrop, bed: { source: 'file', file_id: 'bed' } }).id;
  const layers = { song: { ...song, backgroundType: 'image', backgroundId: 'lake' } };
  const fromSlideId = rig.playlists.addSlide({ playlistId, layers }).id;
  const autoPadConfig = JSON.stringify({ background: { type: 'image', file_id: 'pad' } });
  rig.playlists.setTransition({ playlistId, fromSlideId, type: 'auto_pad', autoPadConfig });

  // The first three of the four sounds are listed: a paused picture counts as missing, a pending
  // one doesn't. The song's picture appears among the file ids alone, and the slideshow once in
  // each of its lists.
  expect(issues.getMissingBackgroundIssues(playlistId)).toEqual({
    canDownload: true,
    slideAudioBgSlideIds: sounds.slice(0, 3),
    autoPadBgFromSlideIds: [fromSlideId],
    missingBgFileIds: ['hall', 'own', 'paused', 'lake', 'pad'],
    groupBgSlideIds: [show],
    groupBgFileIds: ['drop', 'bed'],
    groupBgVisualSlideIds: [show],
    groupBgAudioSlideIds: [show],
  } satisfies BackgroundIssues);
  // Looking behind the slides leaves the row of the operator's own file as it was.
  expect(rig.files.getById('own')?.status).toBe('completed');
});

describe('a press on Download', () => {
  const press = () => issues.downloadMissing(playlistId);

  it("fetches what can be fetched, from every source, and never the operator's own files", async () => {
    add('film', { status: 'failed' });
    add('gone', { localPath: '/gone' });
    add('here');
    add('coming', { status: 'downloading' });
    add('own', { accessType: 'user_media', localPath: '/gone' });
    rig.addFile('pack', 'multitrack', { status: 'removed' });
    rig.playlists.addSlide({ playlistId, layers: { song: { ...song, fileId: 'pack' } } });
    // The count isn't the length of the list: it says 8 while six ids are listed, 'pad' being one
    // that two sources gave.
    await expect(press()).resolves.toEqual({
      success: true,
      queuedCount: 8,
      fileIds: ['film', 'gone', 'pack', 'pad', 'track', 'mix'],
    });
    // The hydration is waited for before anything is requeued. The files that are here, arriving
    // or the operator's own are in no request.
    expect(asked).toEqual(['settled', ['requeue', ['film', 'gone', 'pack']]]);
    expect(rig.playlists.getById(playlistId)?.firstDownloadAt).not.toBeNull();
  });

  it('goes on without a source that fails', async () => {
    const fails = () => Promise.reject(new Error('offline'));
    // A rejected promise from three sources at once shows that one failure doesn't keep the others
    // from being tried.
    given = { queueServiceMusic: fails, downloadUserMedia: fails, fetchCloudPlaylist: fails };
    rig.playlists.update(playlistId, { serverId: 'cloud' });
    rig.playlists.updateAvailability(add('unknown', null), 'missing');
    // What is left comes from the two sources that still work.
    await expect(press()).resolves.toMatchObject({ fileIds: ['pad', 'mix'] });
    expect(rig.log.lines.map(({ name }) => name)).toEqual([
      'playlists.download-missing.cloud-failed',
      'playlists.download-missing.service-music-failed',
      'playlists.download-missing.user-media-failed',
    ]);
  });

  it("asks the account's copy for what has no row here, if it still describes the same slide", async () => {
    rig.playlists.update(playlistId, { serverId: 'cloud' });
    const missing = ['a', 'b', 'c'].map((fileId) => add(fileId, null));
    for (const slideId of missing) rig.playlists.updateAvailability(slideId, 'missing');
    // The account's copy below holds this title as the number 2024, which must still count as the
    // same title.
    rig.playlists.updateSlideMeta(missing[1] ?? '', { customTitle: '2024' });
    const autoPadConfig = JSON.stringify({ background: { type: 'image', file_id: 'far' } });
    const show = rig.playlists.addGroupSlide({ playlistId, backdrop: { kind: 'image', file_id: 'drop' } }).id;
    rig.playlists.setTransition({ playlistId, fromSlideId: show, type: 'auto_pad', autoPadConfig });
    const ref = (type: string, file_id: string) => ({ type, file_id });
    // The entries match the slides by position. The third carries a title that the slide here
    // doesn't have, so its file 'z' must not be asked for.
    const slides = [
      { slide_type: 'media', file_reference: ref('store', 'a'), audio_background_ref: ref('user_file', 'x') },
      { slide_type: 'media', custom_title: 2024, file_reference: ref('stock', 'b') },
      { slide_type: 'media', custom_title: 'Another slide', file_reference: ref('store', 'z') },
      { slide_type: 'group', group_background_refs: { visual: ref('store', 'drop') } },
    ].map((entry, position) => ({ ...entry, position }));
    // Position 3 is the slideshow, from which the transition with the pad starts.
    const transitions = [{ from_position: 3, auto_pad_background_ref: ref('stock', 'far') }];
    given = { fetchCloudPlaylist: (serverId) => answer('cloud', serverId, { slides, transitions }) };

    await press();
    // References are sorted by type into one request per source, whatever slot they fill. The
    // first slide appears twice, for its film and for the sound behind it.
    expect(asked).toEqual([
      'settled',
      ['cloud', 'cloud'],
      [
        'store',
        [
          { slideId: missing[0], slot: 'primary', fileRef: ref('store', 'a') },
          { slideId: show, slot: 'group_background:visual', fileRef: ref('store', 'drop') },
        ],
      ],
      [
        'stock',
        [
          { slideId: missing[1], slot: 'primary', fileRef: ref('stock', 'b') },
          { slideId: show, slot: 'auto_pad_background', fileRef: ref('stock', 'far') },
        ],
      ],
      ['own', [{ slideId: missing[0], slot: 'audio_background', fileRef: ref('user_file', 'x') }], []],
    ]);
  });
});
