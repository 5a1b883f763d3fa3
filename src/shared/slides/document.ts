import { isObject, type JsonRecord, parseJson, recordOf } from '../values/json';

/**
 * A slide as it is stored: what it shows (`visual`), sounds (`audio`), says (`text`), how long it lasts (`timing`), a
 * song's choices (`song`) and older cells that none of these can hold (`legacy`). Its members are unknown until read,
 * since a later version may have written them; what no rule names passes through every operation untouched.
 */
export type SlideDocument = JsonRecord;

export const DOCUMENT_VERSION = 1;

/** Names the member for an imported row's cells that nothing can read. It is kept, and read by the import's proof alone. */
export const SET_APART = 'set_apart';

/**
 * Names the member that keeps the references of files which aren't here, by what they are to the slide. A slot without a
 * file doesn't say what it waits for: saved to the account like that, the slide would lose its file on every computer.
 */
export const AWAITED = 'awaited';

export const VISUAL_KINDS = ['color', 'image', 'video', 'children'] as const;
export const AUDIO_SOURCES = ['file', 'visual', 'pool', 'stems'] as const;
export const PRIMARY_SOURCES = ['file', 'visual', 'stems'] as const;
export const BACKGROUND_SOURCES = ['file', 'pool'] as const;
export const TIMING_POLICIES = ['fixed', 'hold', 'loop', 'media', 'rotation'] as const;
export const TEXT_KEYS = [
  'text_content',
  'text_font_size',
  'text_font_color',
  'text_font_family',
  'text_alignment',
  'text_vertical_alignment',
] as const;

export type TimingPolicy = (typeof TIMING_POLICIES)[number];

/** Reads a document, its text, or a row that carries either as `layers`; anything else is the empty document. */
export function toDoc(input: unknown): SlideDocument {
  if (typeof input === 'string') return recordOf(parseJson(input));
  if (!isObject(input)) return {};
  return typeof input.layers === 'string' || isObject(input.layers) ? toDoc(input.layers) : input;
}

/** The two sides of a document's sound, each null unless it is a record. */
export function audioOf(doc: SlideDocument): { primary: JsonRecord | null; background: JsonRecord | null } {
  const audio = recordOf(doc.audio);
  return {
    primary: isObject(audio.primary) ? audio.primary : null,
    background: isObject(audio.background) ? audio.background : null,
  };
}

/** A slideshow plays the slides that belong to it. */
export function isSlideshow({ visual }: SlideDocument): boolean {
  return recordOf(visual).kind === 'children';
}
