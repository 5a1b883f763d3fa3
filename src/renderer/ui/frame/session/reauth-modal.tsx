/*
 * Puts up a wall that asks the operator to sign in again, for as long as the store's
 * reauthModalOpen is set. While it stands, it also takes over deep links and does nothing with
 * them.
 */
import { useEffect } from 'react';
import { SESSION_EXPIRED_COPY } from '../../../../shared/customer-copy/account';
import { Button } from '../../kit/controls/button';
import { Dialog, DialogTitle } from '../../kit/dialogs/dialog';
import { useShellActions, useShellStore } from '../../window/shell-store';
import { Spell } from '../../window/spelling/spelling';
import { SIGN_IN_KEEPS_DOWNLOADS } from './copy';

/** The way back in. New tokens close it, and nothing else. */
export function ReauthModal() {
  const isOpen = useShellStore((state) => state.reauthModalOpen);
  // What pushDeepLinkHandler returns serves as the effect's cleanup, so the earlier handling of
  // links comes back when the wall closes.
  const { pushDeepLinkHandler, requestSignIn } = useShellActions();
  // A link would open something under the wall.
  useEffect(() => (isOpen ? pushDeepLinkHandler(() => undefined) : undefined), [isOpen, pushDeepLinkHandler]);
  // Stays below the effect: returning sooner would change the number of hooks between draws, which
  // React does not allow.
  if (!isOpen) return null;
  return (
    <Dialog open dismissible={false} labelledBy="reauthModalTitle">
      <div className="qx-dialog-body">
        <DialogTitle id="reauthModalTitle">
          <Spell>Session Expired</Spell>
        </DialogTitle>
        <p>
          <Spell>{SESSION_EXPIRED_COPY.prompt}</Spell>
        </p>
        <p className="qx-dialog-note">
          <Spell>{SIGN_IN_KEEPS_DOWNLOADS}</Spell>
        </p>
      </div>
      <div className="qx-dialog-actions">
        <Button variant="primary" id="reauthSignInBtn" onClick={requestSignIn}>
          <Spell>Sign In</Spell>
        </Button>
      </div>
    </Dialog>
  );
}
