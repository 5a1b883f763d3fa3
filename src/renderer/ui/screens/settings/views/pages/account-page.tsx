/*
 * Shows who is signed in, with the ways to manage the account online and to sign out, or a note
 * when nobody is. The customer comes from the shell's store, so the page changes over by itself on
 * signing in or out; the account's address comes from the brand.
 */
import { initialOfCustomer } from '../../../../../../shared/account/customer-initial';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { useShellActions, useShellStore } from '../../../../window/shell-store';
import { Spell } from '../../../../window/spelling/spelling';
import { useSettings } from '../../state/settings';
import { LinkButton } from '../page/link-button';
import { Page, SettingsGroup } from '../page/page';

export function AccountPage() {
  const customer = useShellStore((state) => state.customer);
  const { requestSignOut } = useShellActions();
  const { links } = useSettings().brand;
  // Stands below the hooks, which must run on each drawing, signed in or not.
  if (!customer) {
    return (
      <Page id="account" title="Account Details">
        <div className="qx-empty">
          <Icon name="user-slash" />
          <p>
            <Spell>You are not logged in. Log in to view your account details.</Spell>
          </p>
        </div>
      </Page>
    );
  }
  // With a name, the e-mail address goes on a second line. Without one, the address takes the
  // first line and is not repeated.
  const { name, email } = customer;
  return (
    <Page id="account" title="Account Details">
      <SettingsGroup>
        <div className="qx-account">
          <span className="qx-avatar" aria-hidden="true">
            {initialOfCustomer(customer)}
          </span>
          <span className="qx-row-words">
            <div>{name || email}</div>
            {name && <div>{email}</div>}
          </span>
        </div>
        <div className="qx-actions">
          <LinkButton variant="ghost" icon="arrow-up-right-from-square" link={links.account}>
            Manage Account Online
          </LinkButton>
          <Button variant="destructive" onClick={requestSignOut}>
            <Icon name="right-from-bracket" />
            <span>
              <Spell>Sign out</Spell>
            </span>
          </Button>
        </div>
      </SettingsGroup>
    </Page>
  );
}
