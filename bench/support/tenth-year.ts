/*
 * Builds a large profile on disk: settings with a signed-in customer, a database, and small files
 * in place of the media. Songs, store pictures, films and own pictures come first, since the
 * playlists are made of the ids that adding them gives back. All rows are written in one
 * transaction through the application's own repositories. Everything is numbered and picked by
 * remainder, so that apart from random ids and the expiry of the sign-in, each run makes the same
 * content.
 */
import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from '../../src/main/db/connection';
import { runDatabaseGate } from '../../src/main/db/gate/database-gate';
import type { SlideContent } from '../../src/main/db/slides/add-slides';
import { composeRepositories, type Repositories } from '../../src/main/shell/compose/application/repositories';
import { soundFileOf, stemsFolderIn } from '../../src/main/song-packages/package-folder';
import { songDocument } from '../../src/main/songs/slides/song-document';
import { silentLog } from '../../src/shared/log';
import { LEGACY_DB_FILENAME, NEW_DB_FILENAME, PROFILE_SETTINGS_FILENAME } from '../../src/shared/profile-names';
import type { SlideDocument } from '../../src/shared/slides/document';
import { normalise } from '../../src/shared/slides/normalise';
import { fullBandSong } from '../../src/shared/songs/package/fixtures/full-band';
import { MANIFEST, packMembership } from '../../src/shared/songs/package/pack-membership';
import { naturalContent } from '../../src/shared/songs/slide/natural-content';

/** What a church has in its tenth year. */
const SONGS = 300;
/**
 * The songs numbered 0 to 59 get their stems as well, and with them a second file row.
 */
const SONGS_IN_FULL = 60;
const ITEMS = 25;
/**
 * 25 items with 40 pictures each make 1000 pictures.
 */
const PICTURES_EACH = 40;
const FILMS = 340;
const OWN_PICTURES = 300;
const PLAYLISTS = 300;
/**
 * Spread over 300 playlists this is 333.3 each. The loop that adds them runs while place is below
 * that, from 0 to 333, so a playlist gets 334 slides and all of them together 100,200.
 */
const SLIDES = 100_000;

/** Their ids, as the application knows them. */
export interface TenthYear {
  readonly songs: readonly string[];
  /** The pictures of each item of the store's. */
  readonly items: readonly (readonly string[])[];
  readonly films: readonly string[];
  readonly ownPictures: readonly string[];
  readonly playlists: readonly string[];
}

/** Makes the profile of such a church, with a customer signed in. */
export function makeTenthYear(profile: string): TenthYear {
  // The session lasts for another 24 hours, counted from the moment the profile is made.
  const auth = { accessToken: 'access', refreshToken: 'refresh', expiresAt: Date.now() + 86_400_000 };
  writeFileSync(join(profile, PROFILE_SETTINGS_FILENAME), JSON.stringify({ auth, 'songs.downloads': 'full' }));
  const targetPath = join(profile, NEW_DB_FILENAME);
  // The gate has to be through with the database file before a connection is opened on it.
  runDatabaseGate({ targetPath, legacyPath: join(profile, LEGACY_DB_FILENAME), appVersion: '1.0.0', log: silentLog });
  const connection = openDatabase(targetPath, silentLog, ({ reason }) => {
    throw new Error(reason);
  });
  const repositories = composeRepositories(connection, silentLog, () => undefined);
  try {
    // One transaction for everything: with a commit for each row, SQLite would take far longer
    // over so many. If anything throws, the rows are rolled back, but files already written stay
    // in the profile.
    return connection.db.transaction(() => {
      const files = addFiles(repositories, join(profile, 'downloads'));
      return { ...files, playlists: addPlaylists(repositories, files) };
    });
  } finally {
    connection.close();
  }
}

type Files = Omit<TenthYear, 'playlists'>;

function addFiles(repositories: Repositories, folder: string): Files {
  // Throws if the folder is there already, so a profile can be filled only once.
  mkdirSync(folder);
  const { files, userMedia } = repositories;
  // Adds the row of a finished download and answers its id. Without a path of its own the file is
  // also written here, with its id as content; a song gives the folder that was laid out for it
  // before.
  const add = (fileId: string, productId: string, mediaType: string, extension: string, localPath = '') => {
    const filename = `${fileId}.${extension}`;
    const path = localPath || join(folder, filename);
    if (localPath === '') writeFileSync(path, fileId);
    const item = { productId, variantId: `var_${productId}`, productTitle: `The ${productId}` };
    const kind = { mediaType, extension, filename, durationSeconds: mediaType === 'image' ? null : 200 };
    files.add({ ...item, ...kind, fileId, localPath: path, accessType: 'store', status: 'completed', fileSize: 1 });
    return fileId;
  };
  const songs = numbered(SONGS, (song) => {
    const productId = `song${song}`;
    const localPath = landSong(folder, productId, song < SONGS_IN_FULL);
    if (song < SONGS_IN_FULL) {
      // Both rows belong to the same product, but only the standard one is returned, so playlists
      // refer to that one.
      add(`${productId}-full`, productId, 'multitrack-stems', 'zip', stemsFolderIn(localPath));
    }
    const fileId = add(`${productId}-standard`, productId, 'multitrack', 'zip', localPath);
    const content = naturalContent(fullBandSong, randomUUID);
    repositories.arrangements.create({ songId: productId, fileId, name: 'As recorded', content });
    return fileId;
  });
  const items = numbered(ITEMS, (item) =>
    numbered(PICTURES_EACH, (picture) => add(`item${item}_${picture}`, `item${item}`, 'image', 'jpg')),
  );
  const films = numbered(FILMS, (film) => add(`film${film}`, `film${film}`, 'video', 'mp4'));
  // Brings everything to one shape, a list of file ids for each item: 300 songs and 340 films with
  // one id each, and 25 items with 40. The running index names the thumbnails, from 0.png to
  // 664.png.
  for (const [index, fileIds] of [...songs.map((id) => [id]), ...items, ...films.map((id) => [id])].entries()) {
    // The product is read back from the row of the item's first file. The fallbacks only satisfy
    // the types, as each list has at least one id and its row has just been added.
    describeItem(repositories, files.getById(fileIds[0] ?? '')?.productId ?? '', fileIds, join(folder, `${index}.png`));
  }
  const ownPictures = numbered(OWN_PICTURES, (picture) => {
    const filename = `own${picture}.jpg`;
    const localPath = join(folder, filename);
    writeFileSync(localPath, filename);
    return userMedia.add({ localPath, filename, extension: 'jpg', mediaType: 'image', fileSize: 1 }).fileId;
  });
  return { songs, items, films, ownPictures };
}

/** What the store has told of an item that was fetched. */
function describeItem(
  { access, catalogueCache, imageCache }: Repositories,
  productId: string,
  fileIds: readonly string[],
  picture: string,
): void {
  const item = { productId, variantId: `var_${productId}`, thumbnailUrl: `https://pictures.example/${productId}` };
  const files = fileIds.map((id) => ({ id, filename: `${id}.bin`, size: { bytes: 1 }, media: { type: 'image' } }));
  // The description comes to 1800 characters, so that the cached details have some weight.
  const detailJson = JSON.stringify({ title: productId, description: 'For your service. '.repeat(100), files });
  access.upsert({ ...item, productTitle: `The ${productId}`, totalFiles: fileIds.length });
  // Comes after the files and the access row have been added, as it is worked out for the item
  // they belong to.
  access.recalculateDownloadStatus(productId, item.variantId);
  catalogueCache.upsertItem({ ...item, detailJson });
  writeFileSync(picture, productId);
  // The cache is keyed by the same address that the item carries as its thumbnail.
  imageCache.setCached(item.thumbnailUrl, picture, 1);
}

/** Answers its folder. */
function landSong(folder: string, songId: string, isInFull: boolean): string {
  const package_ = join(folder, songId);
  const { standard, full } = packMembership(fullBandSong);
  // Makes the package folder on the way, so this has to come before the manifest is written into
  // it.
  mkdirSync(stemsFolderIn(package_), { recursive: true });
  writeFileSync(join(package_, MANIFEST), JSON.stringify({ ...fullBandSong, id: songId, title: songId }));
  // The manifest is a member of the standard pack too. It is left out here, or its own name would
  // overwrite the song written above.
  for (const sound of standard) if (sound !== MANIFEST) writeFileSync(join(package_, soundFileOf(sound)), sound);
  for (const stem of isInFull ? full : []) writeFileSync(join(stemsFolderIn(package_), soundFileOf(stem)), stem);
  return package_;
}

/** Each has slides of all kinds; a tenth of them are songs, with a pad after each. */
function addPlaylists({ playlists }: Repositories, { songs, items, films, ownPictures }: Files): string[] {
  const pictures = items.flat();
  // Ten makers, chosen by the slide's place: a song, a film, an own picture, a text, and six times
  // a picture from the store. Places 0, 10, 20 and so on are therefore songs.
  const contents: readonly ((slide: number) => SlideContent)[] = [
    (slide) => ({ layers: songSlide(pick(songs, slide)) }),
    (slide) => ({ fileId: pick(films, slide) }),
    (slide) => ({ fileId: pick(ownPictures, slide) }),
    (slide) => ({ layers: normalise({ text: { text_content: `Notice ${slide}` } }) }),
    ...numbered(6, () => (slide: number) => ({ fileId: pick(pictures, slide) })),
  ];
  return numbered(PLAYLISTS, (playlist) => {
    const { id: playlistId } = playlists.create({ title: `Sunday ${playlist}` });
    playlists.markFirstDownload(playlistId);
    playlists.addSlides(playlistId, (add) => {
      for (let place = 0; place < SLIDES / PLAYLISTS; place += 1) {
        // The kind depends on the place alone, but which song or picture it is moves on by seven
        // with each playlist: the first slide is song 0 in playlist 0, song 7 in playlist 1 and
        // song 14 in playlist 2.
        const { id, layers } = add(pick(contents, place)(place + playlist * 7));
        // Whether it is a song is read from the layers that came back, and the transition needs
        // the id of a slide that exists.
        if (layers.song) playlists.setTransition({ playlistId, fromSlideId: id, type: 'auto_pad', autoPadConfig: PAD });
      }
    });
    return playlistId;
  });
}

const PAD = JSON.stringify({ level: 1, background: { type: 'color', color: '#102030' } });

function songSlide(fileId: string): SlideDocument {
  const source = { sourceId: null, sourceRevision: null, sourceName: null, basedOn: null };
  // The product's id is the file's without its ending: song12-standard belongs to song12.
  const songId = fileId.replace('-standard', '');
  return songDocument({ ...naturalContent(fullBandSong, randomUUID), ...source, songId, fileId });
}

const numbered = <Item>(count: number, make: (number: number) => Item): Item[] =>
  Array.from({ length: count }, (_, number) => make(number));

/**
 * Goes round the list: number 305 among 300 songs gives the one at index 5. With an empty list the
 * remainder is NaN, nothing is found, and it throws.
 */
function pick<Item>(items: readonly Item[], number: number): Item {
  const item = items[number % items.length];
  if (item === undefined) throw new Error('Nothing to pick from');
  return item;
}
