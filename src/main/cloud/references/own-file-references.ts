import type { IncomingReference } from '../../../shared/slides/awaited-files';
import { isObject, type JsonRecord, nonEmptyString } from '../../../shared/values/json';

/** A reference to a file of the operator's own, which its content names. */
export type OwnFileReference = IncomingReference & { readonly hash: string };

export const ownFilesIn = (references: readonly (IncomingReference | null)[]): OwnFileReference[] =>
  references.flatMap((reference) => {
    const { type, hash } = reference ?? {};
    return type === 'user_file' && nonEmptyString(hash) ? [{ ...reference, hash }] : [];
  });

/** Every reference to a file of the operator's own, wherever a playlist's data holds it, in their order. */
export function userFileRefsOf({ slides, transitions }: Readonly<JsonRecord>): OwnFileReference[] {
  const within = (value: unknown): OwnFileReference[] => {
    if (Array.isArray(value)) return value.flatMap(within);
    if (!isObject(value)) return [];
    return [...ownFilesIn([value]), ...Object.values(value).flatMap(within)];
  };
  return [slides, transitions].flatMap(within);
}

export function collectUserFileHashes(data: Readonly<JsonRecord>): string[] {
  return [...new Set(userFileRefsOf(data).map(({ hash }) => hash))];
}

/** One file for each hash, named as its first reference names it. */
export const byHash = (refs: readonly OwnFileReference[]): ReadonlyMap<string, OwnFileReference> =>
  new Map(refs.toReversed().map((ref) => [ref.hash, ref]));
