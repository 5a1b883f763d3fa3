import type { MenuItem, MenuRole } from '../../../desktop/types';

export const separator: MenuItem = { type: 'separator' };

/** Items whose label, keys and behaviour are the platform's own. */
export const standard = (...roles: MenuRole[]): MenuItem[] => roles.map((role) => ({ role }));
