/*
 * Offers the full mix of a song package, shows its download and lets it be removed. useFullMix
 * makes the store that follows the mix, and FullMixNotice draws from it, with `control` deciding
 * between the offer and the progress. RemoveFullMix stands apart from that store and keeps a
 * refusal of its own.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { SONG_FULL_MIX_COPY, SONG_PACKAGE_COPY } from '../../../../../../shared/customer-copy/songs';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ProgressBar } from '../../../../kit/progress-bar';
import { useShellApi } from '../../../../window/shell-api';
import { createFullMix, type FullMixOnDisk, percentOfShare } from '../../../../window/songs/full-mix';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import type { FullMixControl } from '../../facts/song-voices';
import { useAction, useDownloads } from '../../state/context';

interface FullMixHere extends FullMixOnDisk {
  readonly download: () => void;
}

/** `isHere` stands until the main process has answered. */
export function useFullMix(packageFileId: string, isHere: boolean): FullMixHere {
  const api = useShellApi();
  // The initialiser runs on the first render only, so later values of `packageFileId` and `isHere`
  // make no new store. A component that goes over to another song needs a new mount to follow that
  // one.
  const [fullMix] = useState(() => createFullMix(api, packageFileId, isHere));
  // What `follow` returns is React's cleanup, run when the component goes away.
  useEffect(() => fullMix.follow(), [fullMix]);
  return { ...useStore(fullMix.state), download: fullMix.download };
}

export function FullMixNotice({
  control,
  fullMix: { mix, refusal, download },
}: {
  readonly control: FullMixControl;
  readonly fullMix: FullMixHere;
}) {
  // Called ahead of the early return, as a hook has to run even when nothing is drawn.
  const downloading = useSpell()(SONG_PACKAGE_COPY.fullMixDownloading);
  // The other controls, 'remove' among them, have no notice; past this line, what is not 'offer'
  // is 'progress'.
  if (control !== 'offer' && control !== 'progress') return null;
  // Only a mix of kind 'downloading' has its progress read; for another kind the bar stands at 0.
  const percent = mix.kind === 'downloading' ? percentOfShare(mix.progress) : 0;
  return (
    <section className="qx-notice" data-notice="full-mix">
      <Icon name="sliders" />
      <div className="qx-row-words">
        <div>
          <Spell>{SONG_FULL_MIX_COPY.title}</Spell>
        </div>
        <div>
          <Spell>{SONG_FULL_MIX_COPY.body}</Spell>
        </div>
        {control === 'progress' && <div>{downloading}</div>}
        {control === 'offer' && refusal !== null && (
          <div role="alert">
            <Spell>{refusal}</Spell>
          </div>
        )}
      </div>
      {control === 'offer' ? (
        <Button variant="tinted" size="sm" onClick={download}>
          <Icon name="download" />
          <span>
            <Spell>{SONG_FULL_MIX_COPY.download}</Spell>
          </span>
        </Button>
      ) : (
        <>
          <strong>{percent}%</strong>
          <ProgressBar percent={percent} label={downloading} />
        </>
      )}
    </section>
  );
}

export function RemoveFullMix({ packageFileId }: { readonly packageFileId: string }) {
  const { removeFullMix } = useDownloads().orders;
  const [refusal, setRefusal] = useState<string | null>(null);
  const { isRunning, run } = useAction(`full-mix:${packageFileId}`, async () => {
    // Clears the last refusal first, so that it does not stand beside a new attempt; the answer
    // then sets it, and null shows nothing.
    setRefusal(null);
    setRefusal(await removeFullMix(packageFileId));
  });
  return (
    <>
      <Button variant="ghost" disabled={isRunning} onClick={run}>
        <Icon name="minus" />
        <span>
          <Spell>{SONG_FULL_MIX_COPY.remove}</Spell>
        </span>
      </Button>
      {refusal && (
        <p className="qx-detail" role="alert">
          <Spell>{refusal}</Spell>
        </p>
      )}
    </>
  );
}
