/*
 * Checks what becomes of files, and of what names them, when old ids are mapped to new ones. The
 * applier works on the rig together with the arrangement, upgrade, playback and catalogue
 * repositories, and the cases read the result back through these or by plain SQL. `hold` gives a
 * file a path made from its first id, so after a move the path tells whose content was kept. The
 * returned summary is checked beside the stored state, as the two have to agree.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { createCatalogueCacheRepository } from '../../db/caches/catalogue-cache-repository';
import { createPlaybackStateRepository } from '../../db/playback/playback-state-repository';
import type { FileRow } from '../../db/schema';
import { createArrangementRepository } from '../../db/songs/arrangement-repository';
import { createSongUpgradeRepository } from '../../db/songs/song-upgrade-repository';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { type ApplyFileAliases, createSlideAliasApplier } from './apply-file-aliases';
import { createReferenceMove } from './move-references';
import { createRowMove } from './move-row';

let rig: PlaylistRig;
let playlistId: string;
let apply: ApplyFileAliases;
let others: ReturnType<typeof repositories>;
const repositories = ({ ports }: PlaylistRig) => ({
  arrangements: createArrangementRepository(ports),
  songUpgrades: createSongUpgradeRepository(ports),
  playbackState: createPlaybackStateRepository(ports),
  catalogueCache: createCatalogueCacheRepository(ports),
});
beforeEach(() => {
  rig = createPlaylistRig();
  playlistId = rig.playlistId;
  others = repositories(rig);
  apply = createSlideAliasApplier({
    ...rig,
    ...others,
    moveRow: createRowMove(rig.files),
    moveReferences: createReferenceMove({ ...rig, ...others }),
    // SQLite then checks foreign keys at the commit instead of at each statement, so a file's id
    // can change before the rows that point to it. The setting ends with the transaction, so
    // making it once here wouldn't last.
    deferForeignKeys: () => void rig.sqlite.pragma('defer_foreign_keys = ON'),
  });
});
const hold = (fileId: string, file: Partial<FileRow> = {}) =>
  rig.addFile(fileId, 'video', { localPath: `/${fileId}`, ...file });
const play = (fileId: string) => rig.playlists.addSlide({ playlistId, fileId }).id;
const played = () =>
  rig.playlists.getSlides(playlistId).map((slide) => [slide.primaryFileId, slide.availabilityStatus]);
const heldIds = () => rig.sqlite.prepare('SELECT file_id FROM files ORDER BY file_id').pluck().all();

describe('a replaced file', () => {
  // The columns are the old file, the new file, the path left under the new id, the paths given
  // up, and the slide's availability. While the new file is pending and the old one is here, the
  // old content stays and `/new` is given up; with equal standing the new one wins and `/old`
  // goes. A path that both rows share isn't listed, as the remaining row still needs it.
  it.each<[string, Partial<FileRow> | null, Partial<FileRow> | null, string | null, string[], string]>([
    ['takes the new id', {}, null, '/old', [], 'available'],
    ['gives way to one as far along', {}, {}, '/new', ['/old'], 'available'],
    ['stays when the new one is still to come', {}, { status: 'pending' }, '/old', ['/new'], 'available'],
    ['gives way when it never came', { status: 'failed' }, { status: 'paused' }, '/new', ['/old'], 'missing'],
    ['leaves nothing behind that both have', {}, { localPath: '/old' }, '/old', [], 'available'],
  ])('%s, and its slides go along', async (_, old, replacement, path, orphanedPaths, availability) => {
    if (old) hold('old', old);
    const slides = [play('old')];
    // `hold` returns the id, so what is pushed is the id of the new slide. That slide names the
    // new file already, which is why `slidesTouched` stays 1.
    if (replacement) slides.push(hold('new', replacement) && play('new'));
    const summary = await apply({ old: 'new' });
    expect(summary).toMatchObject({
      applied: 1,
      merged: replacement ? 1 : 0,
      slidesTouched: 1,
      orphanedPaths,
      failed: [],
    });
    expect([summary.playlistIds, heldIds(), rig.files.getById('new')?.localPath]).toEqual([
      [playlistId],
      ['new'],
      path,
    ]);
    expect(rig.playlists.getSlides(playlistId).map(({ id }) => id)).toEqual(slides);
    expect(played()[0]).toEqual(['new', availability]);
    // SQLite lists a row here for each broken reference, so an empty answer means that nothing
    // still points to the id that went.
    expect(rig.sqlite.pragma('foreign_key_check')).toEqual([]);
  });

  it('is followed by all that names it', async () => {
    hold('old', { productId: 'item', variantId: 'look' });
    const song = {
      songId: 'grace',
      fileId: 'old',
      arrangement: { items: [], groups: {}, stems: {}, master: 1 },
      backgroundType: 'video',
      backgroundId: 'old',
      later: 1,
    };
    const songSlide = rig.playlists.addSlide({ playlistId, layers: { song } }).id;
    const sound = {
      visual: { kind: 'video', file_id: 'old' },
      audio: { primary: { source: 'file', file_id: 'sound' } },
    };
    const soundSlide = rig.playlists.addSlide({ playlistId, layers: sound }).id;
    const autoPadConfig = JSON.stringify({ level: 1, background: { type: 'video', file_id: 'old' } });
    rig.playlists.setTransition({ playlistId, fromSlideId: songSlide, type: 'auto_pad', autoPadConfig });
    rig.playlists.update(playlistId, { thumbnailFileId: 'old' });
    const content = {
      arrangement: song.arrangement,
      background: { type: 'video', id: 'old' },
      keyOffset: 0,
      tempoPercent: 0,
      capoFret: 0,
      lyrics: { linesPerPage: null, chords: null, musiciansView: null },
    };
    const saved = others.arrangements.create({ songId: 'grace', fileId: 'old', name: 'Band', content });
    // `older` has no alias, and has to stay in the list beside the renamed id.
    others.songUpgrades.request('item', 'look', ['old', 'older'], 5);
    const kept = { id: 's', layers: sound, availabilityStatus: 'available' as const };
    others.songUpgrades.complete('item', 'look', 'old', [kept], 6);
    others.playbackState.upsertPosition('item', 'look', 'old', 30, 60);
    others.catalogueCache.upsertItem({ productId: 'item', variantId: 'look', detailJson: '{"files":[]}' });

    // No file `new` is held, so the old row takes that id and nothing is merged.
    expect(await apply({ old: 'new' })).toMatchObject({
      applied: 1,
      merged: 0,
      slidesTouched: 2,
      playlistIds: [playlistId],
    });
    // Both ids in the song change, while the rest, `later` included, comes back as it was stored.
    expect(rig.playlists.getSlide(songSlide)?.layers.song).toEqual({ ...song, fileId: 'new', backgroundId: 'new' });
    // Its own sound hasn't been replaced.
    expect(rig.playlists.getSlide(soundSlide)).toMatchObject({
      layers: { visual: { file_id: 'new' } },
      availabilityStatus: 'available',
    });
    // Compared as text, so the rest of the config has to return unchanged, down to the order of
    // its fields.
    expect(rig.playlists.getTransitionsByPlaylist(playlistId)).toMatchObject([
      { type: 'auto_pad', autoPadConfig: autoPadConfig.replace('"old"', '"new"') },
    ]);
    expect(rig.playlists.getById(playlistId)?.thumbnailFileId).toBe('new');
    expect(others.arrangements.get(saved.id)).toEqual({
      ...saved,
      fileId: 'new',
      content: { ...content, background: { type: 'video', id: 'new' } },
    });
    expect(others.songUpgrades.get('item', 'look')).toMatchObject({
      packageFileId: 'new',
      videoFileIds: ['new', 'older'],
    });
    expect(others.songUpgrades.keptSlides('item', 'look')).toMatchObject([{ layers: { visual: { file_id: 'new' } } }]);
    expect(others.playbackState.getPosition('item', 'look', 'new')?.position).toBe(30);
    // The cached detail is gone after the move, although its list of files was empty.
    expect(others.catalogueCache.getItemByVariant('item', 'look')?.detail).toBeNull();
  });

  it('that was replaced again ends at the last', async () => {
    for (const fileId of ['a', 'b']) play(hold(fileId));
    // `a` goes through `b` to `c`. No `c` is held, so one of the two rows takes that id and the
    // other is merged into it: 2 applied, 1 merged. The number given for `e` counts neither as
    // applied nor as failed.
    expect(await apply({ a: 'b', b: 'c', c: 'c', d: '', e: 5 })).toMatchObject({ applied: 2, merged: 1, failed: [] });
    expect(played()).toEqual([
      ['c', 'available'],
      ['c', 'available'],
    ]);
  });

  it('that is not here is still named anew', async () => {
    const layers = { visual: { kind: 'video', file_id: 'old' } };
    rig.playlists.addSlide({ playlistId, layers });
    // With no file row to move, the slide's layers are rewritten all the same. The slide is
    // `missing` because no file `new` is here either.
    expect(await apply({ old: 'new' })).toMatchObject({ applied: 1, slidesTouched: 1 });
    expect(rig.playlists.getSlides(playlistId)).toMatchObject([
      { layers: { visual: { file_id: 'new' } }, availabilityStatus: 'missing' },
    ]);
  });
});

it("never touches the operator's own files, nor what lies where another file is kept", async () => {
  hold('own', { accessType: 'user_media' });
  hold('store');
  play('own');
  // The operator's file stands once on the old side and once on the new, and both entries are
  // passed over.
  expect(await apply({ own: 'store', store: 'own' })).toMatchObject({ applied: 0, orphanedPaths: [] });
  expect(heldIds()).toEqual(['own', 'store']);

  hold('copy', { localPath: '/media/song' });
  hold('extras', { localPath: '/media/song/full' });
  hold('original', { accessType: 'user_media', localPath: '/kept', originalPath: '/store' });
  // Both files are merged away, yet neither path may be listed. `/media/song` contains the path of
  // `extras`, so removing it would take that file along, and `/store` is the `originalPath` of the
  // operator's `original`.
  expect(await apply({ copy: 'extras', store: 'extras' })).toMatchObject({ merged: 2, orphanedPaths: [] });
});

it('one file that fails stays as it was, and the others are moved', async () => {
  for (const fileId of ['a', 'b']) play(hold(fileId));
  // Makes the database refuse any update of the row `a`. The trigger's message, `refused`, turns
  // up below as the logged reason.
  rig.sqlite.exec(`
    CREATE TRIGGER refuse BEFORE UPDATE ON files WHEN old.file_id = 'a' BEGIN SELECT raise(ABORT, 'refused'); END`);
  expect(await apply({ a: 'x', b: 'y' })).toMatchObject({ applied: 1, slidesTouched: 1, failed: ['a'] });
  // The slide still names `a`, so the failed entry leaves no slide pointing to an `x` that was
  // never stored.
  expect(played().map(([fileId]) => fileId)).toEqual(['a', 'y']);
  expect(rig.log.lines).toMatchObject([
    { name: 'playlists.aliases.entry-failed', payload: { oldFileId: 'a', newFileId: 'x', reason: 'refused' } },
    { name: 'playlists.aliases.applied', payload: { aliases: 2, rewrote: 1, failed: 1 } },
  ]);
});

// Values that aren't a map of ids, and a file mapped to itself, leave nothing to do, and then not
// even the closing `applied` line is logged.
it.each([null, [], 'a', {}, { a: 'a' }, { a: '' }])('nothing is replaced by %j', async (aliases) => {
  expect(await apply(aliases)).toMatchObject({ applied: 0, failed: [] });
  expect(rig.log.lines).toEqual([]);
});
