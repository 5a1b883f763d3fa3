/*
 * Draws the list of products, or the one message that explains why there is no list. The list
 * state holds the problem, the loading stage, the rows and the cursor; the views read it and send
 * presses back to the model. A strip below the rows asks for the next page as it nears the visible
 * area, for as long as there is a cursor. Rows look up their own selection and marks, so the list
 * needn't pass these down.
 */
import { memo, type ReactNode, useEffect, useRef } from 'react';
import { networkSentence } from '../../../../../../shared/customer-copy/network';
import type { StoreProduct } from '../../../../../../shared/ipc/catalogue';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { EmptyState } from '../../../../kit/empty-state';
import { AccessMark } from '../../../../kit/rows/access-mark';
import { DownloadStatus } from '../../../../kit/rows/download-status';
import { useShellApi } from '../../../../window/shell-api';
import { useShellActions } from '../../../../window/shell-store';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { noStoreEscape } from '../../facts/no-store-escape';
import { useItemPanel, useProductList, useStoreModel } from '../../state/store-context';
import './product-list.css';

/**
 * Used when `networkSentence` has no wording for the problem.
 */
const LIST_FAILED = 'Unable to load the store. Please check your connection.';

/**
 * The `qx-scroll` class does more than style: `LoadMoreSentinel` searches upwards for it to find
 * the box that scrolls.
 */
export function ProductListView() {
  return (
    <main className="qx-product-panel qx-scroll">
      <ProductList />
    </main>
  );
}

function ProductList() {
  const problem = useProductList((state) => state.problem);
  // Just the loading of the list itself replaces the rows. Fetching a further page is 'more',
  // which leaves them in place.
  const isLoading = useProductList(({ loading }) => loading === 'list');
  const products = useProductList((state) => state.products);
  const cursor = useProductList((state) => state.cursor);

  // The order of the checks counts: a problem goes before loading, and loading before an empty
  // list. The two named problems must come ahead of the general case, which would otherwise catch
  // them.
  if (problem === 'no-store') return <NoStoreSelected />;
  if (problem === 'offline') {
    return (
      <EmptyState icon="wifi" struck title="You're offline" text="Connect to the internet to browse the store.">
        <TryAgain />
      </EmptyState>
    );
  }
  if (problem !== null) {
    return (
      <EmptyState
        icon="triangle-exclamation"
        title="Something went wrong"
        text={networkSentence(problem) ?? LIST_FAILED}
      >
        <TryAgain />
      </EmptyState>
    );
  }
  if (isLoading) {
    return (
      <p role="status" className="qx-empty">
        <Spell>Loading…</Spell>
      </p>
    );
  }
  // Reached just when nothing is loading and nothing failed, so an empty list here is a real
  // result and not one still on its way.
  if (products.length === 0) {
    return <EmptyState icon="bag-shopping" title="No products found" text="Try a different search or filter" />;
  }
  return (
    <>
      <div className="qx-rows">
        {products.map((product) => (
          <ProductRow key={product.id} product={product} />
        ))}
      </div>
      {/* One for each page: it asks once it is near, and the next one anew. */}
      {cursor !== null && <LoadMoreSentinel key={cursor} />}
    </>
  );
}

function TryAgain(): ReactNode {
  const { reload } = useStoreModel().list;
  return (
    <Button variant="primary" onClick={reload}>
      <Spell>Try again</Spell>
    </Button>
  );
}

function NoStoreSelected() {
  const { config } = useShellApi().tenant;
  const { navigateTo } = useShellActions();
  // Without a config there is nowhere to send the user, so nothing is drawn.
  if (!config) return null;
  const { section, label, text } = noStoreEscape(config);
  return (
    <EmptyState icon="store" title="No store selected" text={text}>
      <Button variant="primary" onClick={() => navigateTo(section)}>
        <Spell>{label}</Spell>
      </Button>
    </EmptyState>
  );
}

/**
 * With `memo`, a row whose product object is unchanged isn't drawn again when the list grows by a
 * page.
 */
const ProductRow = memo(({ product: { id, title, thumbnail } }: { readonly product: StoreProduct }) => {
  // Narrowed to a boolean, so opening another product alters the value for two rows at most: the
  // one left and the one entered.
  const isOpen = useItemPanel(({ productId }) => productId === id);
  // A product without a mark gives null, which both marks below treat as nothing to show.
  const mark = useProductList(({ marks }) => marks[id] ?? null);
  const { open } = useStoreModel().panel;
  return (
    <button
      type="button"
      className={`shared-slide-row qx-item-row ${isOpen ? 'selected' : ''}`.trimEnd()}
      data-part="row"
      onClick={() => open(id)}
    >
      {thumbnail && (
        <span className="qx-item-thumb">
          <img src={thumbnail} alt="" loading="lazy" />
        </span>
      )}
      <span className="qx-row-words">
        <div className="qx-line" {...{ elementtiming: 'product' }}>
          {title}
        </div>
      </span>
      <span className="qx-item-marks">
        <DownloadStatus status={mark?.isPartial ? 'partial' : null} />
        <AccessMark arm={mark?.arm ?? null} />
        <Icon name="chevron-right" />
      </span>
    </button>
  );
});

/**
 * The strip stays in the page while nothing loads, because the observer needs an element to watch;
 * just the spinner comes and goes.
 */
function LoadMoreSentinel() {
  const isLoading = useProductList(({ loading }) => loading === 'more');
  const { loadMore } = useStoreModel().list;
  const strip = useRef<HTMLDivElement>(null);
  const name = useSpell()('Loading…');
  useEffect(() => {
    if (!strip.current) return;
    // The margin makes the strip count as visible 200px before it scrolls into view, so the next
    // page is asked for early. It applies to the scrolling box, which is why that box is passed as
    // the root.
    const watch = new IntersectionObserver((seen) => seen.some(({ isIntersecting }) => isIntersecting) && loadMore(), {
      root: strip.current.closest('.qx-scroll'),
      rootMargin: '200px',
    });
    // An observer reports once soon after it starts to watch. If the first page is too short to
    // fill the box, the next one is therefore asked for without any scrolling.
    watch.observe(strip.current);
    // Stops the watch when the strip is replaced for a new cursor, so an old strip can't ask
    // again.
    return () => watch.disconnect();
  }, [loadMore]);
  return (
    <div ref={strip} className="qx-empty">
      {isLoading && <span role="status" className="qx-spinner" aria-label={name} />}
    </div>
  );
}
