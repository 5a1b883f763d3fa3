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
  readonly address: string;
  leadTo(address: string): void;
  /** The window has gone. */
  end(): void;
}

/** The browser remembers a place for each path that a window opened at, so all have the same. */
const PATH = '/~open';

export function createOpeningPages(origin: string): OpeningPages {
  const destinations = new Map<string, Promise<string>>();
  let created = 0;
  return {
    create() {
      let leadTo: OpeningPage['leadTo'] = () => undefined;
      const path = `${PATH}?${created}`;
      created += 1;
      destinations.set(
        path,
        new Promise((resolve) => {
          leadTo = resolve;
        }),
      );
      return {
        address: `${origin}${path}`,
        leadTo: (address) => leadTo(address),
        end: () => void destinations.delete(path),
      };
    },
    destination: (path) => destinations.get(path) ?? null,
  };
}
