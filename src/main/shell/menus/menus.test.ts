/*
 * Reads the templates of the application menu and of the context menu for text as data, without a
 * window. Items are reduced to short words, so that a whole menu compares as a list, and the fake
 * ports write each call into an array, which shows what was called and in which order. The two
 * builds tried, packaged off macOS and unpackaged on it, take both sides of the platform and
 * packaging conditions between them.
 */
import { expect, test } from 'vitest';
import type { ContextMenuRequest, MenuItem } from '../../../desktop/types';
import { type ApplicationMenuPorts, buildMenuTemplate } from './application-menu';
import { textContextMenuTemplate } from './text-menu';

/** One word an item: its role or label, with its keys; "-" for a separator. */
const words = (items: readonly MenuItem[] = []) =>
  items.map(({ type, role, label, accelerator }) =>
    type === 'separator' ? '-' : `${role ?? label}${accelerator ? ` ${accelerator}` : ''}`,
  );

/**
 * Ports that are given replace the recording ones. The click helper looks through the items of all
 * menus and does nothing for an unknown label, so only an entry in done proves that a click
 * arrived.
 */
function menuOf(ports: Partial<ApplicationMenuPorts>) {
  const done: unknown[] = [];
  const template = buildMenuTemplate({
    isMac: false,
    isPackaged: true,
    appName: 'Player',
    sections: [
      { name: 'store', label: 'Browse' },
      { name: 'playlists', label: 'Playlists' },
    ],
    supportEmail: 'help@example.org',
    websiteUrl: 'https://example.org/website',
    sendAction: (action) => done.push(action),
    closeWindow: () => done.push('close window'),
    // Records the address and then fails. Vitest reports unhandled rejections, so a help item that
    // let this one through would show.
    openExternal: async (url) => {
      done.push(url);
      throw new Error('no browser');
    },
    ...ports,
  });
  const click = (label: string) =>
    template
      .flatMap(({ submenu = [] }) => submenu)
      .find((item) => item.label === label)
      ?.click?.();
  return {
    template,
    menus: template.map(({ label, role, submenu }) => [label ?? role, ...words(submenu)]),
    click,
    done,
  };
}

test('a packaged build elsewhere than on macOS', () => {
  // Each list begins with the menu's label, or with its role where it has no label, as for help.
  expect(menuOf({}).menus).toEqual([
    ['File', 'New Playlist Mod+N', '-', 'Close Window Mod+W', '-', 'Sign out…'],
    ['Edit', 'undo', 'redo', '-', 'cut', 'copy', 'paste', 'delete', '-', 'selectAll'],
    ['View', 'Browse Mod+1', 'Playlists Mod+2', '-', 'resetZoom', 'zoomIn', 'zoomOut', '-', 'togglefullscreen'],
    ['Window', 'minimize', 'zoom', 'close'],
    ['help', 'Player Help', 'Contact Support', '-', 'Visit Website'],
  ]);
});

test('an unpackaged build on macOS', () => {
  const { menus } = menuOf({ isMac: true, isPackaged: false });
  // With the application's own menu at index 0, Edit is at 2, View at 3 and Window at 4.
  expect(menus[0]).toEqual(['Player', 'about', '-', 'services', '-', 'hide', 'hideOthers', 'unhide', '-', 'quit']);
  expect(menus[2]?.slice(-3)).toEqual(['pasteAndMatchStyle', 'delete', 'selectAll']);
  expect(menus[3]).toContain('toggleDevTools');
  expect(menus[4]?.slice(-2)).toEqual(['-', 'front']);
});

test('items tell the controller, and a link that fails to open is passed over', async () => {
  const { click, done } = menuOf({});
  for (const label of ['Playlists', 'New Playlist', 'Sign out…', 'Close Window', 'Player Help', 'Contact Support'])
    click(label);
  // Nothing needs awaiting: the fake openExternal records its address before its promise rejects.
  expect(done).toEqual([
    { action: 'navigate', section: 'playlists' },
    { action: 'new-playlist' },
    { action: 'sign-out' },
    'close window',
    'https://example.org/website',
    'mailto:help@example.org',
  ]);
});

// The name, what differs from the default click below, and the expected items. Blank text counts
// as no selection, and a misspelt word without suggestions still offers the dictionary, with no
// separator in front.
test.each<[string, Partial<ContextMenuRequest>, string[]]>([
  ['plain text without a selection', { selectionText: ' \n' }, []],
  ['selected plain text', { selectionText: 'word' }, ['copy']],
  ['a text field', { isEditable: true }, ['cut', 'copy', 'paste', '-', 'selectAll']],
  [
    'a misspelt word nobody knows',
    { isEditable: true, misspelledWord: 'wrod' },
    ['Add to Dictionary', '-', 'cut', 'copy', 'paste', '-', 'selectAll'],
  ],
  [
    'a misspelt word',
    { isEditable: true, misspelledWord: 'wrod', suggestions: ['word', 'rod'] },
    ['word', 'rod', '-', 'Add to Dictionary', '-', 'cut', 'copy', 'paste', '-', 'selectAll'],
  ],
])('the menu of %s', (_, click, expected) => {
  const heard: string[] = [];
  // Cut and paste are off while copy and select all are on, so the check of enabled items can tell
  // whether the flags arrive.
  const template = textContextMenuTemplate(
    {
      isEditable: false,
      selectionText: '',
      misspelledWord: '',
      suggestions: [],
      editFlags: { canCut: false, canCopy: true, canPaste: false, canSelectAll: true },
      ...click,
    },
    {
      replaceMisspelling: (word) => heard.push(`use ${word}`),
      addWordToDictionary: (word) => heard.push(`learn ${word}`),
    },
  );
  expect(words(template)).toEqual(expected);
  // Looks at items with a role alone. In a text field exactly cut and paste are disabled; plain
  // text offers at most copy, which is enabled.
  expect(template.filter(({ role, enabled }) => role && !enabled).map(({ role }) => role)).toEqual(
    click.isEditable ? ['cut', 'paste'] : [],
  );
  // Clicks in menu order. Items with a role must add nothing, so the misspelt word with two
  // suggestions gives "use word", "use rod" and "learn wrod".
  for (const item of template) item.click?.();
  expect(heard).toEqual([
    ...(click.suggestions ?? []).map((word) => `use ${word}`),
    ...(click.misspelledWord ? [`learn ${click.misspelledWord}`] : []),
  ]);
});
