/*
 * Draws the avatar button and its menu, with the customer's name and email on top, then the
 * settings and the sign-out. Everything is read from the shell store, and the two items only call
 * its actions.
 */
import { initialOfCustomer } from '../../../../shared/account/customer-initial';
import { Menu } from '../../kit/menus/menu';
import { MenuDivider, MenuItem } from '../../kit/menus/menu-item';
import { useShellActions, useShellStore } from '../../window/shell-store';
import { useSpell } from '../../window/spelling/spelling';

/** The signed-in account, and the way to its settings. */
export function ProfileMenu() {
  const customer = useShellStore((state) => state.customer);
  const isSignedIn = useShellStore((state) => state.sessionSignedIn);
  const { navigateTo, requestSignOut } = useShellActions();
  const spell = useSpell();
  // Either one is enough: a session that is signed in before its customer is known still gets the
  // menu, and with it the way to sign out.
  if (!isSignedIn && !customer) return null;
  // Without a customer both are undefined, so the identity block is left out together with its
  // divider.
  const { name, email } = customer ?? {};
  return (
    <Menu
      align="end"
      trigger={<span id="profileInitial">{initialOfCustomer(customer)}</span>}
      triggerId="profileDropdownBtn"
      triggerClassName="qx-avatar"
      triggerLabel={spell('Account menu')}
    >
      {(name || email) && (
        <>
          <li role="none" className="qx-menu-identity">
            {name && <strong id="profileDropdownName">{name}</strong>}
            {email && (
              <span id="profileDropdownEmail" className="qx-detail">
                {email}
              </span>
            )}
          </li>
          <MenuDivider />
        </>
      )}
      <MenuItem id="settingsMenuItem" icon="gear" onClick={() => navigateTo('settings')}>
        {spell('Settings')}
      </MenuItem>
      <MenuDivider />
      <MenuItem id="logoutMenuItem" icon="right-from-bracket" onClick={requestSignOut}>
        {spell('Sign out')}
      </MenuItem>
    </Menu>
  );
}
