/** What is sent back: words, or a file. */
export type Answer = WrittenAnswer | FileAnswer;

export interface WrittenAnswer {
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: string;
}

export interface FileAnswer {
  readonly path: string;
  readonly filename: string;
}

export const json = (value: unknown, status = 200): WrittenAnswer => ({
  status,
  headers: { 'content-type': 'application/json; charset=utf-8' },
  body: JSON.stringify(value),
});

export const html = (body: string, status = 200): WrittenAnswer => ({
  status,
  headers: { 'content-type': 'text/html; charset=utf-8' },
  body,
});

export const done = (headers: Readonly<Record<string, string>> = {}): WrittenAnswer => ({
  status: 204,
  headers,
  body: '',
});

/** Leads a browser elsewhere, also one that has just sent a form. */
export const redirect = (location: string): WrittenAnswer => ({ status: 303, headers: { location }, body: '' });

/** A refusal in the API's form; an `action` among `more` says what the customer can do about it. */
export function problem(status: number, code: string, title: string, detail: string, more: object = {}): WrittenAnswer {
  const type = `https://api.lumaret.example/errors/${code}`;
  return json({ type, code, title, status, detail, ...more }, status);
}

export const notFound = (what: string): WrittenAnswer =>
  problem(404, 'not-found', 'Not found', `There is no such ${what}.`);
