import type { Columns } from '../../../shared/ipc/playlists';

/** For each field of a repository's patch, its column and the reader of what a window sends for it. */
export type ColumnReaders<Patch extends object> = {
  readonly [Field in keyof Patch]-?: readonly [column: string, read: (value: unknown) => Patch[Field]];
};

/**
 * A window's change as the repository takes it. A field may come by its column or by its own name, which wins; whatever
 * no reader is named for is left out.
 */
export function readColumns<Patch extends object>(data: Columns, readers: ColumnReaders<Patch>): Partial<Patch> {
  const patch: Partial<Patch> = {};
  for (const [field, [column, read]] of Object.entries<readonly [string, (value: unknown) => unknown]>(readers)) {
    const value = data[field] === undefined ? data[column] : data[field];
    if (value !== undefined) Object.assign(patch, { [field]: read(value) });
  }
  return patch;
}
