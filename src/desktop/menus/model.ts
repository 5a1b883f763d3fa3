import type { MenuItem } from '../types';
import { acceleratorLabel } from './accelerator';
import { standardItems } from './roles';

/** A menu as a page draws it: plain data, each item known by its place. */
export type MenuModel = readonly MenuEntry[];

export type MenuEntry =
  | { readonly type: 'separator' }
  | {
      readonly type: 'item';
      readonly id: string;
      readonly label: string;
      /** The keys that do the same, as the operator reads them; empty when there are none. */
      readonly keys: string;
      readonly enabled: boolean;
      readonly submenu: MenuModel;
    };

export function menuModel(template: readonly MenuItem[], isMac: boolean, parentId = ''): MenuModel {
  return template.map((item, index) => {
    if (item.type === 'separator') return { type: 'separator' };
    const standard = item.role && standardItems[item.role];
    const accelerator = item.accelerator ?? standard?.accelerator;
    const id = `${parentId}${index}`;
    return {
      type: 'item',
      id,
      label: item.label ?? standard?.label ?? '',
      keys: accelerator ? acceleratorLabel(accelerator, isMac) : '',
      enabled: item.enabled !== false,
      submenu: menuModel(item.submenu ?? [], isMac, `${id}.`),
    };
  });
}

export function itemAt(template: readonly MenuItem[], id: string): MenuItem | undefined {
  const [first, ...rest] = id.split('.');
  const item = template[Number(first)];
  return rest.length > 0 ? itemAt(item?.submenu ?? [], rest.join('.')) : item;
}
