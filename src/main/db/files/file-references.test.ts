/*
 * Stores slides and connectors through the playlist repository and checks which places
 * `slideFileReferences` finds for one file id. The cases cover a slide's own slots, its song and
 * an automatic pad, and also documents that must give nothing. The last test asks SQLite for its
 * query plans, so that a lookup that reads a whole table fails here.
 */
import { beforeEach, expect, it } from 'vitest';
import type { SlideDocument } from '../../../shared/slides/document';
import type { Db } from '../db';
import { createPlaylistRepository } from '../playlists/playlist-repository';
import { createSlideReads } from '../slides/slide-reads';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';
import { slideFileReferences } from './file-references';

let database: TestDatabase;
beforeEach(() => {
  database = openTestDatabase();
  // One id begins the other, so a search that compares less than the whole id would find too much.
  database.sqlite.exec("INSERT INTO files (file_id, product_id) VALUES ('photo', 'p'), ('photo 2', 'p')");
});

/**
 * A song without this counts as unreadable, and then even its `fileId` is not reported.
 */
const arrangement = { items: [], groups: {}, stems: {}, master: 1 };

// The slots are listed in the order of the answer: the slide's column, the slots of its document,
// then the song's download. One picture gives two, because adding the slide also fills
// `primary_file_id`.
it.each<[string, SlideDocument, string[]]>([
  ['its picture', { visual: { kind: 'image', file_id: 'photo' } }, ['slide primary_file_id', 'slide visual.file_id']],
  [
    "a slideshow's backdrop and bed",
    {
      visual: { kind: 'children', backdrop: { kind: 'image', file_id: 'photo' } },
      audio: { background: { source: 'file', file_id: 'photo' } },
    },
    ['slide visual.backdrop.file_id', 'slide audio.background.file_id'],
  ],
  [
    "a song's background and download",
    { song: { songId: 's', fileId: 'photo', arrangement, backgroundType: 'image', backgroundId: 'photo' } },
    ['song song.backgroundId', 'package song.fileId'],
  ],
  [
    'a song that is still to come',
    { song: { songId: 'photo', fileId: 'photo', arrangement } },
    ['package song.fileId', 'package song.songId'],
  ],
  ['a song that can not be read', { song: { songId: 's', fileId: 'photo' } }, []],
  ['another file with a longer id', { visual: { kind: 'image', file_id: 'photo 2' } }, []],
  ['words', { text: { text_content: 'photo' } }, []],
])('finds a file named by %s', (_, layers, named) => {
  const repository = createPlaylistRepository(database.ports);
  const playlistId = repository.create({ title: 'Sunday' }).id;
  const slideId = repository.addSlide({ playlistId, layers }).id;
  const references = slideFileReferences(database.db, 'photo');
  expect(references.map(({ kind, slot }) => `${kind} ${slot}`)).toEqual(named);
  // Compares each reference with itself under the expected ids, which holds only if it had them
  // already.
  expect(references).toEqual(references.map((reference) => ({ ...reference, slideId, playlistId })));
});

// A colour's leftover file counts. The text that breaks off must give nothing instead of a JSON
// error, and a crossfade's config is not looked at.
it.each([
  ['auto_pad', '{"background": {"type": "color", "file_id": "photo"}}', 1],
  ['auto_pad', '{"background": {', 0],
  ['crossfade', '{"background": {"type": "image", "file_id": "photo"}}', 0],
] as const)('reads the backdrop of a connector: %s with %s', (type, autoPadConfig, count) => {
  const repository = createPlaylistRepository(database.ports);
  const playlistId = repository.create({ title: 'Sunday' }).id;
  const slideId = repository.addSlide({ playlistId }).id;
  repository.setTransition({ playlistId, fromSlideId: slideId, type, autoPadConfig });
  const reference = { slideId, playlistId, kind: 'transition', slot: 'transition.auto_pad.background.file_id' };
  expect(slideFileReferences(database.db, 'photo')).toEqual(Array.from({ length: count }, () => reference));
});

it('finds them by indexes, however many slides there are', () => {
  const { db, sqlite } = database;
  const asked: string[] = [];
  // Notes the SQL of each statement on its way to the real connection.
  const listening: Db = {
    ...db,
    statement(sql) {
      asked.push(sql);
      return db.statement(sql);
    },
  };
  slideFileReferences(listening, 'photo');
  createSlideReads(listening).getSongSlides('song');
  // With `?` renamed, the one record fits all the statements. Its value doesn't matter, since the
  // plan is explained and the query not run.
  const steps = asked.flatMap((sql) =>
    sqlite
      .prepare<[object], { detail: string }>(`EXPLAIN QUERY PLAN ${sql.replace('?', '@fileId')}`)
      .all({ fileId: '' }),
  );
  // Two statements for the references and one for the song's slides. Without this count, an empty
  // list would pass the check below.
  expect(asked).toHaveLength(3);
  expect(steps.filter(({ detail }) => detail.startsWith('SCAN'))).toEqual([]);
});
