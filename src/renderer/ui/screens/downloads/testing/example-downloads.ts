/*
 * Builds example rows and bridge answers for tests of the downloads screen. Each builder fills in
 * a complete record from a name or an id and spreads the given facts last, so a test spells out
 * just what matters to it. The builders for files rest on one another, and the answers at the end
 * describe a quiet computer that a test can override channel by channel.
 */
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { FileDecoration } from '../../../../../shared/ipc/downloads';
import type { SongArrangementChoice, SongArrangements } from '../../../../../shared/ipc/songs';
import type { MyMediaHeldItem } from '../../../../../shared/ipc/user-media';
import type { Answers } from '../../../testing/test-bridge';
import { allDownloads, downloadedFile } from '../../../window/downloads/testing/downloaded-file';

/**
 * Facts replace defaults field by field. A field given as undefined also replaces its default, so
 * leave it out to keep the default.
 */
type Facts = Partial<DownloadedFile>;

/** A file that is here, of a product of its own. */
export const held = (id: string, facts: Facts = {}): DownloadedFile =>
  downloadedFile({
    file_id: id,
    product_id: id,
    product_title: id,
    filename: id,
    extension: 'mp4',
    media_type: 'video',
    access_type: 'store',
    status: 'completed',
    local_path: `/downloads/${id}`,
    file_size: 10e6,
    completed_at: 1000,
    ...facts,
  });

/** The package of a multitrack song, in one of its looks. */
export const song = (title: string, facts: Facts = {}): DownloadedFile =>
  held(`${title}-standard`, {
    product_id: title,
    variant_id: 'night',
    product_title: title,
    extension: 'zip',
    media_type: 'multitrack',
    file_size: 40e6,
    ...facts,
  });

/** The stems of its Full mix. */
export const stems = (title: string, facts: Facts = {}): DownloadedFile =>
  song(title, { file_id: `${title}-full`, media_type: 'multitrack-stems', file_size: 360e6, ...facts });

/**
 * The id gets a prefix, the title doesn't, and the category travels as the variant. stock('rain',
 * 'nature') has the file and product id "stock_rain", the title "rain" and the variant "nature".
 */
export const stock = (id: string, category: string, facts: Facts = {}): DownloadedFile =>
  held(`stock_${id}`, {
    product_id: `stock_${id}`,
    product_title: id,
    variant_id: category,
    access_type: 'stock',
    ...facts,
  });

/** Media that came with a playlist of the account. */
export const upload = (id: string, facts: Facts = {}): DownloadedFile =>
  held(id, { access_type: 'user_media', source_playlist_id: 'carols', user_media: true, ...facts });

/**
 * The name doubles as the id, so two arrangements of one song need different names or an id among
 * their facts.
 */
export const arrangement = (name: string, facts: Partial<SongArrangementChoice> = {}): SongArrangementChoice => ({
  id: name,
  name,
  lastUsedAt: null,
  durationSec: 242,
  keyOffset: 0,
  background: null,
  fullMixer: false,
  fullMixerWithoutFullMix: false,
  ...facts,
});

/**
 * The song id is the title, as is the product id that the song builder sets, so the same title
 * given to both makes them belong together. With no arrangements passed the list is empty, not
 * null.
 */
export const arranged = (title: string, ...arrangements: readonly SongArrangementChoice[]): SongArrangements => ({
  songId: title,
  title,
  author: 'Ruth Ellwood',
  ccli: null,
  copyright: null,
  key: 'D',
  offersFullMixer: true,
  arrangements,
});

/**
 * The file id is the name with a prefix: myMedia('intro') has the id "user_intro" and the path
 * "/media/intro". It starts out with its copy kept and no playback fault.
 */
export const myMedia = (name: string, facts: Partial<MyMediaHeldItem> = {}): MyMediaHeldItem => ({
  fileId: `user_${name}`,
  keptCopy: true,
  name,
  mediaType: 'video',
  addedAt: 1000,
  thumbnailPath: null,
  localPath: `/media/${name}`,
  contentHash: null,
  durationSeconds: 200,
  extension: 'mov',
  inAppBytes: 7.4e6,
  playbackFault: null,
  ...facts,
});

/**
 * The library looks decorations up by file id, so this has to be the id of the file and not its
 * title: "stock_rain" for the example above. What isn't given is null.
 */
export const decoration = (fileId: string, facts: Partial<FileDecoration>): FileDecoration => ({
  fileId,
  playlistTitle: null,
  thumbnailUrl: null,
  thumbnailLocal: null,
  musicKey: null,
  ...facts,
});

/** A computer that holds these files, and a service that has nothing to add. */
export const holding = (...completed: readonly DownloadedFile[]): Answers => ({
  'dm:get-all-downloads': () => allDownloads({ completed }),
  'dm:get-decorations': () => [],
  'user-media:held': () => [],
  'user-media:originals-gone': () => [],
  'store:get': () => undefined,
  'store:set': () => undefined,
  'catalogue:stock-feed': () => ({ ok: true, data: null }),
  'library:get-cached-item-details': () => ({ success: false, error: 'Not cached' }),
  'content:fetch': () => null,
  'songs:arrangements': () => null,
  'song-upgrades:candidates': () => [],
  'song-upgrades:under-way': () => 0,
  'song-upgrades:state': () => ({ kind: 'unavailable' }),
  'full-mix:state': () => ({ kind: 'notHere' }),
});
