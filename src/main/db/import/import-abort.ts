/** An import that the previous release's data failed: another try by the same version would end alike. */
export class ImportAbort extends Error {
  override readonly name = 'ImportAbort';

  constructor(
    /** "import failed" or "equivalence check failed". */
    what: string,
    /** The table at fault, or "import" where that isn't known. */
    readonly aggregate: string,
    readonly expected: string,
    readonly actual: string,
  ) {
    super(`${what} on ${aggregate}`);
  }
}

export const importFailed = (aggregate: string, detail: string) =>
  new ImportAbort('import failed', aggregate, 'import', detail);
