import { randomBytes } from 'node:crypto';

/**
 * Where a new window starts: an address that gives no answer until the window is prepared and its page known, and then
 * leads there. So a window costs one navigation, and no page runs without its bridge.
 */
export interface OpeningPages {
  create(): OpeningPage;
  /** Settles with the address to go to; null when no window waits at this path. */
  destination(path: string): Promise<string> | null;
}

export interface OpeningPage {
  readonly path: string;
  leadTo(address: string): void;
}

const PREFIX = '/~open/';

export function createOpeningPages(): OpeningPages {
  const waiting = new Map<string, Promise<string>>();
  return {
    create() {
      const path = `${PREFIX}${randomBytes(8).toString('hex')}`;
      let leadTo: OpeningPage['leadTo'] = () => undefined;
      waiting.set(
        path,
        new Promise((resolve) => {
          leadTo = resolve;
        }),
      );
      return { path, leadTo: (address) => leadTo(address) };
    },
    destination: (path) => waiting.get(path) ?? null,
  };
}
