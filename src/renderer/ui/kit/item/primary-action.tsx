/*
 * Shows one of four faces in an item's panel, chosen by kind: progress, a banner for files that
 * are here, a note that there are none, or the download button. Only that button can be pressed,
 * so onDownload is never called from the other three. The component keeps no state; the caller
 * moves it from one face to the next by passing another kind.
 */
import { useSpell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import './primary-action.css';
import type { StyleValues } from '../controls/style-values';

export type PrimaryActionKind = 'none' | 'download' | 'download-all' | 'downloading' | 'downloaded' | 'update';
export type DownloadPhase = 'waiting' | 'paused' | 'downloading';

/** The one large control of an item's panel: what can be done with its files, or what is happening to them. */
export function PrimaryAction({
  kind,
  remaining = 0,
  downloadPhase = 'waiting',
  percent = 0,
  onDownload,
}: {
  readonly kind: PrimaryActionKind;
  /** How many files of a half-held item aren't here yet. */
  readonly remaining?: number;
  /**
   * Read only while kind is "downloading", as percent is.
   */
  readonly downloadPhase?: DownloadPhase;
  readonly percent?: number;
  readonly onDownload: () => void;
}) {
  const spell = useSpell();
  if (kind === 'downloading') {
    return (
      <div data-primary-action={kind}>
        <DownloadProgress phase={downloadPhase} percent={percent} />
      </div>
    );
  }
  if (kind === 'downloaded' || kind === 'update') {
    return (
      <div data-primary-action={kind}>
        <DownloadedBanner update={kind === 'update'} />
      </div>
    );
  }
  if (kind === 'none') {
    return (
      <div className="qx-action" data-primary-action={kind}>
        <span>
          <Icon name="folder-open" />
          {spell('No files included')}
        </span>
      </div>
    );
  }
  // A count wins over the kind: with 3 remaining, both kinds read "Download (3 remaining)". With
  // 0, "download" reads "Download" and "download-all" reads "Download all". The button's command
  // is "download-all" in each case.
  const words = remaining > 0 ? `Download (${remaining} remaining)` : kind === 'download' ? 'Download' : 'Download all';
  return (
    <div className="qx-action" data-primary-action={kind}>
      <Button variant="primary" pill data-cmd="download-all" onClick={onDownload}>
        <Icon name="download" />
        <span>{spell(words)}</span>
      </Button>
    </div>
  );
}

/**
 * The percentage is neither rounded nor clamped here, and goes as it is into the style, the words
 * and aria-valuenow. The caller must pass a whole number from 0 to 100.
 */
function DownloadProgress({ phase, percent }: { readonly phase: DownloadPhase; readonly percent: number }) {
  const spell = useSpell();
  // The stylesheet gets the progress through this custom property, so its name must match there.
  const done: StyleValues = { '--qx-download-progress': percent };
  const words = { waiting: 'Preparing download…', paused: 'Download paused', downloading: `Downloading ${percent}%` };
  return (
    <div
      className="qx-action"
      role="progressbar"
      aria-label={spell(phase === 'paused' ? 'Download paused' : 'Downloading')}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      data-download-phase={phase}
      style={done}
    >
      <span>
        <Icon name={phase === 'paused' ? 'circle-pause' : 'download'} />
        {spell(words[phase])}
      </span>
    </div>
  );
}

export function DownloadedBanner({ update }: { readonly update: boolean }) {
  const spell = useSpell();
  return (
    <div
      className={`qx-action qx-tone-${update ? 'warning' : 'success'}`}
      data-action-kind={update ? 'update' : 'downloaded'}
    >
      <span>
        <Icon name={update ? 'circle-arrow-up' : 'circle-check'} />
        {spell(update ? 'Update available' : 'Downloaded')}
      </span>
    </div>
  );
}
