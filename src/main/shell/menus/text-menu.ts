import { type MenuItem, separator } from './menu-item';

/** What the page reports of a right-click. */
export interface TextClick {
  readonly isEditable: boolean;
  readonly selectionText: string;
  /** Empty when the word under the pointer is spelt well. */
  readonly misspelledWord: string;
  readonly suggestions: readonly string[];
  readonly editFlags: {
    readonly canCut: boolean;
    readonly canCopy: boolean;
    readonly canPaste: boolean;
    readonly canSelectAll: boolean;
  };
}

export interface SpelledPage {
  replaceMisspelling(word: string): void;
  addWordToDictionary(word: string): void;
}

/** Pops up the menu of every right-click on text that has something to offer. */
export function applyTextContextMenu(
  page: SpelledPage & { on(event: 'context-menu', listener: (click: TextClick) => void): unknown },
  popup: (template: readonly MenuItem[]) => void,
): void {
  page.on('context-menu', (click) => {
    const template = textContextMenuTemplate(click, page);
    if (template.length > 0) popup(template);
  });
}

export function textContextMenuTemplate(click: TextClick, page: SpelledPage): MenuItem[] {
  const { canCut, canCopy, canPaste, canSelectAll } = click.editFlags;
  const copy: MenuItem = { role: 'copy', enabled: canCopy };
  if (!click.isEditable) return click.selectionText.trim() === '' ? [] : [copy];
  return [
    ...spellingItems(click, page),
    { role: 'cut', enabled: canCut },
    copy,
    { role: 'paste', enabled: canPaste },
    separator,
    { role: 'selectAll', enabled: canSelectAll },
  ];
}

function spellingItems({ misspelledWord, suggestions }: TextClick, page: SpelledPage): MenuItem[] {
  if (misspelledWord === '') return [];
  return [
    ...suggestions.map((word) => ({ label: word, click: () => page.replaceMisspelling(word) })),
    ...(suggestions.length > 0 ? [separator] : []),
    { label: 'Add to Dictionary', click: () => page.addWordToDictionary(misspelledWord) },
    separator,
  ];
}
