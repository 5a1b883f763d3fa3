import { isObject, ownMember, textOrNull } from '../values/json';

/** A map may lead in a circle. */
const MAX_HOPS = 10;

/** The file at the end of its seller's replacements, a map from each old id to the one in its place; else the file itself. */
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
