/*
 * Shows how the open item stands with its upgrade to a multitrack song: a banner that offers it, a
 * note while it runs, and a badge with an undo button afterwards. Both components pick their view
 * by the kind of the open item's upgrade, and draw nothing for a kind that isn't theirs.
 */
import { SONG_UPGRADE_COPY, songUpgradeUndoUntil } from '../../../../../shared/customer-copy/song-upgrades';
import { multitrackNotice } from '../../../../../shared/songs/upgrade/multitrack-notice';
import { Button } from '../../../kit/controls/button';
import { Icon } from '../../../kit/controls/icon';
import { MultitrackBanner } from '../../../kit/item/multitrack-banner';
import { Spell, useFormatLongDate, useSpell } from '../../../shell/spelling/spelling';
import type { HeldItem } from '../../facts/held-item';
import { useAction, useDownloads, useOpenItem } from '../../store/context';

/** A song that is here as its video, and could be a multitrack song. */
export function UpgradeOffer({ item }: { readonly item: HeldItem }) {
  const { upgrades } = useDownloads();
  // The state is the open item's, while the action goes to the item passed in, so the two must be
  // the same item.
  const kind = useOpenItem(({ upgrade }) => upgrade?.kind);
  const { isRunning, run } = useAction(`upgrade:${item.key}`, () => upgrades.upgrade(item));
  // False unless the kind is 'available', so one check below covers both a wrong kind and a
  // missing notice.
  const notice = kind === 'available' && multitrackNotice('upgradable-video');
  if (kind === 'upgrading') {
    return (
      <p className="qx-note" role="status">
        <span className="qx-spinner" />
        <Spell>{SONG_UPGRADE_COPY.upgrading}</Spell>
      </p>
    );
  }
  if (!notice) return null;
  return (
    <MultitrackBanner notice={notice}>
      <span className="qx-actions">
        <Button variant="primary" pill disabled={isRunning} onClick={run}>
          <Icon name="wave-square" />
          <span>
            <Spell>{SONG_UPGRADE_COPY.upgrade}</Spell>
          </span>
        </Button>
      </span>
      <div>
        <Spell>{SONG_UPGRADE_COPY.keepsOldVersions}</Spell>
      </div>
    </MultitrackBanner>
  );
}

/** The old version is kept for a while. */
export function UpgradedBadge({ item }: { readonly item: HeldItem }) {
  const { panel, upgrades } = useDownloads();
  const upgrade = useOpenItem((state) => state.upgrade);
  // The state is read again only after the undo has finished; an undo that rejects skips that
  // step.
  const { isRunning, run } = useAction(`undo:${item.key}`, async () => {
    await upgrades.undo(item);
    // Where there was nothing left to undo, nobody tells of it.
    await panel.readUpgrade();
  });
  const spell = useSpell();
  const formatLongDate = useFormatLongDate();
  // This return stays below the hooks, since React needs them called in the same order at each
  // render.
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
