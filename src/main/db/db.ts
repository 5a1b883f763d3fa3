import type { Statement as CompiledStatement, Database } from 'better-sqlite3';

/** The one connection of the running application, as the repositories use it. */
export interface Db {
  /**
   * A statement, compiled at its first use and kept: one that names a column this database lacks fails alone.
   * A list of ids is bound as one JSON text: `WHERE id IN (SELECT value FROM json_each(?))`.
   */
  statement<Values extends readonly Bound[], Row = never>(sql: string): Statement<Values, Row>;
  /** Runs all of it or nothing. Inside another transaction it is undone alone, and undone again with the outer one. */
  transaction<Answer>(run: () => Answer): Answer;
  /** Runs `report` once what is being written is stored for good, never if it is undone; at once outside a transaction. */
  afterCommit(report: () => void): void;
}

export interface Statement<Values extends readonly Bound[], Row> {
  /** The first row, or null. */
  get(...values: Values): Row | null;
  all(...values: Values): Row[];
  /** Answers how many rows it changed. */
  run(...values: Values): number;
}

/** A value for the next `?`, or a record with the values of every `@name`. */
export type Bound = string | number | null | object;

export function createDb(sqlite: Database): Db {
  const compiled = new Map<string, Compiled>();
  let depth = 0;
  let reports: (() => void)[] = [];

  // A full disk makes SQLite undo the whole transaction. Whoever goes on inside would store the rest alone.
  const refuseOnceUndone = () => {
    if (depth > 0 && !sqlite.inTransaction) throw new Error('the transaction was undone');
  };

  const compile = (sql: string) => {
    refuseOnceUndone();
    const known = compiled.get(sql);
    if (known) return known;
    const made = compiledStatement(sqlite, sql);
    compiled.set(sql, made);
    return made;
  };

  return {
    statement<Values extends readonly Bound[], Row>(sql: string): Statement<Values, Row> {
      return {
        // What a row holds is the statement's own claim: the compiler can't read SQL.
        get(...values) {
          const { statement, rowOf } = compile(sql);
          const cells = statement.get(...values);
          return cells ? (rowOf(cells) as Row) : null;
        },
        all(...values) {
          const { statement, rowOf } = compile(sql);
          return statement.all(...values).map(rowOf) as Row[];
        },
        run: (...values) => compile(sql).statement.run(...values).changes,
      };
    },

    transaction<Answer>(run: () => Answer): Answer {
      refuseOnceUndone();
      const reportsBefore = reports.length;
      let answer: Answer;
      depth += 1;
      try {
        answer = sqlite.transaction(run)();
      } catch (failure) {
        reports.length = reportsBefore;
        throw failure;
      } finally {
        depth -= 1;
      }
      if (depth === 0) {
        const due = reports;
        reports = [];
        due.forEach(runApart);
      }
      return answer;
    },

    afterCommit(report) {
      if (depth === 0) report();
      else reports.push(report);
    },
  };
}

interface Compiled {
  readonly statement: CompiledStatement<unknown[], unknown[]>;
  rowOf(cells: readonly unknown[]): object;
}

/** Rows are read as lists: the driver takes twice as long over objects, and a playlist's have some forty names each. */
function compiledStatement(sqlite: Database, sql: string): Compiled {
  const statement = sqlite.prepare<unknown[], unknown[]>(sql);
  const columns = statement.reader ? statement.raw().columns() : [];
  const names = columns.map(({ name }) => name);
  // A copy of one row has all names at once; they would cost more one by one.
  const blank: Record<string, unknown> = Object.fromEntries(names.map((name) => [name, null]));
  return {
    statement,
    rowOf(cells) {
      const row = { ...blank };
      names.forEach((name, index) => {
        row[name] = cells[index];
      });
      return row;
    },
  };
}

/** What is stored stays stored: a report that fails neither fails its writer nor keeps back the next report. */
function runApart(report: () => void): void {
  try {
    report();
  } catch (failure) {
    queueMicrotask(() => {
      throw failure;
    });
  }
}
