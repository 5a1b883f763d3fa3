/*
 * Draws the head of the downloads screen: the place one is in, the room it takes, the sort order
 * and the search. The open folder decides most of it: null stands for the root, which shows the
 * options menu and the offer to upgrade all, while a folder shows the way back instead. Folder,
 * order and search text live in the browsing state, so the controls here read from it and write to
 * it and keep nothing of their own.
 */
import { MY_MEDIA_TITLE } from '../../../../../../shared/customer-copy/files';
import { FEATURE_NAME } from '../../../../../../shared/service-music/selection';
import { TabPill, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../kit/controls/icon';
import { searchEscapeHandler } from '../../../../kit/controls/search-escape';
import { OptionsMenu } from '../../../../kit/menus/menu';
import { MenuItem } from '../../../../kit/menus/menu-item';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { storageLine } from '../../facts/item-words';
import { itemsInFolder, MY_MEDIA, type SortOrder } from '../../facts/list-rows';
import { mediaStorageLine } from '../../facts/my-media';
import { folderTitleOf } from '../../state/browsing';
import { useAction, useBrowsing, useDownloads, useLibrary, useMyMedia } from '../../state/context';
import { ServiceMusicSize, useIsServiceMusic } from '../list/service-music';
import { UpgradeAll } from './upgrade-all';

/** Where one is, how much it takes, and the ways to find something in it. */
export function DownloadsHead() {
  // Both hooks run before any branch, since React needs the same hooks in the same order at each
  // render.
  const folder = useBrowsing((state) => state.folder);
  const isServiceMusic = useIsServiceMusic(folder);
  return (
    <header className="qx-downloads-head">
      <div className="qx-downloads-bar">
        <div>
          {folder === null ? (
            <div className="qx-downloads-place">
              <h1 className="qx-title">
                <Spell>Downloads</Spell>
              </h1>
              <Options />
            </div>
          ) : (
            <Breadcrumb folder={folder} isServiceMusic={isServiceMusic} />
          )}
          <div className="qx-detail">
            {isServiceMusic ? (
              <ServiceMusicSize />
            ) : folder === MY_MEDIA ? (
              <MediaSize />
            ) : (
              <StorageSize folder={folder} />
            )}
          </div>
        </div>
        <SortOptions />
        <SearchBox />
      </div>
      {folder === null && <UpgradeAll />}
    </header>
  );
}

/**
 * Service music and the operator's own media go by fixed names; any other folder takes its title
 * from the browsing state. That title is read in every case, because a hook can't be called
 * conditionally.
 */
function Breadcrumb({ folder, isServiceMusic }: { readonly folder: string; readonly isServiceMusic: boolean }) {
  const { backToRoot } = useDownloads();
  const folderTitle = useBrowsing((state) => folderTitleOf(state, folder));
  const title = isServiceMusic ? FEATURE_NAME : folder === MY_MEDIA ? MY_MEDIA_TITLE : folderTitle;
  return (
    <h1 className="qx-title qx-breadcrumb">
      <button type="button" className="qx-link" onClick={backToRoot}>
        <Spell>Downloads</Spell>
      </button>
      <Icon name="chevron-right" />
      <span className="qx-line" title={title}>
        <Spell>{title}</Spell>
      </span>
    </h1>
  );
}

/**
 * The root counts the files themselves, and so includes those that no item lists; a folder can
 * count only the files of its items. "Loading..." stands until the first read has ended, even if
 * it failed: after a failure the line is made from what the library holds, which is nothing if no
 * read has succeeded.
 */
function StorageSize({ folder }: { readonly folder: string | null }) {
  const words = useLibrary(({ outcome, items, files }) => {
    if (outcome === null) return 'Loading...';
    return storageLine(
      folder === null ? files : itemsInFolder({ items: items.values(), folder }).flatMap((item) => item.files),
    );
  });
  return <Spell>{words}</Spell>;
}

/**
 * The operator's media have a store of their own without an outcome, so until they are read this
 * shows the line for an empty list, not a loading text.
 */
const MediaSize = () => <Spell>{useMyMedia(({ media }) => mediaStorageLine(media))}</Spell>;

/**
 * The item is disabled while an export runs, so a second press can't start another one beside it.
 */
function Options() {
  const { exportSongList } = useDownloads().orders;
  const { isRunning, run } = useAction('export', exportSongList);
  const spell = useSpell();
  return (
    <OptionsMenu label={spell('Downloads options')}>
      <MenuItem
        icon="file-csv"
        title={spell('Export the songs downloaded on this device as CSV')}
        disabled={isRunning}
        onClick={run}
      >
        {spell('Export song list')}
      </MenuItem>
    </OptionsMenu>
  );
}

/**
 * The sequence here is the sequence of the pills. Labels stay plain words and are spelled at
 * render, since the spelling comes from a hook that can't be called at module level.
 */
const ORDERS: readonly (readonly [order: SortOrder, label: string])[] = [
  ['az', 'A-Z'],
  ['latest', 'Latest'],
];

/**
 * The active look and the pressed state come from the same comparison, so what is seen and what a
 * screen reader says agree.
 */
function SortOptions() {
  const chosen = useBrowsing(({ order }) => order);
  const { setOrder } = useDownloads().browsing;
  const spell = useSpell();
  return (
    <TabPills ariaLabel={spell('Sort by')}>
      {ORDERS.map(([order, label]) => (
        <TabPill key={order} active={order === chosen} ariaPressed={order === chosen} onClick={() => setOrder(order)}>
          {spell(label)}
        </TabPill>
      ))}
    </TabPills>
  );
}

/**
 * The input shows the text of the browsing state, so clearing that state empties the field too.
 * The escape handler is made anew at each render and thus knows the present text; a lone space
 * counts as text, not as empty.
 */
function SearchBox() {
  const search = useBrowsing((state) => state.search);
  const { setSearch } = useDownloads().browsing;
  const spell = useSpell();
  return (
    <label className="qx-search">
      <Icon name="magnifying-glass" />
      <input
        className="form-control"
        placeholder={spell('Search downloads...')}
        aria-label={spell('Search downloads')}
        value={search}
        onChange={(event) => setSearch(event.currentTarget.value)}
        onKeyDown={searchEscapeHandler({ isEmpty: search === '', onClear: () => setSearch('') })}
      />
    </label>
  );
}
