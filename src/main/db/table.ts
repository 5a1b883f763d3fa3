/** A table as the code knows it: its columns, in the order of the baseline, and what their cells hold. */
export interface Table<Columns extends ColumnsOf = ColumnsOf> {
  readonly name: string;
  readonly columns: Columns;
  /** Each column with its name in a row. */
  readonly properties: readonly (readonly [column: string, property: string])[];
}

/** A row as it is read: each column under its camel-cased name, `primary_file_id` as `primaryFileId`. */
export type RowOf<Of extends Table> = {
  readonly [Name in keyof Of['columns'] & string as Property<Name>]: CellOf<Of['columns'][Name]>;
};

/** A column accepts null unless it is `notNull`, one with a default too. */
export interface Column<Cell> {
  readonly type: 'text' | 'integer' | 'real';
  readonly notNull: boolean;
  /** Never set: it carries the type of the cells. */
  readonly cell?: Cell;
}

type ColumnsOf = Readonly<Record<string, Column<unknown>>>;
type CellOf<Of> = Of extends Column<infer Cell> ? Cell : never;
type Property<Name extends string> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<Property<Tail>>}`
  : Name;

export const table = <Columns extends ColumnsOf>(name: string, columns: Columns): Table<Columns> => ({
  name,
  columns,
  properties: Object.keys(columns).map((column) => [column, propertyOf(column)]),
});

export const column = <Cell>(type: Column<Cell>['type'], notNull = false): Column<Cell> => ({ type, notNull });

/** A table with some of its columns, for a read that needs no more. */
export function narrowed<Columns extends ColumnsOf, Name extends keyof Columns & string>(
  { name, columns }: Table<Columns>,
  names: readonly Name[],
): Table<Pick<Columns, Name>> {
  return table(name, Object.fromEntries(names.map((column) => [column, columns[column]])) as Pick<Columns, Name>);
}

/** A table but for some of its columns. */
export function without<Columns extends ColumnsOf, Name extends keyof Columns & string>(
  { name, columns }: Table<Columns>,
  names: readonly Name[],
): Table<Omit<Columns, Name>> {
  const others = Object.entries(columns).filter(([column]) => !names.some((left) => left === column));
  return table(name, Object.fromEntries(others) as Omit<Columns, Name>);
}

/** What a SELECT of whole rows names; in a join, `from` is the table's alias. */
export function rowColumns({ name, properties }: Table, from = name): string {
  return properties.map(([column, property]) => `${from}.${column} AS ${property}`).join(', ');
}

/** An INSERT of the cells that `row` holds, bound by name; a column that it leaves out gets its default. */
export function insertInto<Of extends Table>(into: Of, row: Partial<RowOf<Of>>): string {
  const held = heldBy(row, into);
  const columns = held.map(([column]) => column).join(', ');
  return `INSERT INTO ${into.name} (${columns}) VALUES (${held.map(([, property]) => `@${property}`).join(', ')})`;
}

/** What an UPDATE sets for the cells that `patch` holds, bound by name; empty when it holds none. */
export function assignments<Of extends Table>(of: Of, patch: Partial<RowOf<Of>>): string {
  return heldBy(patch, of)
    .map(([column, property]) => `${column} = @${property}`)
    .join(', ');
}

/** The cells of a table that an object holds. A call may hand in a whole row where only some of it is to be written. */
export function cellsOf<Of extends Table>(of: Of, row: Partial<RowOf<Of>>): Partial<RowOf<Of>> {
  const cells: Readonly<Record<string, unknown>> = { ...row };
  return Object.fromEntries(heldBy(row, of).map(([, property]) => [property, cells[property]])) as Partial<RowOf<Of>>;
}

function heldBy(row: object, { properties }: Table): Table['properties'] {
  const cells: Readonly<Record<string, unknown>> = { ...row };
  return properties.filter(([, property]) => cells[property] !== undefined);
}

const propertyOf = (column: string) => column.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase());
