/** HTML: a text put into it can't become markup, and markup stays. */
export interface Markup {
  readonly html: string;
}

type Piece = Markup | string | number | null | undefined | false | readonly Piece[];

export function markup(strings: TemplateStringsArray, ...pieces: readonly Piece[]): Markup {
  // There is one more string than there are pieces, so the last lookup gives undefined, which adds
  // nothing.
  return { html: strings.map((text, at) => text + htmlOf(pieces[at])).join('') };
}

function htmlOf(piece: Piece): string {
  if (piece === null || piece === undefined || piece === false) return '';
  // A 0 is written as "0"; only null, undefined and false vanish.
  if (typeof piece === 'string' || typeof piece === 'number') return escaped(`${piece}`);
  return 'html' in piece ? piece.html : piece.map(htmlOf).join('');
}

/**
 * Quotes are replaced too, so a text can't end the quoted attribute it stands in.
 */
const escaped = (text: string): string => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
