/*
 * Draws the sign-in view from the tenant's brand and from the auth store's state. The two sign-in
 * buttons call the store, and what comes of it returns as state: busy turns both buttons off, and
 * a failure shows its message and, if there is one, its reference. That same reference goes to the
 * support panel, whose opening is local state here. The picture behind the card is handed to the
 * shell for as long as this view is mounted. It needs an AuthRuntime above it, or the auth hooks
 * throw.
 */
import { type MouseEvent, useEffect, useState } from 'react';
import { LOGIN_HELP_COPY } from '../../../../shared/customer-copy/account';
import { packagedImage } from '../../../../shared/packaged-image';
import { Button } from '../../kit/controls/button';
import { Icon } from '../../kit/controls/icon';
import { useShellApi } from '../../window/shell-api';
import { useShellActions } from '../../window/shell-store';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { useAuth, useAuthStore } from './state/auth-context';
import './views/login-screen.css';
import { LoginSupportPanel } from './views/login-support-panel';
import { PoweredByWordmark } from './views/powered-by-wordmark';

/** The first thing that a church sees: its brand, and one button. */
export function LoginScreen() {
  const brand = useShellApi().tenant.config?.brand;
  const { setLoginBackground } = useShellActions();
  const { busy, error, errorReference } = useAuth((state) => state);
  // Both are closures over the store and don't use `this`, so they can be taken off it and passed
  // as plain handlers.
  const { signIn, signUp } = useAuthStore();
  const [helpOpen, setHelpOpen] = useState(false);
  const spell = useSpell();

  // A missing bundle and 'default' both end as undefined and give login-bg.jpeg, while a bundle
  // 'north' gives north-login-bg.jpeg.
  const bundle = brand?.assetBundle === 'default' ? undefined : brand?.assetBundle;
  // The background outlives this component in the shell's state, so the cleanup has to take it
  // back when the view goes.
  useEffect(() => {
    setLoginBackground(`url("${packagedImage(bundle ? `${bundle}-login-bg.jpeg` : 'login-bg.jpeg')}")`);
    return () => setLoginBackground(null);
  }, [bundle, setLoginBackground]);

  // Must stay below the hooks, because React needs the same hooks in the same order on each
  // render, with or without a brand.
  if (!brand) return null;
  const { displayName, loginLogo = 'logo', loginLogoMaxHeight, loginSubtitle, poweredByText } = brand;
  return (
    <div className="content-view qx-login" id="loginView">
      <main className="qx-login-card">
        <img
          id="loginLogo"
          src={packagedImage(`${loginLogo}.png`)}
          alt={displayName}
          style={{ maxHeight: loginLogoMaxHeight }}
        />
        <h1 className="qx-title" id="loginTitle">
          <Spell>{`Sign in to ${displayName}`}</Spell>
        </h1>
        <p id="loginSubtitle">
          <Spell>{loginSubtitle || 'Access your library and explore new content'}</Spell>
        </p>
        <Button variant="primary" size="lg" pill id="loginBtn" disabled={busy} onClick={once(signIn)}>
          <span>{spell(busy ? 'Signing in…' : 'Sign in')}</span>
          {!busy && <Icon name="arrow-up-right-from-square" />}
        </Button>
        {error && (
          <div className="qx-note qx-tone-danger" id="loginError" role="alert">
            <Icon name="circle-exclamation" />
            <div>
              <span id="loginErrorMessage">{error}</span>
              {errorReference && (
                <span className="qx-detail" id="loginErrorReference">
                  {spell('Reference')}: {errorReference}
                </span>
              )}
            </div>
          </div>
        )}
        <p className="qx-detail" id="loginSignupPrompt">
          <Spell>{`New to ${displayName}?`}</Spell>
        </p>
        <button type="button" className="qx-link" id="loginSignupLink" disabled={busy} onClick={once(signUp)}>
          {spell('Create a free account')} <Icon name="arrow-up-right-from-square" />
        </button>
        {poweredByText && (
          <footer className="qx-detail" id="loginPoweredBy">
            Powered by <PoweredByWordmark label={poweredByText} />
          </footer>
        )}
      </main>
      <button
        type="button"
        className="qx-on-picture qx-login-help"
        id="loginHelpLink"
        title={spell(LOGIN_HELP_COPY.doorHint)}
        onClick={() => setHelpOpen(true)}
      >
        {spell('Having issues?')}
      </button>
      <LoginSupportPanel
        open={helpOpen}
        onClose={() => setHelpOpen(false)}
        supportEmail={brand.diagnosticsEmail.trim()}
        reference={errorReference}
      />
    </div>
  );
}

/** A double press would open two pages, of which the first leads nowhere. */
const once = (press: () => void) => (event: MouseEvent) => {
  // The browser counts clicks in detail: 1 for a single press, 2 for the second of a double one,
  // and 0 for a press by keyboard, which must pass too. Disabling by busy wouldn't catch this, as
  // busy is set after the browser has answered.
  if (event.detail < 2) press();
};
