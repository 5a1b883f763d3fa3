/*
 * Builds example store data and the replies that serve it. Several builders fill an object with
 * plain defaults and lay the caller's fields over it last, so a caller names just what matters to
 * it. `selling` joins them into one table: it lists the given products, finds one by id or makes
 * up a default for an unknown id, grants access to their files, and reports every file asked about
 * as not downloaded.
 */
import type {
  ItemAccess,
  StoreDetail,
  StoreFile,
  StoreProduct,
  StoreProductDetail,
} from '../../../../../shared/ipc/catalogue';
import type { FileDownloadStatus } from '../../../../../shared/ipc/downloads';
import type { Answers } from '../../../testing/test-bridge';

/**
 * The category goes into the id, so equal titles in two categories stay apart. 'season' with 'All
 * year' gives `season-all year`: lower case, with the space kept.
 */
const values = (category: string, titles: readonly string[]) =>
  titles.map((title) => ({ id: `${category}-${title}`.toLowerCase(), title }));

export const store: StoreDetail = {
  id: 'store_lumaret',
  title: 'Lumaret Songs',
  description: 'Hymns and songs with every part on its own fader.',
  thumbnail: null,
  defaultSort: 'az',
  sortOptions: [],
  categories: [
    {
      id: 'season',
      title: 'Season',
      values: values('season', ['Advent', 'Christmas', 'Easter', 'Harvest', 'All year']),
    },
    {
      id: 'theme',
      title: 'Theme',
      values: values('theme', [
        'Assurance',
        'Communion',
        'Confession',
        'Creation',
        'Evening',
        'Guidance',
        'Praise',
        'Thanksgiving',
        'Unity',
      ]),
    },
  ],
};

/**
 * The short form of a product, as it stands in a list. `selling` derives it from the full product,
 * so the row and the opened panel agree on title and thumbnail.
 */
export const listed = (id: string, more: Partial<StoreProduct> = {}): StoreProduct => ({
  id,
  title: id,
  thumbnail: null,
  datePublished: null,
  ...more,
});

/**
 * The overrides are loosely typed, so a misspelt field isn't caught here. They replace whole
 * values: passing `media: { type: 'document' }` leaves no duration or resolution behind.
 */
export const storeFile = (id: string, file: Readonly<Record<string, unknown>> = {}): StoreFile => ({
  id,
  title: id,
  filename: `${id}.mp4`,
  extension: 'mp4',
  size: { bytes: 31e6, formatted: null },
  media: { type: 'video', duration: { seconds: 300, formatted: '5m' }, resolution: '1080p' },
  ...file,
});

/**
 * The id doubles as the title unless one is given. A list that is passed replaces the default list
 * and isn't added to it, so `specifications: []` also removes the `Key` entry.
 */
export const product = (id: string, more: Partial<StoreProductDetail> = {}): StoreProductDetail => ({
  id,
  title: id,
  description: '',
  thumbnail: null,
  variants: [],
  files: [],
  previewVideos: [],
  specifications: [{ heading: 'Key', value: 'D' }],
  ...more,
});

/** A version of a song, with its package. */
export const look = (id: string, title: string): StoreProductDetail['variants'][number] => ({
  id,
  title,
  description: '',
  files: [
    storeFile(`${id}-package`, {
      filename: `${id}-standard.zip`,
      extension: 'zip',
      media: { type: 'other', duration: { seconds: 242 } },
    }),
    storeFile(`${id}-extras`, { filename: `${id}-full.zip`, extension: 'zip' }),
    storeFile(`${id}-video`),
  ],
  previewVideos: [{ endpoint: `/preview/${id}`, posterUrl: null }],
  specifications: [],
});

/** Leave to stream and to keep these files. */
export const access = (fileIds: readonly string[], more: Partial<ItemAccess> = {}): ItemAccess => ({
  has_access: true,
  access: { type: 'subscription' },
  files: fileIds.map((id) => ({
    id,
    access: { permissions: ['stream', 'download'], endpoints: { stream: `/stream/${id}` }, endpoints_expire: 900 },
  })),
  reason: null,
  ...more,
});

/**
 * `isDownloaded` follows from the status: 'completed' gives true, anything else, null included,
 * gives false. A value in `more` still overrides it.
 */
export const fileStatus = (
  status: FileDownloadStatus['status'],
  more: Partial<FileDownloadStatus> = {},
): FileDownloadStatus => ({
  status,
  isDownloaded: status === 'completed',
  progress: 0,
  localPath: null,
  previewLocalPath: null,
  ...more,
});

/**
 * `as const` keeps `ok` as the literal `true` instead of `boolean`, so callers can tell a success
 * from a failure by that field.
 */
export const ok = <Data>(data: Data) => ({ ok: true, data }) as const;

/** A service that sells these products, to a computer that holds nothing. */
export const selling = (...products: readonly StoreProductDetail[]): Answers => ({
  'catalogue:get-store': () => ok(store),
  'catalogue:list-products': () =>
    ok({
      products: products.map(({ id, title, thumbnail }) => listed(id, { title, thumbnail })),
      hasMore: false,
      cursor: null,
    }),
  'catalogue:get-product': ({ productId }) => ok(products.find(({ id }) => id === productId) ?? product(productId)),
  'catalogue:get-item-access': (itemId) =>
    ok(access([`${itemId}-package`, ...products.flatMap(({ files }) => files.map(({ id }) => String(id)))])),
  'dm:get-products-status': () => ({}),
  'dm:check-files-status': (fileIds) => Object.fromEntries(fileIds.map((id) => [id, fileStatus(null)])),
  'song-upgrades:state': () => ({ kind: 'unavailable' }),
  'store:get': () => undefined,
});
