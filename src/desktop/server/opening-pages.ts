/**
 * Where a new window starts: an address that gives no answer until the window is prepared and its page known. So a window
 * costs one navigation, and no page runs without its bridge.
 */
export interface OpeningPages {
  /** With its page, when that is known already: then the answer is the page itself, and else the way to it. */
  create(page?: string): OpeningPage;
  /** Settles with the address to go to; null when no window waits at this path. */
  destination(path: string): Promise<string> | null;
}

export interface OpeningPage {
  readonly address: string;
  leadTo(address: string): void;
  /** The window has its page, or has gone. */
  end(): void;
}

/** The browser remembers a place for each path that a window opened at, so all that have no page yet have the same. */
const PATH = '/~open';

export function createOpeningPages(origin: string): OpeningPages {
  const destinations = new Map<string, Promise<string>>();
  let created = 0;
  return {
    create(page) {
      let leadTo: OpeningPage['leadTo'] = () => undefined;
      const path = page === undefined ? `${PATH}?${created}` : `/${page}`;
      const destination = new Promise<string>((resolve) => {
        leadTo = resolve;
      });
      created += 1;
      destinations.set(path, destination);
      return {
        address: `${origin}${path}`,
        leadTo: (address) => leadTo(address),
        end() {
          if (destinations.get(path) === destination) destinations.delete(path);
        },
      };
    },
    destination: (path) => destinations.get(path) ?? null,
  };
}
