/** A word of a text that can be written in. */
export interface WrittenWord {
  readonly text: string;
  /** Selects it, unless the text has changed since. */
  select(): void;
}

interface Place {
  readonly text: string;
  readonly start: number;
  readonly end: number;
  select(start: number, end: number): void;
}

/** The word that the caret is in or beside, which a right-click has just put there, or the one that is selected. */
export function wordAtCaret(target: EventTarget | undefined): WrittenWord | null {
  if (!(target instanceof HTMLElement) || !target.spellcheck) return null;
  // A password or an address is no text.
  if (target instanceof HTMLInputElement && !['text', 'search'].includes(target.type)) return null;
  const place =
    target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement ? inField(target) : inPage();
  if (!place) return null;
  const { start, end } = place;
  // Made only here: the first one takes the browser longer than all else that a new page does before its own scripts.
  const segments = new Intl.Segmenter('en', { granularity: 'word' }).segment(place.text);
  const found = [start, start - 1]
    .map((at) => segments.containing(at))
    .find((one) => one?.isWordLike && end <= one.index + one.segment.length);
  if (!found) return null;
  const { segment: text, index } = found;
  return { text, select: () => place.select(index, index + text.length) };
}

function inField(field: HTMLInputElement | HTMLTextAreaElement): Place | null {
  const { value: text, selectionStart: start, selectionEnd: end } = field;
  if (start === null || end === null) return null;
  return {
    text,
    start,
    end,
    select(from, to) {
      if (field.value === text) field.setSelectionRange(from, to);
    },
  };
}

function inPage(): Place | null {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const node = range?.startContainer;
  if (!selection || !(node instanceof Text) || range?.endContainer !== node) return null;
  const text = node.data;
  return {
    text,
    start: range.startOffset,
    end: range.endOffset,
    select(from, to) {
      if (node.data === text) selection.setBaseAndExtent(node, from, node, to);
    },
  };
}
