import { mapTexts } from '../../shared/values/texts/map-texts';
import { redactPaths } from './redact-paths';

const REDACTED = '<redacted>';

const TOKEN_KEYS = ['access_token', 'refresh_token', 'id_token', 'code_verifier', 'code_challenge'];

/** Every character that a bearer token may hold (RFC 6750), so that no tail of one stays behind. */
const BEARER = /Bearer\s+[\w.~+/-]+=*/g;

/**
 * A token's pair in JSON text; the quotes carry backslashes when that text is itself a value of JSON text. Where the text
 * was cut, the token's end is missing.
 */
const TOKEN_PAIR = new RegExp(String.raw`"(${TOKEN_KEYS.join('|')})(\\*)"\s*:\s*\2"[^"]+?(?:\2"|$)`, 'g');

/** A token's pair as the console prints a record, and as a form is sent. */
const PRINTED_TOKEN = new RegExp(String.raw`\b(${TOKEN_KEYS.join('|')})(: '|=)[^\s'"&]+`, 'g');

/** No stack is longer. A longer text would hold up a service while it is read, and soon take up the day's file. */
const MAX_TEXT = 16_384;
/** No place's name and no address is longer: one that the cut runs through isn't known for what it is. */
const CUT_THROUGH = 512;

/** The text without sign-in tokens; a pair keeps its key for context. */
export function redact(text: string): string {
  return text
    .replace(BEARER, `Bearer ${REDACTED}`)
    .replace(TOKEN_PAIR, `"$1$2":$2"${REDACTED}$2"`)
    .replace(PRINTED_TOKEN, `$1$2${REDACTED}`);
}

/** The text as it may leave this computer: no tokens, no places, no addresses, and no more than a reader takes in. */
export function redactText(text: string): string {
  const read = redactPaths(redact(text.slice(0, MAX_TEXT)));
  return text.length > MAX_TEXT ? `${read.slice(0, -CUT_THROUGH)}…` : read;
}

/** A copy of a JSON value with every text in it cleaned; a text anywhere under a token's key goes whole. */
export function redactDeep(value: unknown): unknown {
  return mapTexts(value, (text, keys) => (keys.some((key) => TOKEN_KEYS.includes(key)) ? REDACTED : redactText(text)));
}
