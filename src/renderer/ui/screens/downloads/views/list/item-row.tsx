/*
 * Draws one item of the list as a button that opens its panel, with a context menu for deleting
 * it. What a row says depends on the item: a song near the visible part of the list tells its
 * arrangements, anything else its usual line, and an upgrade or replacement adds its own hint.
 * Whether the item is arriving is worked out once in the row and governs both the menu and the
 * status mark. Small components hold the lookups that only some rows need.
 */
import { type MouseEvent, memo, useRef, useState } from 'react';
import { DELETE_DOWNLOAD_COPY } from '../../../../../../shared/customer-copy/songs';
import { SONG_STEMS_MEDIA_TYPE } from '../../../../../../shared/files/song-packs';
import { multitrackNotice } from '../../../../../../shared/songs/upgrade/multitrack-notice';
import { useSongArrangements } from '../../../../kit/arrangements/use-song-arrangements';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { upgradeRowLine } from '../../../../kit/item/multitrack-banner';
import { ContextMenu, type Point } from '../../../../kit/menus/context-menu';
import { MenuItem } from '../../../../kit/menus/menu-item';
import { useNearView } from '../../../../kit/near-view';
import { AccessMark } from '../../../../kit/rows/access-mark';
import { DownloadStatus } from '../../../../kit/rows/download-status';
import { useShellApi } from '../../../../window/shell-api';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { DOWNLOADS_COPY } from '../../copy';
import { type HeldItem, hasReplacement, isArriving, lastUsedAt, songPackageOf } from '../../facts/held-item';
import { arrangementsLine, itemLine } from '../../facts/item-words';
import { useDownloads, useOpenItem, useUpgrades } from '../../state/context';
import { candidateOf } from '../../state/upgrades';

/**
 * The memo compares `item` by reference, so an item has to be replaced, not changed in place, for
 * its row to follow.
 */
export const ItemRow = memo(({ item }: { readonly item: HeldItem }) => {
  const { panel } = useDownloads();
  // Selecting a boolean and not the key means that when another item is opened, the value differs
  // only for the row that closes and the one that opens.
  const isOpen = useOpenItem(({ key }) => key === item.key);
  // With a locked store the store's title is left out of the row.
  const isBranded = Boolean(useShellApi().tenant.config?.store?.lockedStoreId);
  const row = useRef<HTMLButtonElement>(null);
  // A song is asked for its arrangements once somebody may read them.
  const isNear = useNearView(row, false);
  // Null is the closed menu; a point is where the pointer was when it was asked for.
  const [menuAt, setMenuAt] = useState<Point | null>(null);
  const isMoving = isArriving(item);
  const song = songPackageOf(item);
  // A menu that a download has closed stays so: its one item deletes.
  if (isMoving && menuAt) setMenuAt(null);

  function openMenu(event: MouseEvent): void {
    // This comes before the check, so a row that is arriving shows no menu at all, not even the
    // browser's own.
    event.preventDefault();
    if (!isMoving) setMenuAt({ x: event.clientX, y: event.clientY });
  }

  // Being near is what mounts `SongLine`, and its hook is what asks for the arrangements. Until
  // then a song shows the same line as any other item, so a long list doesn't ask for all its
  // songs at once.
  return (
    <>
      <button
        ref={row}
        type="button"
        className={`shared-slide-row qx-item-row ${isOpen ? 'selected' : ''}`.trimEnd()}
        data-part="row"
        onClick={() => void panel.open(item.key)}
        onContextMenu={openMenu}
      >
        <span className="qx-item-thumb">
          <ReadablePicture sources={[item.picture]} otherwise={<Icon name="image" />} />
        </span>
        <span className="qx-row-words">
          <div className="qx-line">{item.title}</div>
          {!isBranded && item.storeTitle && <div className="qx-line">{item.storeTitle}</div>}
          <div className="qx-line">
            {song && isNear ? <SongLine item={item} packageFileId={song.file_id} /> : <SizeLine item={item} />}
          </div>
          <UpgradeLine item={item} />
        </span>
        <Marks item={item} isMoving={isMoving} />
      </button>
      <ItemMenu item={item} at={menuAt} onClose={() => setMenuAt(null)} />
    </>
  );
});

/**
 * `Date.now()` counts milliseconds, so 5000 becomes 5. It is read during a render and doesn't
 * tick: a line that depends on it stays as it is until the row renders again.
 */
const nowSec = () => Date.now() / 1000;

const SizeLine = ({ item }: { readonly item: HeldItem }) => <Spell>{itemLine(item, nowSec())}</Spell>;

/** Its arrangements are what the operator knows a song by. */
function SongLine({ item, packageFileId }: { readonly item: HeldItem; readonly packageFileId: string }) {
  const song = useSongArrangements(packageFileId);
  // The usual line covers both the time before an answer and a song without arrangements, so the
  // place is never blank.
  if (!song || song.arrangements.length === 0) return <SizeLine item={item} />;
  // The name is kept apart from the words because it is put on the row as it is, without going
  // through `Spell`.
  const { words, name } = arrangementsLine(song, lastUsedAt(item), nowSec());
  return (
    <>
      <Spell>{words}</Spell>
      {name && `: ${name}`}
    </>
  );
}

function UpgradeLine({ item }: { readonly item: HeldItem }) {
  // Reduced to a yes or no, so a new list of candidates changes nothing here unless this item
  // joins or leaves it.
  const isOffered = useUpgrades(({ candidates }) => candidateOf(candidates, item) !== null);
  const notice = isOffered && multitrackNotice('upgradable-video');
  if (!notice) return null;
  // 'urged' is shown in the warning tone, and any other notice in the success tone.
  return (
    <div className={`qx-line qx-tone-${notice === 'urged' ? 'warning' : 'success'}`}>
      <Spell>{upgradeRowLine(notice)}</Spell>
    </div>
  );
}

function Marks({ item, isMoving }: { readonly item: HeldItem; readonly isMoving: boolean }) {
  const spell = useSpell();
  const { origin, coming } = item;
  // A song plays without its Full mix.
  const isPartial = coming.some(({ media_type }) => media_type !== SONG_STEMS_MEDIA_TYPE);
  // A store item has no access mark and a stock item has the stock one. Every other origin falls
  // to 'user_media', so a new origin would get that mark unless it is added here.
  return (
    <span className="qx-item-marks">
      <DownloadStatus status={isMoving ? 'downloading' : isPartial ? 'partial' : null} />
      {hasReplacement(item) && (
        <i
          className="fa-solid fa-circle-arrow-up qx-tone-warning"
          title={spell(DOWNLOADS_COPY.updateAvailable)}
          aria-hidden="true"
        />
      )}
      <AccessMark arm={origin === 'store' ? null : origin === 'stock' ? 'stock' : 'user_media'} />
      <Icon name="chevron-right" />
    </span>
  );
}

function ItemMenu({
  item,
  at,
  onClose,
}: {
  readonly item: HeldItem;
  readonly at: Point | null;
  readonly onClose: () => void;
}) {
  // The deletion goes through `running` under the same `delete:` key as the button in the item's
  // panel. The menu needs no running flag of its own, so it calls `run` directly instead of using
  // the action hook.
  const { orders, running } = useDownloads();
  const spell = useSpell();
  return (
    <ContextMenu at={at} label={spell('Download options')} onClose={onClose}>
      <MenuItem
        danger
        icon="trash"
        onClick={() => void running.run(`delete:${item.key}`, () => orders.deleteItem(item))}
      >
        {songPackageOf(item) ? DELETE_DOWNLOAD_COPY.deleteSong : DELETE_DOWNLOAD_COPY.deleteDownload}
      </MenuItem>
    </ContextMenu>
  );
}
