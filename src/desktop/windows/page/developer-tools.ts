import type { Browser } from '../../browser/browser';

/** The developer tools of one page, in a window of the browser's own. Absent `open` means the other way round. */
export function createDeveloperTools(browser: Browser, pageTarget: () => string | undefined) {
  let shown: string | null = null;

  return async function toggle(open?: boolean): Promise<void> {
    const { devTools } = browser;
    const targetId = pageTarget();
    if (!devTools || targetId === undefined) return;
    if (shown !== null) {
      const closing = shown;
      shown = null;
      // It fails when the operator has closed them, which is no reason not to open them again.
      const wasOpen = await devTools.send('Target.closeTarget', { targetId: closing }).then(
        () => true,
        () => false,
      );
      if (wasOpen && !open) return;
    }
    shown = (await devTools.send('Target.openDevTools', { targetId })).targetId;
  };
}
