import { isObject, ownMember, textOrNull } from '../values/json';

/** The seller's replacements: an old file id to the one in its place. */
export type FileAliases = Readonly<Record<string, unknown>>;

/** A map may lead in a circle. */
const MAX_HOPS = 10;

/** The file that stands at the end of a file's replacements; the file itself where it has none. */
export function resolveAliasId(aliases: unknown, fileId: string): string {
  if (!isObject(aliases)) return fileId;
  let current = fileId;
  for (let hop = 0; hop < MAX_HOPS; hop += 1) {
    const next = textOrNull(ownMember(aliases, current));
    if (next === null || next === current) break;
    current = next;
  }
  return current;
}
