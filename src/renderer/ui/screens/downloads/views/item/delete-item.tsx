/*
 * Gives an item's panel its delete button, worded for a song or for any other download. Nothing is
 * drawn while the item is still arriving.
 */
import { DELETE_DOWNLOAD_COPY } from '../../../../../../shared/customer-copy/songs';
import { Icon } from '../../../../kit/controls/icon';
import { PanelActionButton } from '../../../../kit/panel/panel';
import { Spell } from '../../../../window/spelling/spelling';
import { type HeldItem, isArriving, songPackageOf } from '../../facts/held-item';
import { useAction, useDownloads } from '../../state/context';

/** Whoever doesn't want what is still on its way cancels that first. */
export function DeleteItem({ item }: { readonly item: HeldItem }) {
  const { orders } = useDownloads();
  // The item's key makes the action its own. The menu on the item's row in the list builds the
  // same `delete:` key, so change both together.
  const { isRunning, run } = useAction(`delete:${item.key}`, () => orders.deleteItem(item));
  if (isArriving(item)) return null;
  return (
    <PanelActionButton variant="destructive" disabled={isRunning} onClick={run}>
      <Icon name="trash" />
      <span>
        <Spell>{songPackageOf(item) ? DELETE_DOWNLOAD_COPY.deleteSong : DELETE_DOWNLOAD_COPY.deleteDownload}</Spell>
      </span>
    </PanelActionButton>
  );
}
