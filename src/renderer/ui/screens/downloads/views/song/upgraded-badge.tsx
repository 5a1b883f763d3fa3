/*
 * Marks an upgraded song and offers to undo the upgrade until a told date. The badge follows the
 * open item's `upgrade`, which is read again after an undo.
 */
import { SONG_UPGRADE_COPY, songUpgradeUndoUntil } from '../../../../../../shared/customer-copy/song-upgrades';
import { Icon } from '../../../../kit/controls/icon';
import { useFormatLongDate, useSpell } from '../../../../window/spelling/spelling';
import type { HeldItem } from '../../facts/held-item';
import { useAction, useDownloads, useOpenItem } from '../../state/context';

/** The song was here as its video, which is kept for a while. */
export function UpgradedBadge({ item }: { readonly item: HeldItem }) {
  const { panel, upgrades } = useDownloads();
  // This is the upgrade of the open item, while the undo acts on the `item` passed in, so the
  // badge belongs where both are the same.
  const upgrade = useOpenItem((state) => state.upgrade);
  const { isRunning, run } = useAction(`undo:${item.key}`, async () => {
    await upgrades.undo(item);
    // Where there was nothing left to undo, nobody tells of it.
    await panel.readUpgrade();
  });
  const spell = useSpell();
  const formatLongDate = useFormatLongDate();
  // Past this check the type is narrowed, so `undoEnds` can be read.
  if (upgrade?.kind !== 'upgraded') return null;
  return (
    <span className="qx-detail qx-note">
      <Icon name="wave-square" />
      {spell(SONG_UPGRADE_COPY.upgraded)}{' '}
      <button
        type="button"
        className="qx-link"
        title={spell(songUpgradeUndoUntil(formatLongDate(upgrade.undoEnds)))}
        aria-label={spell(SONG_UPGRADE_COPY.undo)}
        disabled={isRunning}
        onClick={run}
      >
        {spell(SONG_UPGRADE_COPY.undoShort)}
      </button>
    </span>
  );
}
