import { isObject, nonEmptyString, recordOf } from '../../../shared/values/json';

const NAMES = ['heading', 'label', 'name', 'title'];
const NESTED_IN = ['data', 'product', 'variant'];
const MAX_DEPTH = 3;

/** Whether an item's document, or a list of specifications, says anything of the item. */
export const hasSpecifications = (details: unknown): boolean => findList(details, (rows) => rows.length > 0);

/** Whether it says something under that very heading. */
export function hasSpecificationHeading(details: unknown, heading: string): boolean {
  const wanted = plain(heading);
  return wanted !== '' && findList(details, (rows) => rows.map(recordOf).some((row) => names(row, wanted)));
}

function names(row: Readonly<Record<string, unknown>>, wanted: string): boolean {
  const name = NAMES.map((member) => row[member]).find((value) => typeof value === 'string');
  const value = row.value ?? row.text;
  return plain(name) === wanted && (typeof value === 'number' || plain(value) !== '');
}

const plain = (text: unknown): string => (nonEmptyString(text) ? text.trim().toLowerCase() : '');

/** The store nests the same document in several ways. */
function findList(details: unknown, holds: (rows: readonly unknown[]) => boolean, depth = 0): boolean {
  if (Array.isArray(details)) return holds(details);
  if (!isObject(details) || depth > MAX_DEPTH) return false;
  const { specifications } = details;
  if (Array.isArray(specifications) && holds(specifications)) return true;
  return NESTED_IN.some((member) => isObject(details[member]) && findList(details[member], holds, depth + 1));
}
