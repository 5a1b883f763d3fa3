/*
 * Asks before signing out, and warns of what else that ends or deletes. The auth store opens the
 * dialog and takes the answer; the shell store only adds whether something is playing.
 */
import { ARRANGEMENTS_DELETED_TOO } from '../../../../../shared/customer-copy/account';
import { ConfirmDialog } from '../../../kit/dialogs/confirm-dialog';
import { useShellStore } from '../../../window/shell-store';
import { useAuth, useAuthStore } from '../state/auth-context';

const PROMPT = {
  title: 'Sign out',
  message:
    'Signing out removes your downloaded content and playlists from this device. Your own media in My Media stays on this device.',
  confirmText: 'Sign out',
  destructive: true,
} as const;
const ENDS_SERVICE = 'A playlist is still playing. Signing out ends it.';

export function SignOutDialog() {
  const isOpen = useAuth((state) => state.signOutConfirmOpen);
  const serviceRuns = useShellStore((state) => state.hasActivePlayback);
  const losesArrangements = useAuth((state) => state.losesArrangements);
  const { confirmSignOut, cancelSignOut } = useAuthStore();
  // Each entry is either a sentence or false. Filtering drops the false ones, so two warnings are
  // joined by one space and none gives an empty text.
  const warnings = [serviceRuns && ENDS_SERVICE, losesArrangements && ARRANGEMENTS_DELETED_TOO];
  const prompt = { ...PROMPT, warning: warnings.filter(Boolean).join(' ') };
  return (
    <ConfirmDialog prompt={isOpen ? prompt : null} onAnswer={(yes) => (yes ? confirmSignOut() : cancelSignOut())} />
  );
}
