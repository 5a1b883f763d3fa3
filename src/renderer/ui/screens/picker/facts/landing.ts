import { MY_MEDIA_TITLE } from '../../../../../shared/customer-copy/files';
import { FEATURE_NAME } from '../../../../../shared/service-music/selection';
import { STOCK_TITLE } from '../../../../../shared/store/stock-item';
import type { PickerSource } from '../../playlists/editor';
import type { Page } from './pages';
import type { StockFolder } from './stock/stock-folders';
import { allItems, folderFace, isSuitable, type Types } from './stock/suitable';

/** One way to go from the picker's first page. */
export interface Tile {
  readonly icon: string;
  readonly title: string;
  readonly isNew?: boolean;
  /** Over the whole width. */
  readonly isWide?: boolean;
  readonly opens: Page;
}

export interface Offers {
  readonly types: Types;
  readonly sources: readonly PickerSource[];
  /** Slides are made, rather than something chosen for one that is there already. */
  readonly addsSlides: boolean;
  readonly allowText: boolean;
  readonly hasMusic: boolean;
  readonly hasSlideshow: boolean;
  /** Null until the site has answered. */
  readonly stock: readonly StockFolder[] | null;
}

export const DOWNLOADS_TITLE = 'Songs & Downloads';

/** What the brand's file calls them. */
const BRAND_WORDS: Readonly<Record<PickerSource, string>> = {
  downloads: 'downloads',
  colour: 'backgrounds',
  stock: 'stock',
  myMedia: 'user-media',
};

/** Those that are asked for, or all, without what the brand offers nobody. */
export const offeredSources = (
  asked: readonly PickerSource[] | null,
  hidden: readonly string[] = [],
): readonly PickerSource[] =>
  (asked ?? (['downloads', 'colour', 'stock', 'myMedia'] as const)).filter(
    (source) => !hidden.includes(BRAND_WORDS[source]),
  );

export function landingTiles(offers: Offers): readonly Tile[] {
  const { types, sources, addsSlides, allowText, hasMusic, hasSlideshow } = offers;
  const isOffered = (source: PickerSource) => sources.includes(source);
  // Slides are made of words whatever else there is.
  const hasColour = (addsSlides || isOffered('colour')) && isSuitable(types, 'color');
  const isNew = addsSlides;
  const tiles: readonly (Tile | false)[] = [
    hasColour &&
      (addsSlides || allowText) && {
        icon: 'font',
        title: addsSlides ? 'Text slide' : 'Text background',
        opens: { kind: 'colour', withText: true },
      },
    hasColour && {
      icon: 'fill-drip',
      title: addsSlides ? 'Colour slide' : 'Colour background',
      opens: { kind: 'colour', withText: false },
    },
    ...(isOffered('stock') ? stockTiles(offers) : []),
    isOffered('myMedia') && { icon: 'folder-open', title: MY_MEDIA_TITLE, opens: { kind: 'myMedia' } },
    hasSlideshow && { icon: 'images', title: 'Slideshow', isNew, opens: { kind: 'slideshow' } },
    hasMusic && { icon: 'music', title: FEATURE_NAME, isNew, opens: { kind: 'music' } },
  ];
  const pairs = tiles.filter((tile) => tile !== false);
  return [
    ...(isOffered('downloads')
      ? [{ icon: 'download', title: DOWNLOADS_TITLE, isWide: true, opens: { kind: 'downloads' } } as const]
      : []),
    // What would stand alone takes its row.
    ...pairs.map((tile, index) => (index === pairs.length - 1 && index % 2 === 0 ? { ...tile, isWide: true } : tile)),
  ];
}

/** A tile for each folder that has something to choose from. Before the site has answered, one leads to all of them. */
function stockTiles({ types, stock }: Offers): readonly Tile[] {
  const folders = (stock ?? []).filter((folder) => folderFace(folder, types) !== null);
  if (folders.length > 0) {
    return folders.map((folder) => ({
      icon: folder.icon,
      title: folder.title,
      opens: { kind: 'stockFolder', folder, parent: null },
    }));
  }
  const isUnsuitable = (stock ?? []).some((folder) => allItems(folder).length > 0);
  return isUnsuitable ? [] : [{ icon: 'wand-magic-sparkles', title: STOCK_TITLE, opens: { kind: 'stock' } }];
}
