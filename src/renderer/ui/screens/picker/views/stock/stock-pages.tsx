/*
 * Lets the stock library be browsed by folder or searched by title, down to the item that is
 * opened on its own page. The library itself, the query and the stack of pages come from the
 * picker's state, and folder cards and items lead on by calling picker.open. Nothing is taken
 * here. What suits the host's types is checked along the way: folders with nothing to show for
 * them are left out, whereas unsuitable items stay visible but disabled.
 */
import { useStore } from 'zustand';
import { STOCK_TITLE } from '../../../../../../shared/store/stock-item';
import { counted } from '../../../../../../shared/words/counted';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { Spell } from '../../../../window/spelling/spelling';
import type { StockFolder, StockItem, StockLayout } from '../../facts/stock/stock-folders';
import { allItems, findByTitle, folderFace, isSuitable } from '../../facts/stock/suitable';
import { usePicker, usePickerState, useQuery } from '../picker-context';
import { Nothing, PickerPage, PickerSearch, Reading, UnsuitableMark } from '../picker-page';
import './stock.css';

const NONE = 'No stock media available';
const NONE_FOUND = 'No matching stock media';

/** All folders of the stock library, or what is found in any of them. */
export function StockPage() {
  const stock = usePickerState((state) => state.stock);
  const isReading = usePickerState((state) => state.isReadingStock);
  const query = useQuery();
  // Reading is asked first, so that a new attempt after a failure shows the spinner and not the
  // old problem. Found and Folders are reached only with a stock that isn't null.
  return (
    <PickerPage>
      <PickerSearch />
      {isReading ? <Reading /> : stock === null ? <NotRead /> : query ? <Found /> : <Folders />}
    </PickerPage>
  );
}

/**
 * Without a problem the missing stock is simply reported as not available; only a problem comes
 * with a button that reads again.
 */
function NotRead() {
  const { readStock } = usePicker();
  const problem = usePickerState(({ stockProblem }) => stockProblem);
  if (problem === null) return <Nothing words={NONE} />;
  return (
    <Nothing words={problem}>
      <Button variant="tinted" onClick={() => void readStock()}>
        <Spell>Try again</Spell>
      </Button>
    </Nothing>
  );
}

function Folders() {
  const { types } = usePicker().host;
  const stock = usePickerState((state) => state.stock) ?? [];
  // A folder for which folderFace gives nothing for the host's types gets no card.
  const folders = stock.filter((folder) => folderFace(folder, types));
  if (folders.length === 0) {
    // Tells a library that is empty from one where nothing fits. With types given and 5 items in a
    // folder that has no face, the note is "No suitable stock media"; with no items, or with types
    // null, it is the general one.
    const hasItems = types !== null && stock.some((folder) => allItems(folder).length > 0);
    return <Nothing words={hasItems ? 'No suitable stock media' : NONE} />;
  }
  return (
    <div className="qx-pictures">
      {folders.map((folder) => (
        <FolderCard key={folder.id} folder={folder} parent={null} />
      ))}
    </div>
  );
}

/** Rows whatever their folders look like, since they come from many. */
function Found() {
  const query = useQuery();
  const stock = usePickerState((state) => state.stock) ?? [];
  // Matches stay grouped under their top folder, in the order of the stock, and folders without a
  // match are dropped so that no caption stands alone.
  const found = stock
    .map((folder) => ({ folder, items: findByTitle(allItems(folder), query) }))
    .filter(({ items }) => items.length > 0);
  if (found.length === 0) return <Nothing words={NONE_FOUND} />;
  return found.map(({ folder, items }) => (
    <section key={folder.id}>
      <h3 className="qx-caption">
        <Spell>{folder.title}</Spell>
      </h3>
      <Items items={items} layout="rows" folder={null} />
    </section>
  ));
}

/**
 * One folder with its nested folders above its own items. The same search field narrows it down,
 * but only within this folder.
 */
export function StockFolderPage({
  folder,
  parent,
}: {
  readonly folder: StockFolder;
  readonly parent: StockFolder | null;
}) {
  const { types } = usePicker().host;
  // True when this page is the only one in the stack, so that no stock page lies behind it.
  const isFromLanding = usePickerState(({ pages }) => pages.length === 1);
  const query = useQuery();
  // During a search the nested folders are hidden, and the items come from allItems(folder)
  // instead of only those directly in the folder.
  const folders = query ? [] : folder.folders.filter((nested) => folderFace(nested, types));
  const items = query ? findByTitle(allItems(folder), query) : folder.items;
  // A parent called "Easter" gives "Back to Easter". Without one, a folder opened from the landing
  // leaves it undefined, so that PickerPage uses its own "Back to options"; otherwise it is "Back
  // to stock media".
  const back = parent ? backTo(parent) : isFromLanding ? undefined : backTo(null);
  return (
    <PickerPage {...(back && { back })}>
      <PickerSearch />
      <section>
        <h3 className="qx-caption">
          <Spell>{folder.title}</Spell>
        </h3>
        {folders.length > 0 && (
          <div className="qx-pictures qx-stock-folders">
            {folders.map((nested) => (
              <FolderCard key={nested.id} folder={nested} parent={folder} />
            ))}
          </div>
        )}
        {items.length > 0 ? (
          <Items items={items} layout={folder.layout} folder={parent ?? folder} />
        ) : (
          folders.length === 0 && <Nothing words={query ? NONE_FOUND : 'No stock media in this folder'} />
        )}
      </section>
    </PickerPage>
  );
}

/**
 * No folder and a folder titled like the library itself give the same words, so the library isn't
 * named in two ways.
 */
export const backTo = (folder: StockFolder | null): string =>
  folder && folder.title !== STOCK_TITLE ? `Back to ${folder.title}` : 'Back to stock media';

/** The places of a folder's pictures, of which two may be the same. */
const COLLAGE = [0, 1, 2, 3] as const;

function FolderCard({ folder, parent }: { readonly folder: StockFolder; readonly parent: StockFolder | null }) {
  const picker = usePicker();
  // The callers have already filtered by the same test; this check also narrows the type for the
  // lines below. The number of pictures sets the number of places: 2 pictures fill places 0 and 1,
  // and more than 4 are cut to the 4 of COLLAGE.
  const face = folderFace(folder, picker.host.types);
  if (!face) return null;
  return (
    <button type="button" className="qx-folder" onClick={() => picker.open({ kind: 'stockFolder', folder, parent })}>
      <span className="qx-poster qx-collage">
        {COLLAGE.slice(0, face.pictures.length).map((place) => (
          <ReadablePicture key={place} sources={[face.pictures[place] ?? null]} />
        ))}
        <span className="qx-on-picture">
          <Icon name="folder" />
        </span>
      </span>
      <span className="qx-line">
        <Spell>{folder.title}</Spell>
      </span>
      <span className="qx-detail">{counted(face.count, 'item')}</span>
      <Icon name="chevron-right" />
    </button>
  );
}

interface ItemsProps {
  readonly items: readonly StockItem[];
  readonly layout: StockLayout;
  /** Where an item leads back to; null for what was found in all of them. */
  readonly folder: StockFolder | null;
}

/**
 * Wraps each item in a button that opens its page; the layout chooses the face inside and the
 * classes around it.
 */
function Items({ items, layout, folder }: ItemsProps) {
  const picker = usePicker();
  const isTaking = useStore(picker.state, (state) => state.isTaking);
  const Face = layout === 'rows' ? ItemRow : ItemPicture;
  return (
    <div className={layout === 'rows' ? 'qx-rows' : 'qx-pictures'}>
      {items.map((item) => {
        // An item that doesn't fit is disabled rather than left out, so that somebody who looks
        // for it sees why it can't be used.
        const fits = isSuitable(picker.host.types, item.type);
        return (
          <button
            key={item.fileId}
            type="button"
            className={layout === 'rows' ? 'shared-slide-row' : undefined}
            data-part={layout === 'rows' ? 'row' : undefined}
            disabled={!fits || isTaking}
            onClick={() => picker.open({ kind: 'stockItem', item, folder })}
          >
            <Face item={item} fits={fits} />
          </button>
        );
      })}
    </div>
  );
}

/**
 * What both faces are given. They draw only the inside of the button, so pressing and disabling
 * stay with Items.
 */
interface ItemFace {
  readonly item: StockItem;
  readonly fits: boolean;
}

/**
 * Needs an entry for each type a stock item can have, as the faces look it up without a fallback.
 */
const GLYPHS = { image: 'image', video: 'film', audio: 'music' } as const;

/**
 * The mark for an unsuitable item stands under its title here, as the small thumbnail leaves no
 * room for it.
 */
const ItemRow = ({ item: { title, type, pictureUrl }, fits }: ItemFace) => (
  <>
    <span className="qx-item-thumb compact">
      <ReadablePicture sources={[pictureUrl]} otherwise={<Icon name={GLYPHS[type]} />} />
    </span>
    <span className="qx-row-words">
      <div className="qx-line">{title}</div>
      {!fits && (
        <div>
          <Spell>Unsuitable</Spell>
        </div>
      )}
    </span>
    <Icon name="chevron-right" />
  </>
);

/**
 * The picture is large enough to carry the mark itself, so the title below stays a single line.
 */
const ItemPicture = ({ item: { title, type, pictureUrl }, fits }: ItemFace) => (
  <>
    <span className="qx-poster">
      <ReadablePicture sources={[pictureUrl]} otherwise={<Icon name={GLYPHS[type]} />} />
      {!fits && <UnsuitableMark />}
    </span>
    <span className="qx-line">{title}</span>
  </>
);
