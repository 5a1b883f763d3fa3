import { BLANKED_PATH } from '../../shared/log';
import {
  createPathText,
  INSIDE_WORD_APOSTROPHE,
  matchEnd,
  type PathText,
  type Sticky,
  stepsEnd,
  sticky,
  UNSPACED_PATH_STEP,
} from './path-text';

/**
 * The text without file paths, links' paths and e-mail addresses. What diagnoses a failure stays: a stack frame's
 * file, line and column, a URL's scheme and host, and the sentence around.
 */
export function redactPaths(text: string): string {
  // Most lines have none of what every path, link and address has.
  if (!/[\\/:@]/.test(text)) return text;
  const paths = createPathText(text);
  let written = '';
  let kept = 0;
  // One pass, so that what a rule leaves, itself often a path, is never read again.
  for (const { index: at } of text.matchAll(START)) {
    const taken = at < kept ? null : take(text, at, paths);
    if (!taken) continue;
    written += text.slice(kept, at) + taken.form;
    kept = taken.end;
  }
  return written + text.slice(kept);
}

/** What a rule takes from the text, and what stands there instead. */
interface Taken {
  readonly end: number;
  readonly form: string;
}

type Rule = (text: string, at: number, paths: PathText) => Taken | null;

const BLANKED_EMAIL = '<email>';

/** Every rule starts where no word goes on, at a quote, or right after an escaped line break or tab. */
const START = /(?<!\w)\S|(?<=\\[nrt])\S|['"]/gu;

function take(text: string, at: number, paths: PathText): Taken | null {
  for (const rule of RULES) {
    const taken = rule(text, at, paths);
    if (taken) return taken;
  }
  return null;
}

/** In JSON text a line break or a tab ends in a letter that is no part of a word. */
const AFTER_ESCAPE = String.raw`(?<=\\[nrt])`;
const WINDOWS_ROOT = String.raw`(?:${AFTER_ESCAPE}|(?<!\w))[A-Za-z]:[\\/]`;
/** Of a folder on the network, `\\server\share`; JSON text doubles its backslashes. */
const SHARE_ROOT = String.raw`(?:${AFTER_ESCAPE}|(?<![\w\\]))\\{2,}(?=[^\s'"\x60\\/]{1,255}[\\/])`;
const ROOT = String.raw`(?:${WINDOWS_ROOT}|${SHARE_ROOT}|(?:${AFTER_ESCAPE}|(?<![\w.]))\/)`;
const SCHEME_CHAR = '[A-Za-z0-9+.-]';

/** A window's scripts come from an address of the application's own. */
const PAGE_ORIGIN = String.raw`http:\/\/[\w-]{1,63}\.localhost(?=\/)`;
const FRAME_ROOT = sticky(
  String.raw`(?<=\(|(?:^|\s|\\n)at (?:async )?)(?:${PAGE_ORIGIN}|(?:[A-Za-z]${SCHEME_CHAR}{0,31}:\/\/)?${ROOT})`,
);

/** A frame starts only after "(" or "at ": tried at every root, it would read a line of paths again and again. */
const stackFrame: Rule = (text, at, paths) => {
  const afterRoot = matchEnd(FRAME_ROOT, text, at);
  const frame = afterRoot === -1 ? null : paths.lastFrame(afterRoot);
  return frame && { end: frame.end, form: `${BLANKED_PATH}/${text.slice(frame.start + 1, frame.end)}` };
};

const URL_SCHEME = sticky(String.raw`\b[A-Za-z]${SCHEME_CHAR}{0,31}:\/\/`);
const AUTHORITY_STEP = sticky(String.raw`[^\s'"\x60/]+|${INSIDE_WORD_APOSTROPHE}`);
/** Neither a file's name nor a signed grant: how the application's own media addresses look. */
const OPAQUE_PATH = /^(?:\/[\w~-]+)+\/?$/;

const url: Rule = (text, at) => {
  const afterScheme = matchEnd(URL_SCHEME, text, at);
  if (afterScheme === -1) return null;
  const afterAuthority = stepsEnd(AUTHORITY_STEP, text, afterScheme);
  const afterPath = text[afterAuthority] === '/' ? stepsEnd(UNSPACED_PATH_STEP, text, afterAuthority) : afterAuthority;
  const hasPath = afterPath > afterAuthority + 1;
  const end = hasPath ? afterPath : afterAuthority;

  const scheme = text.slice(at, afterScheme);
  const authority = text.slice(afterScheme, afterAuthority);
  // A password may hold an at sign, and so may a query.
  const hostStart = authority.lastIndexOf('@') + 1;
  if (/[?#]/.test(authority.slice(0, hostStart))) return { end, form: scheme + BLANKED_PATH };
  const host = authority.slice(hostStart).replace(/[?#].*/su, '');
  if (!hasPath) return { end, form: scheme + host };

  // After an escaped line break the scheme reads "nfile".
  const isOwn = host === authority && !/file:..$/i.test(scheme);
  if (isOwn && OPAQUE_PATH.test(text.slice(afterAuthority, end))) return { end, form: text.slice(at, end) };
  return { end, form: `${scheme}${host}/${BLANKED_PATH}` };
};

const LINK_SCHEME = sticky(String.raw`(?<![\w.+-])[A-Za-z]${SCHEME_CHAR}{1,31}:`);
const ALWAYS_A_LINK = /(?:mailto|sms|mms|tel|sips?|geo|magnet|callto|facetime|xmpp):$/;
const LINK_DATA = String.raw`(?!${WINDOWS_ROOT})(?:[^\s'"\x60\\:/]|:(?![\\/])|(?<=[\w.%-])\/|${INSIDE_WORD_APOSTROPHE})`;
const LINK_DATA_STEP = sticky(LINK_DATA);
const ADDRESS_MARK = '(?<!:)@(?=[A-Za-z])';
const MARK = String.raw`(?:${ADDRESS_MARK}|\?(?=[^\s'"\x60])|%(?=[0-9A-Fa-f]{2}))`;
const TO_AN_ADDRESS = sticky(`(?:(?!${MARK})${LINK_DATA}){0,255}${ADDRESS_MARK}`);
const TO_A_MARK = sticky(`(?:${LINK_DATA}){0,255}?${MARK}`);
const TO_A_MARK_BEFORE_A_COLON = sticky(`(?:(?!:)${LINK_DATA}){0,255}?${MARK}`);
/** The unspaced form first, so that it doesn't take a count that follows the number. */
const INTERNATIONAL_NUMBER = String.raw`\+[1-9](?:(?:[().-]{0,2}\d){5,14}|\d{0,3}(?:[ ().-]{1,2}\d{1,4}){1,6})`;
const QUOTED_LOCAL = String.raw`\\?"[^"\\\r\n]{1,64}\\?"@(?=\p{L})`;
const NUMBER_OR_QUOTED = sticky(`${INTERNATIONAL_NUMBER}|${QUOTED_LOCAL}`);

/** A link without "//", told from the many colon-joined values of a log line by what follows its colon. */
const link: Rule = (text, at) => {
  const data = matchEnd(LINK_SCHEME, text, at);
  if (data === -1) return null;
  const scheme = text.slice(at, data);
  const leadsTo = (pattern: Sticky) => matchEnd(pattern, text, data) !== -1;

  const afterOpening = matchEnd(NUMBER_OR_QUOTED, text, data);
  if (afterOpening === -1) {
    const isLink =
      leadsTo(TO_AN_ADDRESS) ||
      (ALWAYS_A_LINK.test(scheme) && leadsTo(TO_A_MARK)) ||
      (text[at - 1] !== ':' && leadsTo(TO_A_MARK_BEFORE_A_COLON));
    if (!isLink || "/'~".includes(text.charAt(data))) return null;
  }
  let end = stepsEnd(LINK_DATA_STEP, text, Math.max(data, afterOpening));
  while (end > data && '.,;!?)]}>'.includes(text.charAt(end - 1))) end -= 1;
  return end > data ? { end, form: scheme + BLANKED_PATH } : null;
};

const LETTER = String.raw`[\p{L}\p{Nd}]`;
const EMAIL = sticky(
  String.raw`(?:(?<=\\[nrt])|(?<![\p{L}\p{Nd}._%+\-\\]|${LETTER}'))` +
    String.raw`(?:[\p{L}\p{Nd}._%+\-]|(?<=${LETTER})'(?=${LETTER})){1,64}@` +
    // A high-density picture's name, "logo@2x.png", is no address.
    String.raw`(?!\d+[xX]\.(?:png|jpe?g|gif|webp|svg|PNG|JPE?G|GIF|WEBP|SVG)(?!${LETTER}))` +
    String.raw`(?:${LETTER}(?:[\p{L}\p{Nd}\-]{0,61}${LETTER})?\.){1,8}\p{L}{2,63}(?![\p{L}\p{Nd}_\-])`,
);

const email: Rule = (text, at) => {
  const end = matchEnd(EMAIL, text, at);
  return end === -1 ? null : { end, form: BLANKED_EMAIL };
};

const QUOTED_ROOT = sticky(`['"]${ROOT}`);

const quotedPath: Rule = (text, at, paths) => {
  const afterRoot = matchEnd(QUOTED_ROOT, text, at);
  if (afterRoot === -1) return null;
  const close = text[at] === '"' ? text.indexOf('"', afterRoot) : paths.closingApostrophe(afterRoot);
  return close === -1 ? null : { end: close + 1, form: BLANKED_PATH };
};

const BARE_ROOT = sticky(ROOT);
const FILE_LINE_COLUMN = /^[^\s'"`]+:\d+:\d+$/;

const barePath: Rule = (text, at, paths) => {
  const afterRoot = matchEnd(BARE_ROOT, text, at);
  const end = afterRoot === -1 ? -1 : paths.endOfPath(afterRoot);
  if (end === afterRoot) return null;
  const lastSegment = text.slice(at, end).split(/[\\/]/).at(-1) ?? '';
  return { end, form: FILE_LINE_COLUMN.test(lastSegment) ? `${BLANKED_PATH}/${lastSegment}` : BLANKED_PATH };
};

/** Tried in this order at every start. */
const RULES: readonly Rule[] = [stackFrame, url, link, email, quotedPath, barePath];
