/*
 * Shows what the open item's upgrade allows: a spinner while it is upgrading, a banner with a
 * button while it is available, and nothing in any other state.
 */
import { SONG_UPGRADE_COPY } from '../../../../../../shared/customer-copy/song-upgrades';
import { multitrackNotice } from '../../../../../../shared/songs/upgrade/multitrack-notice';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { MultitrackBanner } from '../../../../kit/item/multitrack-banner';
import { Spell } from '../../../../window/spelling/spelling';
import type { HeldItem } from '../../facts/held-item';
import { useAction, useDownloads, useOpenItem } from '../../state/context';

/** A song that is here as its video, and could be a multitrack song. */
export function UpgradeOffer({ item }: { readonly item: HeldItem }) {
  const { upgrades } = useDownloads();
  // The state is that of the open item, but the button upgrades the `item` passed in. The caller
  // has to pass the open one, or the offer and the order would concern different songs.
  const kind = useOpenItem(({ upgrade }) => upgrade?.kind);
  const { isRunning, run } = useAction(`upgrade:${item.key}`, () => upgrades.upgrade(item));
  // Any other kind makes this false, and the null check further down treats that like having no
  // notice.
  const notice = kind === 'available' && multitrackNotice('upgradable-video');
  // This has to be asked first: while upgrading, `notice` is false, and the check below would
  // leave the panel empty.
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
