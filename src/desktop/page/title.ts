import type { Transport } from './transport';

/** The window's title is the application's: a page that sets another only makes it known. */
export function keepTitle(transport: Transport, first: string): void {
  let title = first;
  const restore = () => {
    if (document.title === title) return;
    const wanted = document.title;
    document.title = title;
    if (wanted !== '') transport.send('desktop:page-title', wanted);
  };
  addEventListener('DOMContentLoaded', () => {
    restore();
    new MutationObserver(restore).observe(document.head, { childList: true, characterData: true, subtree: true });
  });
  transport.on('desktop:title', (next) => {
    title = String(next);
    restore();
  });
}
