/*
 * Compares the validation of a stored playlist of about a thousand slides with a single joined
 * query over the same slides. The validation is the real one on the real repositories, while what
 * it asks of its surroundings is answered by fixed functions. Both sides read the same database,
 * so the query serves as the measure for the validation.
 */
import { existsSync } from 'node:fs';
import { createShapeRepair } from '../src/main/cloud/link/repair-shapes';
import { createFileRepository } from '../src/main/db/files/file-repository';
import { createValidation } from '../src/main/playlists/issues/validate-playlist';
import { editedDocument } from '../src/main/playlists/save/edited-document';
import { silentLog } from '../src/shared/log';
import { compare } from './compare';
import { storedPlaylist } from './support/stored-playlist';

// A long playlist checked for media that aren't on the disk, each slide with a file of its own, against one statement that
// reads its slides with their files.
const { sqlite, ports, repository: playlists, playlistId } = storedPlaylist(1000);
// The stored playlist gives all files one path. This makes them differ: file 7 gets /media/file 7.
sqlite.exec("UPDATE files SET local_path = '/media/' || file_id");

const ground = { playlists, transact: ports.db.transaction, log: silentLog };
const shapes = createShapeRepair({ ...ground, editDocument: editedDocument });
const validate = createValidation({
  ...ground,
  files: createFileRepository(ports),
  clock: () => 1_700_000_000,
  lookAgain: () => undefined,
  // Looks for this very module, which exists: each question costs a real look at the disk, yet no
  // file is found missing.
  fileExists: () => existsSync(import.meta.filename),
  holdsSong: () => true,
  songs: { openViews: () => () => null },
  openSongs: () => () => null,
  repairSlideShapesOf: shapes.repairSlideShapes,
});
/**
 * Prepared once, outside what is measured. The left join keeps slides that have no file.
 */
const joined = sqlite.prepare(`
  SELECT slide.id, slide.position, slide.custom_title, slide.availability_status, slide.layers, file.file_id, file.status,
    file.local_path, file.access_type, file.content_removed_at
  FROM playlist_slides AS slide LEFT JOIN files AS file ON file.file_id = slide.primary_file_id
  WHERE slide.playlist_id = ? ORDER BY slide.position`);

compare(
  'validate',
  () => validate(playlistId, true),
  () => joined.all(playlistId),
);
