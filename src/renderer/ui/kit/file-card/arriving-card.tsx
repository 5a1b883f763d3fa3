import { useDownloadQueue } from '../../shell/downloads/download-queue';
import { isOwedStatus } from '../../shell/downloads/queue/queue-state';
import { byFile } from '../../shell/downloads/queue/selectors';
import { useSpell } from '../../shell/spelling/spelling';

/** How far a file has got on its way here, in whole per cent; null while it isn't, or nobody knows. */
export const useArrivingPercent = (fileId: string | null): number | null =>
  useDownloadQueue((queue) => {
    const entry = fileId === null ? null : byFile(queue, fileId);
    return entry && isOwedStatus(entry.status) ? Math.round(entry.percent) : null;
  });

/** Takes the place of a chosen file until it has come. */
export function ArrivingCard({ fileId, title }: { readonly fileId: string; readonly title?: string | null }) {
  const percent = useArrivingPercent(fileId);
  const word = useSpell()('Downloading');
  return (
    <div
      className="qx-card"
      role="progressbar"
      aria-label={title ? `${word} ${title}` : word}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent ?? undefined}
      data-file-id={fileId}
    >
      <div className="qx-poster">
        <span className="qx-spinner" />
      </div>
      <p className="qx-note">
        {title && `${title} · `}
        {word}…{percent !== null && ` ${percent}%`}
      </p>
    </div>
  );
}
