/*
 * Shows the store products held on this computer as rows, and opens a product's own page when its
 * row is pressed. The page follows the products store while it is mounted; the sort pills write
 * their order there and the list reads it back, so the two need no props between them. The list
 * goes from the held products through the search query to the chosen order. A row first stands
 * with its version and changes to a count of arrangements when it is a song, is near view and its
 * arrangements are known.
 */
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { counted } from '../../../../../../shared/words/counted';
import { useSongArrangements } from '../../../../kit/arrangements/use-song-arrangements';
import { TabPill, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { useNearView } from '../../../../kit/near-view';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { findProducts, type HeldProduct, sortProducts } from '../../facts/held-products';
import { usePicker, useQuery } from '../picker-context';
import { Nothing, PickerPage, PickerSearch, Reading } from '../picker-page';
import './downloads.css';

/** The songs and whatever else of the store is on this computer. */
export function DownloadsPage() {
  const { products } = usePicker();
  // The arrow hands what follow() answers to React as the effect's cleanup. With braces and no
  // return the following would never be stopped.
  useEffect(() => products.follow(), [products]);
  return (
    <PickerPage>
      <div className="qx-search-row">
        <PickerSearch />
        <SortPills />
      </div>
      <Products />
    </PickerPage>
  );
}

/**
 * The first of each pair is what products.sort takes and what the state's order is compared with;
 * the second is what the pill reads. A new order must be one that sortProducts knows too.
 */
const ORDERS = [
  ['az', 'A-Z'],
  ['latest', 'Latest'],
] as const;

function SortPills() {
  const { products } = usePicker();
  const order = useStore(products.state, (state) => state.order);
  const spell = useSpell();
  return (
    <TabPills ariaLabel={spell('Sort order')}>
      {ORDERS.map(([value, words]) => (
        <TabPill
          key={value}
          active={value === order}
          ariaPressed={value === order}
          onClick={() => products.sort(value)}
        >
          <Spell>{words}</Spell>
        </TabPill>
      ))}
    </TabPills>
  );
}

function Products() {
  const picker = usePicker();
  const { products, hasFailed, order } = useStore(picker.products.state);
  const query = useQuery();
  // hasFailed counts only while there are no products: a failure after a list has been read leaves
  // that list on the page.
  if (!products) return hasFailed ? <Nothing words="Failed to load content" /> : <Reading />;
  // The query narrows the list before it is sorted. An empty result may mean that nothing is held
  // or that nothing matches the search, and both show the same words.
  const found = sortProducts(findProducts(products, query), order);
  if (found.length === 0) return <Nothing words="No downloaded media" />;
  return (
    <div className="qx-rows">
      {found.map((product) => (
        <ProductRow key={`${product.productId} ${product.variantId}`} product={product} />
      ))}
    </div>
  );
}

function ProductRow({ product }: { readonly product: HeldProduct }) {
  const picker = usePicker();
  const row = useRef<HTMLButtonElement>(null);
  // A song is asked for its arrangements once somebody may read them.
  const isNear = useNearView(row, false);
  const { title, pictureUrl, songFileId } = product;
  return (
    <button
      ref={row}
      type="button"
      className="shared-slide-row"
      data-part="row"
      onClick={() => picker.open({ kind: 'product', product })}
    >
      <span className="qx-item-thumb compact">
        <ReadablePicture sources={[pictureUrl]} otherwise={<Icon name="music" />} />
      </span>
      <span className="qx-row-words">
        <div className="qx-line">{title}</div>
        {songFileId && isNear ? <SongLine fileId={songFileId} product={product} /> : <VersionLine product={product} />}
      </span>
      <Icon name="chevron-right" />
    </button>
  );
}

/** A song's version is one of its arrangements. */
function SongLine({ fileId, product }: { readonly fileId: string; readonly product: HeldProduct }) {
  // Counts as 0 while the arrangements are unknown as well as when there are none, so the version
  // line holds the place until a real count arrives.
  const count = useSongArrangements(fileId)?.arrangements.length ?? 0;
  if (count === 0) return <VersionLine product={product} />;
  return (
    <div>
      <Spell>{counted(count, 'arrangement')}</Spell>
    </div>
  );
}

function VersionLine({ product: { variantTitle, musicKey } }: { readonly product: HeldProduct }) {
  // Absent parts drop out before joining: 'Live' with key 'G' gives 'Live · Key: G', and the key
  // alone gives 'Key: G' without a stray dot.
  const words = [variantTitle, musicKey && `Key: ${musicKey}`].filter(Boolean).join(' · ');
  // With neither part the words are an empty string, for which React draws nothing, so the row has
  // no blank line.
  return words && <div className="qx-line">{words}</div>;
}
