import type { HttpAnswer, HttpRequest } from '../utils/http';

const TIMEOUT_MS = 15_000;

/** Posts a form, its fields in the given order; any status is an answer. */
export function postForm(
  request: HttpRequest,
  url: string,
  form: Readonly<Record<string, string>>,
  timeoutMs = TIMEOUT_MS,
): Promise<HttpAnswer> {
  return request(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(form).toString(),
    timeoutMs,
  });
}

/** Blanks the tokens of a JSON or form body, for the field log. */
export function redactTokens(text: string): string {
  return text.replace(/("?\b(?:access|refresh)_token"?\s*[:=]\s*"?)[^"&\s,}]+/gi, '$1[redacted]');
}
