/*
 * Asks before one account's data on this device is replaced by another's. What the auth store
 * holds as a pending switch opens the dialog, and the two buttons hand the answer back to that
 * store. The dialog keeps no state of its own, so it closes only when the store drops the pending
 * switch or the wait begins again.
 */
import { ARRANGEMENTS_DELETED_TOO } from '../../../../../shared/customer-copy/account';
import { Button } from '../../../kit/controls/button';
import { Dialog, DialogTitle } from '../../../kit/dialogs/dialog';
import { useShellStore } from '../../../window/shell-store';
import { Spell } from '../../../window/spelling/spelling';
import { useAuth, useAuthStore } from '../state/auth-context';

/** The window is half signed in until this is answered: nothing else closes it. It waits for a service's end. */
export function AccountSwitchDialog() {
  // Only hides the question: the pending switch is left as it is, so the dialog appears once this
  // turns false.
  const waits = useShellStore((state) => state.deferWhilePlaying);
  // Null while there is nothing to ask. A switch without a previous email is worded as "a
  // different account".
  const pending = useAuth((state) => state.pendingSwitch);
  const losesArrangements = useAuth((state) => state.losesArrangements);
  // Blocks Cancel and marks the confirming button as busy, so that no second answer is given while
  // one is carried out.
  const isBusy = useAuth((state) => state.busy);
  const { confirmAccountSwitch, cancelAccountSwitch } = useAuthStore();
  return (
    <Dialog open={pending !== null && !waits} onClose={() => undefined} dismissible={false}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>Sign in as a different account?</Spell>
        </DialogTitle>
        <p id="accountSwitchBody">
          <Spell>This device has downloaded content and playlists belonging to</Spell>{' '}
          <strong>{pending?.previousEmail ?? 'a different account'}</strong>.{' '}
          <Spell>
            Your downloads, playlists and favourites for that account will be permanently deleted from this device. This
            cannot be undone. Your own media in My Media stays on this device.
          </Spell>{' '}
          {losesArrangements && <Spell>{ARRANGEMENTS_DELETED_TOO}</Spell>}
        </p>
      </div>
      <div className="qx-dialog-actions">
        <Button variant="ghost" id="accountSwitchCancelBtn" disabled={isBusy} onClick={cancelAccountSwitch}>
          <Spell>Cancel</Spell>
        </Button>
        <Button variant="destructive" id="accountSwitchConfirmBtn" busy={isBusy} onClick={confirmAccountSwitch}>
          <Spell>Delete and continue</Spell>
        </Button>
      </div>
    </Dialog>
  );
}
