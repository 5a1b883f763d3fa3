import { useEffect } from 'react';
import { SESSION_EXPIRED_COPY } from '../../../../shared/customer-copy/account';
import { Button } from '../../kit/controls/button';
import { Dialog, DialogTitle } from '../../kit/dialogs/dialog';
import { useShellActions, useShellStore } from '../../window/shell-store';
import { Spell } from '../../window/spelling/spelling';
import { SIGN_IN_KEEPS_DOWNLOADS } from './copy';

/**
 * The way back in, which the banner opens again. Whoever can't sign in just before a service has all that is on this computer
 * to play.
 */
export function ReauthModal() {
  const isOpen = useShellStore((state) => state.reauthModalOpen);
  const { pushDeepLinkHandler, requestSignIn, closeReauthModal } = useShellActions();
  // A link would open something under the wall.
  useEffect(() => (isOpen ? pushDeepLinkHandler(() => undefined) : undefined), [isOpen, pushDeepLinkHandler]);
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
        <Button variant="ghost" onClick={closeReauthModal}>
          <Spell>Not now</Spell>
        </Button>
        <Button variant="primary" id="reauthSignInBtn" onClick={requestSignIn}>
          <Spell>Sign In</Spell>
        </Button>
      </div>
    </Dialog>
  );
}
