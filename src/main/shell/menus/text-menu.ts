/*
 * Turns each right-click on page text into a menu template and pops it up when it has entries. The
 * click's edit flags, selection and spelling data decide the entries; spelling choices act on the
 * page through callbacks, while the others are roles with an enabled flag.
 */
import type { ContextMenuRequest, DesktopPage, MenuItem } from '../../../desktop/types';
import { separator } from './menu-item';

type SpelledPage = Pick<DesktopPage, 'replaceMisspelling' | 'addWordToDictionary'>;

/** Pops up the menu of every right-click on text that has something to offer. */
export function applyTextContextMenu(page: DesktopPage, popup: (template: readonly MenuItem[]) => void): void {
  page.on('context-menu', (click) => {
    const template = textContextMenuTemplate(click, page);
    if (template.length > 0) popup(template);
  });
}

export function textContextMenuTemplate(click: ContextMenuRequest, page: SpelledPage): MenuItem[] {
  const { canCut, canCopy, canPaste, canSelectAll } = click.editFlags;
  const copy: MenuItem = { role: 'copy', enabled: canCopy };
  // A selection of nothing but blanks counts as none, so the empty template keeps the menu from
  // popping up.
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

function spellingItems({ misspelledWord, suggestions }: ContextMenuRequest, page: SpelledPage): MenuItem[] {
  // The trailing separator belongs to this group, so a correctly spelled word adds neither entries
  // nor a stray line.
  if (misspelledWord === '') return [];
  return [
    ...suggestions.map((word) => ({ label: word, click: () => page.replaceMisspelling(word) })),
    ...(suggestions.length > 0 ? [separator] : []),
    { label: 'Add to Dictionary', click: () => page.addWordToDictionary(misspelledWord) },
    separator,
  ];
}
