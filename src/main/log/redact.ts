import { mapTexts } from '../../shared/values/map-texts';
import { redactPaths } from './redact-paths';

const REDACTED = '<redacted>';

const TOKEN_KEYS = ['access_token', 'refresh_token', 'id_token', 'code_verifier', 'code_challenge'];

/** Every character that a bearer token may hold (RFC 6750), so that no tail of one stays behind. */
const BEARER = /Bearer\s+[\w.~+/-]+=*/g;

/** A token's pair in JSON text; the quotes carry backslashes when that text is itself a value of JSON text. */
const TOKEN_PAIR = new RegExp(String.raw`"(${TOKEN_KEYS.join('|')})(\\*)"\s*:\s*\2"[^"]+?\2"`, 'g');

/** The text without sign-in tokens; a pair keeps its key for context. */
export function redact(text: string): string {
  return text.replace(BEARER, `Bearer ${REDACTED}`).replace(TOKEN_PAIR, `"$1$2":$2"${REDACTED}$2"`);
}

/** The text as it may leave this computer: no tokens, no places, no addresses. */
export function redactText(text: string): string {
  return redactPaths(redact(text));
}

/** A copy of a JSON value with every text in it cleaned; a text anywhere under a token's key goes whole. */
export function redactDeep(value: unknown): unknown {
  return mapTexts(value, (text, keys) => (keys.some((key) => TOKEN_KEYS.includes(key)) ? REDACTED : redactText(text)));
}
