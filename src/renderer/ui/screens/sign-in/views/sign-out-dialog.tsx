import { ConfirmDialog } from '../../../kit/dialogs/confirm-dialog';
import { useAuth, useAuthStore } from '../state/auth-context';

const PROMPT = {
  title: 'Sign out',
  message:
    'Signing out removes your downloaded content and playlists from this device. Your own media in My Media stays on this device.',
  confirmText: 'Sign out',
  destructive: true,
} as const;

export function SignOutDialog() {
  const isOpen = useAuth((state) => state.signOutConfirmOpen);
  const { confirmSignOut, cancelSignOut } = useAuthStore();
  return (
    <ConfirmDialog prompt={isOpen ? PROMPT : null} onAnswer={(yes) => (yes ? confirmSignOut() : cancelSignOut())} />
  );
}
