/*
 * Puts up at most two notices about song upgrades: one with a button that upgrades all candidates,
 * and one that follows the upgrades under way. Both read the same upgrades state, and its `step`
 * keeps them apart: at stage 'starting' the first one tells the progress and the second stays
 * away.
 */
import {
  SONG_UPGRADE_COPY,
  songUpgradeBannerText,
  songUpgradeChecking,
  songUpgradeStarting,
  songUpgradeUnderWay,
} from '../../../../../../shared/customer-copy/song-upgrades';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ProgressBar } from '../../../../kit/progress-bar';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { useAction, useDownloads, useUpgrades } from '../../state/context';

/** The songs that are here as videos: what all of them could have, and how many are on their way to it. */
export function UpgradeAll() {
  return (
    <>
      <Offer />
      <UnderWay />
    </>
  );
}

function Offer() {
  const available = useUpgrades(({ candidates }) => candidates.length);
  const step = useUpgrades((state) => state.step);
  // The action's own running flag locks the button, while the words on it follow `step`.
  const { isRunning, run } = useAction('upgrade-all', useDownloads().upgrades.upgradeAll);
  const spell = useSpell();
  // A step keeps the notice up even with no candidates, so its done and total can still be read.
  if (available === 0 && !step) return null;
  // Both functions take done and total. A new stage needs an entry here, or the lookup gives
  // undefined and the call throws.
  const words = step
    ? { checking: songUpgradeChecking, starting: songUpgradeStarting }[step.stage](step.done, step.total)
    : SONG_UPGRADE_COPY.upgradeAllShort;
  return (
    <div className="qx-notice qx-upgrade-all">
      <Icon name="wave-square" />
      <span>{spell(songUpgradeBannerText(step?.stage === 'starting' ? step.total : available))}</span>
      <Button variant="success" size="sm" pill disabled={isRunning} onClick={run}>
        <Icon name="download" />
        <span>{spell(words)}</span>
      </Button>
    </div>
  );
}

function UnderWay() {
  const underWay = useUpgrades((state) => state.underWay);
  const started = useUpgrades((state) => state.started);
  const isStarting = useUpgrades(({ step }) => step?.stage === 'starting');
  const words = useSpell()(songUpgradeUnderWay(underWay));
  if (underWay === 0 || isStarting) return null;
  // The bar counts what is finished: with 8 started and 6 under way it stands at (8 - 6) / 8, so
  // 25 percent. Its two conditions keep out a division by zero and a negative percentage.
  return (
    <div className="qx-notice qx-upgrade-all" role="status">
      <Icon name="download" />
      <span>
        <Spell>{words}</Spell>
      </span>
      {started > 0 && underWay <= started && (
        <ProgressBar percent={Math.round(((started - underWay) / started) * 100)} label={words} />
      )}
    </div>
  );
}
