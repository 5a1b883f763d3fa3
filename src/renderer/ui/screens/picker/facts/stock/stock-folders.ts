import { fileIdFor } from '../../../../../../shared/files/stock-files';
import { recordsIn } from '../../../../../../shared/store/stock-catalogue';
import { STOCK_TITLE, stockItemFacts } from '../../../../../../shared/store/stock-item';
import { choiceOf } from '../../../../../../shared/values/choice';
import { type JsonRecord, recordOf, textOrNull } from '../../../../../../shared/values/json';

/** One picture, film or sound that the brand offers to all. */
export interface StockItem {
  /** The file that it is downloaded to. */
  readonly fileId: string;
  readonly title: string;
  readonly type: 'image' | 'video' | 'audio';
  readonly extension: string | null;
  readonly durationSeconds: number | null;
  readonly pictureUrl: string | null;
  /** Where its card plays it from. */
  readonly previewUrl: string | null;
  /** That is a part of it only. */
  readonly isPreviewClip: boolean;
  /** As the site tells it; the download queue reads the rest. */
  readonly told: JsonRecord;
}

export interface StockFolder {
  readonly id: string;
  readonly title: string;
  readonly icon: string;
  readonly items: readonly StockItem[];
  /** One level of them. */
  readonly folders: readonly StockFolder[];
  readonly layout: StockLayout;
}

export type StockLayout = 'rows' | 'pictures';

/** By what a folder is known as at the site, else by what it is called. */
const ICONS: Readonly<Partial<Record<string, string>>> = {
  'motion-backgrounds': 'film',
  'static-backgrounds': 'image',
  pads: 'water',
  'audio-pads': 'water',
  'reflective-instrumental-music': 'music',
};

export function readStockFolders(feed: unknown): readonly StockFolder[] {
  return recordsIn(recordOf(feed).categories).map((category, index) => {
    const layout = layoutOf(category.item_layout, 'rows');
    const folders = recordsIn(category.sub_folders).map((folder, place) =>
      readFolder(folder, `${index}/${place}`, layoutOf(folder.item_layout, layout)),
    );
    return { ...readFolder(category, String(index), layout), folders };
  });
}

function readFolder(folder: JsonRecord, id: string, layout: StockLayout): StockFolder {
  const title = textOrNull(folder.title);
  const icon = [folder.id, title].map((name) => ICONS[slug(name)]).find(Boolean) ?? 'wand-magic-sparkles';
  return {
    id,
    title: title ?? STOCK_TITLE,
    icon,
    layout,
    items: recordsIn(folder.items).flatMap((item) => readItem(item) ?? []),
    folders: [],
  };
}

const slug = (name: unknown): string => (textOrNull(name) ?? '').toLowerCase().replaceAll(/[^a-z0-9]+/g, '-');

/** A layout that a later site names is drawn as rows. */
const layoutOf = (stored: unknown, otherwise: StockLayout): StockLayout =>
  stored === undefined || stored === null ? otherwise : stored === 'medium-landscape-thumbs' ? 'pictures' : 'rows';

const readType = choiceOf(['video', 'audio', 'image'], 'video');

/** Null for what has no id to be downloaded by. */
function readItem(told: JsonRecord): StockItem | null {
  const id = textOrNull(told.id);
  if (id === null) return null;
  const { title, mediaType, extension, durationSeconds, pictureUrl, serveEndpoint } = stockItemFacts(told);
  const type = readType(mediaType ?? told.type);
  const clip = textOrNull(told.preview_url);
  return {
    fileId: fileIdFor(id),
    title: title ?? STOCK_TITLE,
    type,
    extension: extension ?? { audio: 'mp3', video: 'mp4', image: null }[type],
    durationSeconds,
    pictureUrl: pictureUrl ?? textOrNull(told.thumbnail),
    previewUrl: type === 'image' ? null : (clip ?? serveEndpoint),
    isPreviewClip: clip !== null,
    told,
  };
}
