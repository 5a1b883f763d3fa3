/** What can go wrong, each at requests whose address has `at` in it: a path, an item's id, a file's. */
export type Accident = { readonly at: string; readonly times?: number } & (
  | { readonly what: 'refused'; readonly status: number; readonly code?: string }
  /** A web filter answers in the service's place, with its page or by leading to it. */
  | { readonly what: 'filtered'; readonly status: 200 | 302 | 403 | 404 }
  /** The connection breaks after half the file. */
  | { readonly what: 'dropped' }
  /** It is done, and the connection breaks before the answer. */
  | { readonly what: 'unanswered' }
  | { readonly what: 'slow'; readonly bytesPerSec: number }
  /** The announced length is off by so many bytes. */
  | { readonly what: 'wrong-length'; readonly by: number }
  /** The seller has taken the item back. */
  | { readonly what: 'withdrawn' }
  /** The file at hand has another id now. */
  | { readonly what: 'replaced'; readonly by: string }
  /** Playlists need a version that doesn't exist yet. */
  | { readonly what: 'too-new' }
  | { readonly what: 'update-required' }
  | { readonly what: 'diagnostics-wanted'; readonly request: string; readonly note: string }
);

export type Kind = Accident['what'];
type Of<What extends Kind> = Extract<Accident, { readonly what: What }>;

export interface Accidents {
  /** It goes on until it has happened so many times, or is lifted. */
  arrange(accident: Accident): void;
  /** Lifts all, or all of a kind. */
  lift(what?: Kind): void;
  /** Whether it happens now, and how; this counts as once. */
  happens<What extends Kind>(what: What, address: string): Of<What> | null;
  /** What is arranged of a kind, whatever the address. */
  arranged<What extends Kind>(what: What): readonly Of<What>[];
  all(): readonly Accident[];
}

export function createAccidents(): Accidents {
  let waiting: { readonly accident: Accident; left: number }[] = [];
  const arranged = <What extends Kind>(what: What) =>
    waiting.map(({ accident }) => accident).filter((accident): accident is Of<What> => accident.what === what);

  return {
    arrange(accident) {
      waiting.push({ accident, left: accident.times ?? Number.POSITIVE_INFINITY });
    },
    lift(what) {
      waiting = what === undefined ? [] : waiting.filter(({ accident }) => accident.what !== what);
    },
    happens(what, address) {
      const found = arranged(what).find(({ at }) => address.includes(at)) ?? null;
      const counted = waiting.find(({ accident }) => accident === found);
      if (counted) counted.left -= 1;
      waiting = waiting.filter(({ left }) => left > 0);
      return found;
    },
    arranged,
    all: () => waiting.map(({ accident }) => accident),
  };
}
