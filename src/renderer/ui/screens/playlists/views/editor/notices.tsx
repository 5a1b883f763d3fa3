/*
 * Puts up to two notices above the running order: one on the live playlist, one on the files. The
 * files notice goes by precedence, from a batch of the open playlist, to a request with no batch
 * yet, to the faults found in the playlist. Fault finding is shared through one hook, so a
 * finished batch and the fault notice judge by the same facts. Downloads are started and cancelled
 * through the store.
 */
import { Fragment, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ProgressBar } from '../../../../kit/progress-bar';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { downloadedFiles } from '../../copy';
import { type DownloadBatch, isGathering, isLive, usePlaylists, usePlaylistsStore } from '../../editor';
import { batchPercent, unsettledOf } from '../../facts/batch-progress';
import { liveLine } from '../../facts/live-line';
import { playlistFaults } from '../../facts/playlist-faults';
import { serviceMusic } from '../../service-music';

/** What there is to know before anybody reads the running order. */
export const EditorNotices = () => (
  <div className="qx-editor-notices">
    <LiveNotice />
    <FilesNotice />
  </div>
);

/**
 * Needs an entry for each tone that liveLine can return, as the tone is used directly as the key.
 */
const TONE_ICONS = { info: 'play', success: 'check', warning: 'triangle-exclamation' } as const;

function LiveNotice() {
  const isOnAir = usePlaylists(isLive);
  const liveResult = usePlaylists((state) => state.liveResult);
  const applyInFlight = usePlaylists((state) => state.applyInFlight);
  const liveDiff = usePlaylists((state) => state.liveDiff);
  // Comes after the hooks because React needs the same hooks to run in each render.
  if (!isOnAir) return null;
  // A waiting line shows the spinner in place of its tone's icon, though the tone still colours
  // the notice.
  const { message, tone, isWaiting } = liveLine({ liveResult, applyInFlight, liveDiff });
  return (
    <div className={`qx-notice qx-tone-${tone}`} role="status">
      {isWaiting ? <span className="qx-spinner" /> : <Icon name={TONE_ICONS[tone]} />}
      <span>
        <Spell>{message}</Spell>
      </span>
    </div>
  );
}

/** The open playlist's files: on their way, or what is wrong with them. */
function FilesNotice() {
  const playlistId = usePlaylists(({ playlist }) => playlist?.id);
  const isAsking = usePlaylists(isGathering);
  // A batch that belongs to another playlist is treated as none, so its progress doesn't appear
  // over the playlist that is open.
  const batch = usePlaylists((state) => (state.batch?.playlistId === playlistId ? state.batch : null));
  if (batch) return <BatchNotice batch={batch} />;
  // Between asking and the first batch there is nothing to count, so the bar stands at 0. This
  // also keeps the faults from showing while their download is being prepared.
  return isAsking ? <Progress message="Downloading…" percent={0} /> : <FaultsNotice />;
}

/**
 * Follows one batch from its first file to its last. With 12 files of which 5 are unsettled, it
 * reads "7 of 12 files"; at 0 unsettled it changes to a full bar with a check and no Cancel
 * button.
 */
function BatchNotice({ batch }: { readonly batch: DownloadBatch }) {
  const { cancelBatch } = usePlaylistsStore();
  const isPaused = useDownloadQueue(({ paused }) => paused);
  const { canDownload: lacksMore } = useFaults();
  const open = unsettledOf(batch).length;
  const { length } = batch.fileIds;
  if (open === 0) {
    // A settled batch doesn't prove the playlist whole. If the faults still include something to
    // download, the message gives the number of files and doesn't claim that all succeeded.
    const message = lacksMore ? downloadedFiles(length) : 'All files downloaded successfully';
    return <Progress message={message} percent={100} icon="check" />;
  }
  const files = `${length - open} of ${length} files`;
  return (
    <Progress
      message={isPaused ? `Download paused · ${files}` : `Downloading… ${files}`}
      icon={isPaused ? 'pause' : null}
      percent={batchPercent(batch)}
    >
      <Button variant="text" onClick={() => void cancelBatch()}>
        <Spell>Cancel</Spell>
      </Button>
    </Progress>
  );
}

/**
 * The common look of a download notice. Without an icon it spins, and 'check' also gives it the
 * success tone; trimEnd removes the space left in the class name when there is no tone.
 */
function Progress({
  message,
  percent,
  icon = null,
  children,
}: {
  readonly message: string;
  readonly percent: number;
  /** Null while it goes on. */
  readonly icon?: 'check' | 'pause' | null;
  readonly children?: ReactNode;
}) {
  const spell = useSpell();
  return (
    <div className={`qx-notice ${icon === 'check' ? 'qx-tone-success' : ''}`.trimEnd()} role="status">
      {icon ? <Icon name={icon} /> : <span className="qx-spinner" />}
      <span>{spell(message)}</span>
      {children}
      <ProgressBar percent={percent} label={spell('Downloading')} />
    </div>
  );
}

/**
 * Gathers what playlistFaults needs from two stores, the playlists' and the service music's, so a
 * change in either brings the faults up to date.
 */
function useFaults() {
  const playlist = usePlaylists(
    useShallow(
      ({
        slides,
        issues,
        transitionIssueIds,
        padCoverageIssueIds,
        backgroundIssues,
        freshlyCreatedId,
        fullViewIds,
      }) => ({
        slides,
        issues,
        transitionIssueIds,
        padCoverageIssueIds,
        backgroundIssues,
        freshlyCreatedId,
        fullViewIds,
      }),
    ),
  );
  const music = useStore(serviceMusic, ({ facts }) => facts);
  return playlistFaults(playlist, music);
}

/** What can't play, and the download that mends it. A playlist that was never whole invites to it. */
function FaultsNotice() {
  // Without clauses it shows nothing. A playlist with no first_download_at gets the friendly
  // invitation, but only if a download would help; otherwise its faults are listed as a warning
  // like those of any other.
  const { downloadMissing } = usePlaylistsStore();
  const isNew = usePlaylists(({ playlist }) => !playlist?.first_download_at);
  // True whichever playlist is being gathered for, as the id isn't compared with the open one. The
  // button is therefore disabled during another playlist's request too.
  const isBusy = usePlaylists(({ gatheringFor }) => gatheringFor !== null);
  const { clauses, canDownload } = useFaults();
  if (clauses.length === 0) return null;
  if (isNew && canDownload) {
    return (
      <div className="qx-notice qx-tone-info" role="alert">
        <Icon name="cloud-arrow-down" />
        <span>
          <Spell>Download this playlist to play it</Spell>
        </span>
        <DownloadButton variant="tinted" label="Download playlist" {...{ isBusy, downloadMissing }} />
      </div>
    );
  }
  return (
    <div className="qx-notice qx-tone-warning" role="alert">
      <Icon name="triangle-exclamation" />
      <span>
        {clauses.map((clause, index) => (
          <Fragment key={clause}>
            {index > 0 && ' · '}
            <span className="qx-clause">
              <Spell>{clause}</Spell>
            </span>
          </Fragment>
        ))}
      </span>
      {canDownload && (
        <DownloadButton variant="warning" label="Download missing files" {...{ isBusy, downloadMissing }} />
      )}
    </div>
  );
}

/** One playlist's files are asked for at a time. */
function DownloadButton({
  variant,
  label,
  isBusy,
  downloadMissing,
}: {
  readonly variant: 'tinted' | 'warning';
  readonly label: string;
  readonly isBusy: boolean;
  readonly downloadMissing: () => Promise<void>;
}) {
  // While busy, the spinner and "Downloading…" take the place of the label, and the press is
  // disabled. The promise is dropped; progress reaches the screen through the store.
  return (
    <Button variant={variant} disabled={isBusy} onClick={() => void downloadMissing()}>
      {isBusy && <span className="qx-spinner" />}
      <Spell>{isBusy ? 'Downloading…' : label}</Spell>
    </Button>
  );
}
