/*
 * Runs the menus against callbacks that record what they are given: `setUp` answers a pop-up with
 * a fixed id and collects the models shown, the roles performed and the errors reported. The
 * pop-up test follows the path from template to model and from the id back to the item; the key
 * test checks which item a press reaches. The zoom test leaves the menus aside and calls
 * `carryOutRole` on a target that holds just a factor.
 */
import { expect, test, vi } from 'vitest';
import { createFakeShell } from '../testing/fake-shell';
import type { KeyInput, MenuItem } from '../types';
import { createMenus } from './menus';
import type { MenuModel } from './model';
import { carryOutRole, type RoleTarget } from './roles';

const control = (key: string): KeyInput => ({
  type: 'keyDown',
  key,
  control: true,
  shift: false,
  alt: false,
  meta: false,
});

function setUp(chosen: string | null = null) {
  const shown: MenuModel[] = [];
  const done: string[] = [];
  const errors: unknown[] = [];
  const menus = createMenus({
    isMac: false,
    showMenu: async (_window, model) => {
      shown.push(model);
      return chosen;
    },
    performRole: (_window, role) => void done.push(role),
    report: (error) => void errors.push(error),
  });
  const window = createFakeShell().windows.create({ title: '', role: '', bridge: '' });
  return { menus, window, shown, done, errors };
}

test('a pop-up menu is drawn as plain data, and the chosen item acts', async () => {
  const template: MenuItem[] = [
    { role: 'copy', enabled: false },
    { type: 'separator' },
    { label: 'More', submenu: [{ label: 'First' }, { role: 'selectAll', label: 'All of it' }] },
  ];
  // '2.1' leads to the third entry of the template, the separator counted, and to the second of
  // its submenu. That item has no `click`, so its role is performed.
  const { menus, window, shown, done } = setUp('2.1');
  menus.popup(window, template);
  // `popup` returns before the choice is carried out, so the test has to wait for it.
  await vi.waitFor(() => expect(done).toEqual(['selectAll']));
  expect(shown).toEqual([
    [
      { type: 'item', id: '0', label: 'Copy', keys: 'Ctrl+C', enabled: false, submenu: [] },
      { type: 'separator' },
      {
        type: 'item',
        id: '2',
        label: 'More',
        keys: '',
        enabled: true,
        submenu: [
          { type: 'item', id: '2.0', label: 'First', keys: '', enabled: true, submenu: [] },
          { type: 'item', id: '2.1', label: 'All of it', keys: 'Ctrl+A', enabled: true, submenu: [] },
        ],
      },
    ],
  ]);
});

test('keys reach the first enabled item that has them, and never what the page does by itself', () => {
  const { menus, window, done, errors } = setUp();
  const own = vi.fn();
  // The disabled 'Off' is skipped, so Mod+W reaches 'Close Window', which stands before the
  // `close` role. `copy` gets no entry, because the page handles its key.
  menus.setApplicationMenu([
    { label: 'File', submenu: [{ label: 'Off', accelerator: 'Mod+W', enabled: false }] },
    { label: 'Edit', submenu: [{ role: 'copy' }, { label: 'Close Window', accelerator: 'Mod+W', click: own }] },
    { label: 'Window', submenu: [{ role: 'close' }, { role: 'reload' }] },
    { label: 'Broken', accelerator: 'Mod+B', click: () => JSON.parse('{') },
  ]);

  expect(menus.pressKey(window, control('w'))).toBe(true);
  expect(own).toHaveBeenCalledOnce();
  expect(menus.pressKey(window, control('r'))).toBe(true);
  expect(done).toEqual(['reload']);
  expect(menus.pressKey(window, control('c'))).toBe(false);
  // The key counts as handled although its action throws; the error goes to `report`.
  expect(menus.pressKey(window, control('b'))).toBe(true);
  expect(errors).toHaveLength(1);
});

test('the zoom goes in steps, within its limits, and back', () => {
  let factor = 1;
  const target: Partial<RoleTarget> = {
    zoomFactor: () => factor,
    setZoomFactor: (next) => {
      factor = next;
    },
  };
  const zoom = (role: 'zoomIn' | 'zoomOut' | 'resetZoom') => carryOutRole(role, target as RoleTarget);
  zoom('zoomIn');
  zoom('zoomIn');
  expect(factor).toBeCloseTo(1.2);
  zoom('zoomOut');
  zoom('zoomOut');
  expect(factor).toBeCloseTo(1);
  // Fifty steps go past the limit, so the exact 5 shows that the factor is held there. The results
  // of single steps are compared loosely, because fractions are rounded.
  for (let times = 0; times < 50; times += 1) zoom('zoomIn');
  expect(factor).toBe(5);
  zoom('resetZoom');
  expect(factor).toBe(1);
});
