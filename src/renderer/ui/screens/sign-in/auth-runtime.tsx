import { type ReactNode, useEffect, useState } from 'react';
import { landingSection } from '../../../../shared/tenant/sections';
import { leaveWindow } from '../../window/leaving/leaving';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { useShellStoreApi } from '../../window/shell-store';
import { AuthContext } from './state/auth-context';
import { createAuthStore } from './state/auth-store';
import { AccountSwitchDialog } from './views/account-switch-dialog';
import { SignOutDialog } from './views/sign-out-dialog';

/** Signing in and out exists over every view: it also starts from Settings, the menu and a session that has expired. */
export function AuthRuntime({ children }: { readonly children?: ReactNode }) {
  const api = useShellApi();
  const shell = useShellStoreApi();
  const log = useRendererLog();
  const [store] = useState(() =>
    createAuthStore({
      api,
      session: {
        ...shell.getState(),
        landingView: landingSection(api.tenant.config),
        sessionInterrupted() {
          const { sessionExpired, reauthModalOpen, reauthPendingAfterPlayback } = shell.getState();
          return sessionExpired || reauthModalOpen || reauthPendingAfterPlayback;
        },
        serviceRuns: () => shell.getState().deferWhilePlaying,
        leaveWindow,
      },
      log,
      window,
      now: Date.now,
      reload() {
        // What the window has noted, such as words for a slide, is the other account's.
        localStorage.clear();
        location.reload();
      },
    }),
  );
  useEffect(() => store.start(), [store]);
  return (
    <AuthContext value={store}>
      {children}
      <AccountSwitchDialog />
      <SignOutDialog />
    </AuthContext>
  );
}
