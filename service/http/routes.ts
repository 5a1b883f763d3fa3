/*
 * Finds the handler for a method and path in a table of patterns. `createRouter` splits the keys
 * once, and the function it returns compares segment by segment in the table's order. The first
 * fit wins, so a literal route must stand before a named one that would match the same path.
 */
import type { Answer } from './answer';
import type { Asked } from './asked';

export type Handler = (asked: Asked) => Answer | Promise<Answer>;

/** By method and address, such as `GET /v2/stores/:store`: a name takes one segment. */
export type Routes = Readonly<Record<string, Handler>>;

export interface Route {
  readonly handler: Handler;
  readonly parts: Readonly<Record<string, string>>;
}

/** Answers who handles a request, or null. */
export function createRouter(routes: Routes): (method: string, path: string) => Route | null {
  const known = Object.entries(routes).map(([key, handler]) => {
    const [method, pattern = ''] = key.split(' ');
    return { method, segments: pattern.split('/'), handler };
  });
  return (method, path) => {
    const asked = path.split('/');
    for (const { method: wanted, segments, handler } of known) {
      if (wanted !== method || segments.length !== asked.length) continue;
      // A name needs something in its place: `/v2/stores/` doesn't fit `/v2/stores/:store`, though
      // both have four segments.
      const fits = segments.every((segment, at) =>
        segment.startsWith(':') ? asked[at] !== '' : segment === asked[at],
      );
      if (!fits) continue;
      const names = segments.flatMap((segment, at) =>
        segment.startsWith(':') ? [[segment.slice(1), at] as const] : [],
      );
      // Decoding comes after the split, so `a%2Fb` stays one segment and gives `a/b`.
      const parts = Object.fromEntries(names.map(([name, at]) => [name, decoded(asked[at] ?? '')]));
      return { handler, parts };
    }
    return null;
  };
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    // A broken escape such as `%zz` makes `decodeURIComponent` throw; the segment is then passed
    // on undecoded.
    return segment;
  }
}
