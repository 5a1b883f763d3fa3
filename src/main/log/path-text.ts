/**
 * How far a file path reaches in running text. Names hold spaces and apostrophes ("Kids' Songs/My Song.mp3"), and so do
 * the sentences around them ("open '/tmp/x' failed"); what follows decides which is which, within a name's length.
 */
export interface PathText {
  /** Where the path that goes on at `from` ends; `from` itself when nothing there belongs to one. */
  endOfPath(from: number): number;
  /** The last `/file:line:column` of the path that goes on at `from`. */
  lastFrame(from: number): { readonly start: number; readonly end: number } | null;
  /** The apostrophe that closes a quotation whose text begins at `from`, or -1. */
  closingApostrophe(from: number): number;
}

/** The longest file name there is: every look-ahead stops there, so that a long line is read in linear time. */
const NAME_SCAN = 255;

const NAME = String.raw`[^\s'"\x60]`;
const SEPARATOR = String.raw`[\\/]`;

/** An apostrophe that can't close a quotation: what follows it is neither a gap, nor punctuation up to one. */
export const INSIDE_WORD_APOSTROPHE = String.raw`(?<=${NAME})'(?!(?:(?![\\'])[\p{P}\p{S}]){0,${NAME_SCAN}}(?:[\s'"\x60]|\\[nrt"]|$))`;
const WORD_ENDING_APOSTROPHE = String.raw`(?<=[\p{L}\p{Nd}])'(?=[ \t])`;
const OPENING_APOSTROPHE = String.raw`(?<=[ \t])'(?=[\p{L}\p{Nd}][^'"\x60\r\n]{0,${NAME_SCAN - 1}}${INSIDE_WORD_APOSTROPHE})`;

const PATH_TEXT = `(?:${NAME}|[ \\t]|${INSIDE_WORD_APOSTROPHE}|${WORD_ENDING_APOSTROPHE}|${OPENING_APOSTROPHE})`;
const EXTENSION_AT_END = String.raw`\.[A-Za-z0-9]{1,8}(?=[\r\n'"\x60]|$)`;
const MORE_PATH = `(?=${PATH_TEXT}{0,${NAME_SCAN}}?(?:${SEPARATOR}|${EXTENSION_AT_END}))`;
/** Unlike `MORE_PATH`, a separator after a space doesn't count: there a new path starts. */
const REST_OF_NAME = `(?=[ \\t]${PATH_TEXT}{0,${NAME_SCAN}}?(?:(?<=${NAME})${SEPARATOR}|${EXTENSION_AT_END}))`;

const NAME_APOSTROPHE = `(?:${INSIDE_WORD_APOSTROPHE}|${WORD_ENDING_APOSTROPHE}${REST_OF_NAME}|${OPENING_APOSTROPHE})`;

/** A step of a path without spaces, as in a URL. */
export const UNSPACED_PATH_STEP = sticky(`${NAME}+|${NAME_APOSTROPHE}`);
const PATH_STEP = sticky(`${NAME}+|${NAME_APOSTROPHE}|[ \\t]${MORE_PATH}`);
const AT_NAME_APOSTROPHE = sticky(NAME_APOSTROPHE);
const FRAME = /[\\/][^\s'"`\\/]+:\d+:\d+/g;
const LETTER_OR_DIGIT = sticky(String.raw`[\p{L}\p{Nd}]`);

export function createPathText(text: string): PathText {
  // A path or a quotation ends at the same place from wherever in it one starts to read, so each is read only once.
  let path: { from: number; end: number; frame?: { start: number; end: number } | null } = { from: 0, end: 0 };
  let quotation = { from: 0, end: -1, close: -1 };

  function pathAt(from: number) {
    if (from < path.from || from >= path.end) {
      path = { from, end: stepsEnd(PATH_STEP, text, from) };
    }
    return path;
  }

  return {
    endOfPath: (from) => pathAt(from).end,

    lastFrame(from) {
      const read = pathAt(from);
      if (read.frame === undefined) {
        const last = [...text.slice(read.from, read.end).matchAll(FRAME)].at(-1);
        const start = read.from + (last?.index ?? 0);
        read.frame = last ? { start, end: start + last[0].length } : null;
      }
      return read.frame && read.frame.start >= from ? read.frame : null;
    },

    closingApostrophe(from) {
      if (from < quotation.from || from > quotation.end) {
        let close = -1;
        let end = text.length;
        for (let at = text.indexOf("'", from); at !== -1; at = text.indexOf("'", at + 1)) {
          if (matchEnd(LETTER_OR_DIGIT, text, at + 1) === -1) close = at;
          if (matchEnd(AT_NAME_APOSTROPHE, text, at) !== -1) continue;
          end = at;
          break;
        }
        quotation = { from, end, close };
      }
      return quotation.close >= from ? quotation.close : -1;
    },
  };
}

/** A pattern that matches only where it is asked to. */
export type Sticky = () => RegExp;

/** Made when a text first needs it: few lines do, and all together take longer than a start can wait. */
export function sticky(source: string): Sticky {
  let pattern: RegExp | null = null;
  return () => {
    pattern ??= new RegExp(source, 'uy');
    return pattern;
  };
}

/** Where a pattern's match at `from` ends, or -1. */
export function matchEnd(sticky: Sticky, text: string, from: number): number {
  const pattern = sticky();
  pattern.lastIndex = from;
  return pattern.test(text) ? pattern.lastIndex : -1;
}

/** Where a pattern, matched again and again from `from`, ends. */
export function stepsEnd(step: Sticky, text: string, from: number): number {
  let end = from;
  for (let next = matchEnd(step, text, end); next !== -1; next = matchEnd(step, text, end)) end = next;
  return end;
}
