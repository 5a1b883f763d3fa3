/*
 * Tells the operator why a slide's media isn't ready: a plain note while it downloads, or a
 * warning with buttons to get it back. The warning finds the slide's issue in the playlists state,
 * turns it into a list of sources and draws a button for each. A click hands the row and the
 * source to `doors.recover`.
 */
import { useState } from 'react';
import { MY_MEDIA_UNREADABLE_COPY } from '../../../../../../shared/customer-copy/files';
import { type FileSource, sourcesOf } from '../../../../../../shared/files/file-sources';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlaylists } from '../../../playlists/editor';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlide } from './open-slide';

export function Downloading() {
  const isPaused = useDownloadQueue(({ paused }) => paused);
  return (
    <p className="qx-note">
      {isPaused ? <Icon name="pause" /> : <span className="qx-spinner" />}
      <Spell>{isPaused ? 'Download paused' : 'Downloading this slide’s media…'}</Spell>
    </p>
  );
}

const { chooseAgain: CHOOSE_AGAIN } = MY_MEDIA_UNREADABLE_COPY;
/**
 * The record must name every `FileSource`, so a newly added source won't compile until it has an
 * icon and labels here. `search` keeps the same label while it runs.
 */
const WAYS: Readonly<Record<FileSource, { readonly icon: string; readonly label: string; readonly running: string }>> =
  {
    search: { icon: 'magnifying-glass', label: CHOOSE_AGAIN, running: CHOOSE_AGAIN },
    store: { icon: 'arrow-down', label: 'Download file', running: 'Downloading…' },
    account: { icon: 'arrow-down', label: 'Download file', running: 'Downloading…' },
  };

/** Why a slide can't play, and the ways to mend it, the best one first. */
export function Availability() {
  const { row } = useOpenSlide();
  const issue = usePlaylists(({ issues }) => issues.find(({ slideId }) => slideId === row.id));
  const { doors } = useSlideStore();
  // One recovery at a time: null means idle, and a source marks the button that shows the spinner.
  const [running, setRunning] = useState<FileSource | null>(null);

  function recover(source: FileSource) {
    // Set before the call, so that the buttons are disabled at once. `finally` clears it whether
    // the recovery succeeds or fails, which makes another try possible.
    setRunning(source);
    void doors.recover(row, source).finally(() => setRunning(null));
  }

  // Without an issue there are no ways, so the notice shows the stock line and no buttons.
  const ways = issue ? sourcesOf(issue) : [];
  return (
    <div className="qx-notice qx-offer qx-tone-warning" role="alert">
      <Icon name="triangle-exclamation" />
      <div className="qx-row-words">
        <div>
          <Spell>{issue?.reason ?? 'File unavailable'}</Spell>
        </div>
        {ways.length > 0 && (
          <span className="qx-actions">
            {ways.map((way) => {
              const { icon, label, running: runningLabel } = WAYS[way];
              const isRunning = way === running;
              return (
                <Button key={way} variant="warning" size="sm" disabled={running !== null} onClick={() => recover(way)}>
                  {isRunning ? <span className="qx-spinner" /> : <Icon name={icon} />}
                  <Spell>{isRunning ? runningLabel : label}</Spell>
                </Button>
              );
            })}
          </span>
        )}
      </div>
    </div>
  );
}
