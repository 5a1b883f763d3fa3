/*
 * Turns the catalogue's assets, looks and products into the JSON members that the application
 * reads. Products and their looks share one shape, built from their files and short films, while
 * stock items get a flatter one of their own. Addresses, current ids and sizes are asked from the
 * catalogue on each call. Optional values that are unknown are mostly left out rather than sent as
 * null.
 */
import { extname } from 'node:path';
import type { Catalogue } from './catalogue';
import type { Asset, Look, Product, StockItem } from './content';

/**
 * Without the dot: "song.zip" gives "zip", and a name without an extension gives an empty text.
 */
const extensionOf = (filename: string): string => extname(filename).slice(1);

/** A file as an item lists it. Until it is made, nobody knows its size. */
export function fileOnWire(file: Asset, catalogue: Catalogue) {
  const bytes = catalogue.sizeOf(file);
  return {
    id: catalogue.idOf(file),
    title: file.title,
    filename: file.filename,
    extension: extensionOf(file.filename),
    ...(bytes === null ? {} : { size: bytes, size_formatted: formatBytes(bytes) }),
    media: {
      type: file.type,
      ...(file.seconds === undefined
        ? {}
        : { duration: { seconds: file.seconds, formatted: formatSeconds(file.seconds) } }),
      ...(file.resolution === undefined ? {} : { resolution: file.resolution }),
    },
    preview: {
      ...(file.preview ? { endpoint: `/v2/preview/${file.preview.id}` } : {}),
      images: file.poster ? [catalogue.address(file.poster)] : [],
    },
  };
}

/** The short films by which an item shows itself. */
export function mediaOnWire(files: readonly Asset[], catalogue: Catalogue) {
  // flatMap maps and filters in one go: a file that is no video, or has no preview, gives an empty
  // list and disappears.
  return files.flatMap(({ type, preview, poster }) =>
    preview && type === 'video'
      ? [
          {
            type: 'video',
            endpoint: `/v2/preview/${preview.id}`,
            thumbnail_url: poster ? catalogue.address(poster) : null,
          },
        ]
      : [],
  );
}

function lookOnWire({ id, title, description, files, specifications }: Look, catalogue: Catalogue) {
  return {
    id,
    title,
    description,
    specifications,
    files: files.map((file) => fileOnWire(file, catalogue)),
    media: mediaOnWire(files, catalogue),
  };
}

/**
 * A product is itself a look, so it is written like one and then gets its thumbnail and its looks
 * as variants. For a product without looks, variants is an empty list.
 */
export const productOnWire = (product: Product, catalogue: Catalogue) => ({
  ...lookOnWire(product, catalogue),
  thumbnail: catalogue.address(product.thumbnail),
  variants: product.looks.map((look) => lookOnWire(look, catalogue)),
});

/** A stock item or a track of service music as the feeds have it. */
export function stockOnWire(item: StockItem, category: string, catalogue: Catalogue) {
  const { id, title, filename, type, seconds, resolution, poster, preview, updatedAt, key, tags } = item;
  // Null until the file is made; file_size is then missing from the answer.
  const bytes = catalogue.sizeOf(item);
  return {
    id,
    title,
    extension: extensionOf(filename),
    download_url: catalogue.address(item),
    thumbnail_url: poster ? catalogue.address(poster) : null,
    preview_url: preview ? catalogue.address(preview) : null,
    category_id: category,
    media_type: type,
    ...(bytes === null ? {} : { file_size: bytes }),
    ...(seconds === undefined ? {} : { duration_seconds: seconds, duration_formatted: formatSeconds(seconds) }),
    ...(resolution === undefined ? {} : { resolution }),
    ...(key === undefined ? {} : { key }),
    ...(tags === undefined ? {} : { tags }),
    updated_at: updatedAt,
  };
}

function formatSeconds(seconds: number): string {
  // Rounds before splitting, so 59.6 becomes "1m" and never "60s".
  const whole = Math.round(seconds);
  const [minutes, rest] = [Math.floor(whole / 60), whole % 60];
  // Leaves out a zero part, except when nothing else would remain: 125 gives "2m 5s", 120 gives
  // "2m", and 0 gives "0s".
  return [minutes > 0 && `${minutes}m`, (rest > 0 || minutes === 0) && `${rest}s`].filter(Boolean).join(' ');
}

export function formatBytes(bytes: number): string {
  // Decimal units, not powers of 1024: 500,000 bytes are "500 KB" and 2,340,000 are "2.3 MB". From
  // ten upwards the decimal goes, so 45,600,000 are "46 MB".
  const [size, unit] = bytes < 1e6 ? [bytes / 1e3, 'KB'] : [bytes / 1e6, 'MB'];
  return `${size < 10 ? size.toFixed(1) : Math.round(size)} ${unit}`;
}
