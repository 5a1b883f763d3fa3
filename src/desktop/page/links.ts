import type { Transport } from './transport';

/** Leaves it to the main process which windows the page may open, and which addresses it may go to. */
export function askBeforeLeaving(transport: Transport): void {
  const openWindow = (address: string) => transport.send('desktop:open', new URL(address, document.baseURI).href);

  window.open = (address) => {
    if (address) openWindow(String(address));
    return null;
  };

  for (const type of ['click', 'auxclick'] as const) {
    addEventListener(type, (event) => {
      const link = event.composedPath().find((part) => part instanceof HTMLAnchorElement);
      if (event.defaultPrevented || event.button === 2 || !link?.href || link.hasAttribute('download')) return;
      const wantsWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
      if (!wantsWindow && ['', '_self', '_top', '_parent'].includes(link.target)) return;
      event.preventDefault();
      openWindow(link.href);
    });
  }

  navigation.addEventListener('navigate', (event) => {
    const { sameDocument, url } = event.destination;
    const staysHere = sameDocument || event.navigationType === 'reload' || event.downloadRequest !== null;
    if (staysHere || !event.cancelable) return;
    event.preventDefault();
    transport.send('desktop:navigate', url);
  });

  // A file dropped where nobody takes it would replace the page. Text belongs into whatever field it is dropped on.
  for (const type of ['dragenter', 'dragover', 'drop'] as const) {
    addEventListener(type, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    });
  }
}
