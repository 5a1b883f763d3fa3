/*
 * Shows a chosen file's progress from the download queue, as a bar with a note, alone or within a
 * card. The queue is looked up by file id; the title serves only for the words.
 */
import { useDownloadQueue } from '../../window/downloads/download-queue';
import { isOwedStatus } from '../../window/downloads/queue/queue-state';
import { byFile } from '../../window/downloads/queue/selectors';
import { useSpell } from '../../window/spelling/spelling';

interface ArrivingFileProps {
  readonly fileId: string;
  /** What was chosen. */
  readonly title?: string | null | undefined;
}

/** How far a chosen file has got on its way here. */
function ArrivingFile({ fileId, title }: ArrivingFileProps) {
  // Rounded inside the selector: 41.2 and 41.4 both give 41.
  const percent = useDownloadQueue((queue) => {
    const entry = byFile(queue, fileId);
    // Null where the queue has no entry or its status isn't owed; the bar then has no
    // `aria-valuenow`, which makes it indeterminate, and the note shows no per cent.
    return entry && isOwedStatus(entry.status) ? Math.round(entry.percent) : null;
  });
  const word = useSpell()('Downloading');
  return (
    <div
      className="qx-note"
      role="progressbar"
      aria-label={title ? `${word} ${title}` : word}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent ?? undefined}
      data-file-id={fileId}
    >
      <span className="qx-spinner" />
      <span>
        {title && `${title} · `}
        {word}…{percent !== null && ` ${percent}%`}
      </span>
    </div>
  );
}

/** The same in the place of its card. */
export const ArrivingCard = (file: ArrivingFileProps) => (
  <div className="qx-card">
    <div className="qx-poster" />
    <ArrivingFile {...file} />
  </div>
);
