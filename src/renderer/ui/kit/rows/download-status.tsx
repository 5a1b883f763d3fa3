import { useSpell } from '../../window/spelling/spelling';

export type DownloadState = 'complete' | 'partial' | 'downloading';

const MARKS = {
  complete: { look: 'fa-circle-check qx-tone-success', title: 'Downloaded' },
  partial: { look: 'fa-circle-half-stroke qx-tone-warning', title: 'Partially downloaded' },
} as const;

/** How much of an item is on this computer, as a mark at its row's end. */
export function DownloadStatus({ status }: { readonly status: DownloadState | null }) {
  const spell = useSpell();
  if (!status) return null;
  if (status === 'downloading') return <span className="qx-spinner" title={spell('Downloading')} />;
  const { look, title } = MARKS[status];
  return <i className={`fa-solid ${look}`} title={spell(title)} aria-hidden="true" />;
}
