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
  const compiled = new Map<string, CompiledStatement<unknown[], unknown>>();
  let depth = 0;
  let reports: (() => void)[] = [];

  const compile = (sql: string) => {
    const known = compiled.get(sql);
    if (known) return known;
    const statement = sqlite.prepare(sql);
    compiled.set(sql, statement);
    return statement;
  };

  return {
    statement<Values extends readonly Bound[], Row>(sql: string): Statement<Values, Row> {
      return {
        // What a row holds is the statement's own claim: the compiler can't read SQL.
        get: (...values) => (compile(sql).get(...values) ?? null) as Row | null,
        all: (...values) => compile(sql).all(...values) as Row[],
        run: (...values) => compile(sql).run(...values).changes,
      };
    },

    transaction<Answer>(run: () => Answer): Answer {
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
