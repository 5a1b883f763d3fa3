// "Text", "text: notices" and "TEXT-only" name their text; "Textures" and "Text2" don't.
const NAMES_ITS_TEXT = /^text(?![\p{L}\p{N}_])/iu;

/** The title of a slide that carries words over its picture, unless the title already says so. */
export function withTextPrefix(title: string): string {
  return NAMES_ITS_TEXT.test(title.trim()) ? title : `Text + ${title}`;
}
