/** One finding about a song package, in plain English. */
export interface Issue {
  /** The path of the offending value, as in `sections[2].lines[0].text`; empty for the whole document. */
  field: string;
  message: string;
}

/** The path of a record's field. */
export function child(path: string, key: string): string {
  return path === '' ? key : `${path}.${key}`;
}

/** The path of a list's element. */
export function index(path: string, position: number): string {
  return `${path}[${position}]`;
}
