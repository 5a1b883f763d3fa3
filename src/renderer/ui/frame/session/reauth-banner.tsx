/*
 * Shows a warning under the title bar while the session has expired, with a button that opens the
 * sign-in dialog. It reads two flags from the store and changes neither itself.
 */
import { SESSION_EXPIRED_COPY } from '../../../../shared/customer-copy/account';
import { Button } from '../../kit/controls/button';
import { useShellActions, useShellStore } from '../../window/shell-store';
import { Spell } from '../../window/spelling/spelling';
import { Banner } from '../banner';
import { SIGN_IN_KEEPS_DOWNLOADS } from './copy';

/** Stands until somebody signs in again, and keeps out of a service. */
export function ReauthBanner() {
  // The expiry stays in the store during a service, so the banner comes up afterwards without a
  // new message, and goes when sessionExpired is cleared.
  const isShown = useShellStore((state) => state.sessionExpired && !state.deferWhilePlaying);
  const { showReauthModal } = useShellActions();
  if (!isShown) return null;
  return (
    <Banner id="authExpiredBanner" className="auth-expired-banner" icon="user-slash" tone="warning">
      <div className="qx-row-words">
        <div id="authBannerMessage">
          <Spell>{SESSION_EXPIRED_COPY.short}</Spell>
        </div>
        <div className="auth-banner-detail">
          <Spell>{`Sign in again to keep your library and subscription up to date. ${SIGN_IN_KEEPS_DOWNLOADS}`}</Spell>
        </div>
      </div>
      <Button variant="tinted" size="sm" pill id="authBannerSignIn" onClick={showReauthModal}>
        <Spell>Sign in</Spell>
      </Button>
    </Banner>
  );
}
