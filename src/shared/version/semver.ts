import { attempt } from '../values/attempt';

/**
 * Compares versions and never refuses one: a gate that fails on odd input strands a playlist or lets an old client
 * overwrite it. Who must be strict tests `isValid` first.
 */
export function compare(a: unknown, b: unknown): -1 | 0 | 1 {
  const left = parse(a);
  const right = parse(b);
  for (let at = 0; at < Math.max(left.length, right.length); at += 1) {
    const difference = (left[at] ?? 0) - (right[at] ?? 0);
    if (difference !== 0) return difference < 0 ? -1 : 1;
  }
  return 0;
}

/** Inclusive: a client at exactly the minimum passes. */
export function gte(version: unknown, minimum: unknown): boolean {
  return compare(version, minimum) >= 0;
}

export function lt(version: unknown, minimum: unknown): boolean {
  return compare(version, minimum) < 0;
}

/** The number each segment starts with. One without a number reads as 0 and keeps its place: "1.x.3" isn't 1.3. */
export function parse(version: unknown): readonly number[] {
  const text = attempt(() => String(version), '');
  return text.split('.').map((segment) => Number.parseInt(segment, 10) || 0);
}

const VERSION = String.raw`[0-9]+(?:\.[0-9]+){0,3}`;
const PLAIN = new RegExp(`^${VERSION}$`);
const TAGGED = new RegExp(String.raw`^(${VERSION})-[0-9A-Za-z-]+(?:\.[0-9A-Za-z-]+)*$`);

/** One to four numbers and nothing else: what a feed, the server or an editor may supply. */
export function isValid(version: unknown): version is string {
  return typeof version === 'string' && PLAIN.test(version);
}

/** For the application's own version, which may be a pre-release ("2.0.0-beta1"). */
export function isValidWithPrerelease(version: unknown): version is string {
  return typeof version === 'string' && (PLAIN.test(version) || TAGGED.test(version));
}

/** Puts a pre-release below its release, so that a tester is offered the real one. Tags aren't ordered. */
export function compareWithPrerelease(a: unknown, b: unknown): -1 | 0 | 1 {
  const left = untagged(a);
  const right = untagged(b);
  const cores = compare(left ?? a, right ?? b);
  if (cores !== 0 || (left === null) === (right === null)) return cores;
  return left === null ? 1 : -1;
}

/** The version a pre-release leads to; null for any other. */
function untagged(version: unknown): string | null {
  return (typeof version === 'string' && TAGGED.exec(version)?.[1]) || null;
}
