/*
 * Draws the scrolling list of downloads for the folder that is open. The folder, search text and
 * order from the browsing state go together with the library's items and the operator's media into
 * `listRows`, and each resulting row is drawn by its kind. The service music folder bypasses all
 * this and draws its own content. The scrolling element is the same for every folder, so its
 * position is stored and put back by hand.
 */
import { useLayoutEffect, useMemo, useRef } from 'react';
import { EmptyState } from '../../../../kit/empty-state';
import { wantsServiceMusic } from '../../../../window/downloads/service-music/queue-groups';
import { useShellApi } from '../../../../window/shell-api';
import { Spell } from '../../../../window/spelling/spelling';
import { type ListRow, listRows } from '../../facts/list-rows';
import { folderTitleOf } from '../../state/browsing';
import { useBrowsing, useLibrary, useMyMedia } from '../../state/context';
import { FolderRow, MediaFolderRow, ServiceMusicRow } from './folder-row';
import { ItemRow } from './item-row';
import { MediaRow } from './media-row';
import { ServiceMusicFolder, useIsServiceMusic } from './service-music';

/** The list keeps its place in every folder. */
export function DownloadsList() {
  const folder = useBrowsing((state) => state.folder);
  const isServiceMusic = useIsServiceMusic(folder);
  const list = useRef<HTMLElement>(null);
  // A ref, because scrolling writes here constantly and must not cause a render. The key is the
  // folder, null included, and the places last as long as this component stays mounted.
  const places = useRef(new Map<string | null, number>());
  // A layout effect runs when the new rows are in the document but not yet painted, so the old
  // folder's position is never seen. Scrolled to 480, entering a folder for the first time starts
  // at 0, and going back returns to 480.
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = places.current.get(folder) ?? 0;
  }, [folder]);
  return (
    <main
      ref={list}
      className="qx-downloads-list qx-scroll"
      // The keyboard goes on in it where a folder has taken the place of its row.
      tabIndex={-1}
      onScroll={({ currentTarget }) => places.current.set(folder, currentTarget.scrollTop)}
    >
      {isServiceMusic ? <ServiceMusicFolder /> : <Rows />}
    </main>
  );
}

function Rows() {
  const rows = useRows();
  if (rows.length === 0) return <NoRows />;
  // The kind is part of the key, so an item and a media file with equal keys remain two rows.
  return (
    <div className="qx-rows">
      {rows.map((row) => (
        <Row key={`${row.kind}:${row.key}`} row={row} />
      ))}
    </div>
  );
}

function useRows(): readonly ListRow[] {
  const items = useLibrary((state) => state.items);
  const media = useMyMedia((state) => state.media);
  const folder = useBrowsing((state) => state.folder);
  const search = useBrowsing((state) => state.search);
  const order = useBrowsing((state) => state.order);
  const folderTitles = useBrowsing((state) => state.folderTitles);
  const hasServiceMusic = wantsServiceMusic(useShellApi().tenant.config?.plugins);
  // The rows are built again only when one of the listed values is a different one. Items or media
  // changed in place would go unnoticed; they have to be replaced.
  return useMemo(() => {
    // Made inside the memo so that `folderTitles` can be the dependency; a function created on
    // each render would defeat it.
    const titleOf = (id: string) => folderTitleOf({ folderTitles }, id);
    return listRows({ items: items.values(), media, folder, search, order, hasServiceMusic, titleOf });
  }, [items, media, folder, search, order, folderTitles, hasServiceMusic]);
}

function Row({ row }: { readonly row: ListRow }) {
  switch (row.kind) {
    case 'item':
      return <ItemRow item={row.item} />;
    case 'media':
      return <MediaRow media={row.media} />;
    case 'service-music':
      return <ServiceMusicRow />;
    case 'media-folder':
      return <MediaFolderRow line={row.line} />;
    case 'stock-folder':
      // A stock folder's row key is also the folder that a press enters.
      return <FolderRow folder={row.key} title={row.title} line={row.line} />;
  }
}

function NoRows() {
  const outcome = useLibrary((state) => state.outcome);
  const hasItems = useLibrary(({ items }) => items.size > 0);
  const isSearching = useBrowsing(({ search }) => search.trim() !== '');
  // There is no outcome yet, so saying that the list is empty would be premature.
  if (outcome === null) return null;
  // The first match wins: a failure, then a search, then an empty category. Searching in an empty
  // library therefore reports no match. Only with no failure, no search and no items is this
  // false, which leads to the empty state below.
  const words =
    outcome === 'failed'
      ? 'Failed to load downloads'
      : isSearching
        ? 'No downloads match your search.'
        : hasItems && 'No downloads in this category.';
  if (words) {
    return (
      <p className="qx-empty" role="status">
        <Spell>{words}</Spell>
      </p>
    );
  }
  return (
    <EmptyState
      icon="cloud-arrow-down"
      title="No downloads yet"
      text="Downloaded content will appear here for offline access."
    />
  );
}
