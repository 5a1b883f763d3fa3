import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { shouldWipeLocalData } from '../../../../../shared/account/session-rules';
import {
  countryOfStoredCustomer,
  readStoredCustomer,
  type StoredCustomer,
  signedInRecord,
} from '../../../../../shared/account/stored-customer';
import { reauthFailed } from '../../../../../shared/customer-copy/playlists';
import type { CustomerProfile, SignInAnswer } from '../../../../../shared/ipc/auth';
import type { Log } from '../../../../../shared/log';
import type { ShellActions, ViewName } from '../../../window/state/shell-store';
import { FAILURE_STANDS_MS, showToast } from '../../../window/toasts/toasts';
import { friendlyAuthError } from '../facts/friendly-auth-error';
import { CUSTOMER_KEY, createProfileRefresh, SESSION_EXPIRED } from './profile-refresh';

type FailedSignIn = Extract<SignInAnswer, { readonly error: string }>;

export interface AuthState {
  /** The browser has answered, and the sign-in is being finished. */
  readonly busy: boolean;
  readonly error: string | null;
  /** What the customer tells the support team. */
  readonly errorReference: string | null;
  /** Another account than the one whose data is here: the operator decides. */
  readonly pendingSwitch: { readonly previousEmail: string | null; readonly profile: CustomerProfile | null } | null;
  readonly signOutConfirmOpen: boolean;
  /** Known soon after either question is asked. */
  readonly losesArrangements: boolean;
}

export interface AuthActions {
  signIn(): Promise<void>;
  signUp(): Promise<void>;
  confirmAccountSwitch(): Promise<void>;
  cancelAccountSwitch(): Promise<void>;
  confirmSignOut(): Promise<void>;
  cancelSignOut(): void;
}

export interface AuthStore extends StoreApi<AuthState>, AuthActions {
  /** Follows the window until what it answers is called. */
  start(): () => void;
}

/** What signing in needs of the frame. */
export interface AuthSessionPort
  extends Pick<
    ShellActions,
    | 'setCustomer'
    | 'hydrateCustomer'
    | 'setSessionSignedIn'
    | 'navigateTo'
    | 'registerSignInHandler'
    | 'registerSignOutHandler'
    | 'requestReauth'
  > {
  readonly landingView: ViewName;
  /** The session has expired, or the question to sign in again stands or waits. */
  sessionInterrupted(): boolean;
  serviceRuns(): boolean;
  /** Whether nothing is left on screen that a sign-out would take with it. */
  leaveWindow(): Promise<boolean>;
}

export interface AuthPorts {
  readonly api: Pick<CorvaneAPI, 'auth' | 'api' | 'defaults' | 'songs' | 'store' | 'tenant'>;
  readonly session: AuthSessionPort;
  readonly log: Pick<Log, 'event' | 'warn'>;
  readonly window: Pick<Window, 'addEventListener' | 'removeEventListener' | 'dispatchEvent'>;
  readonly now: () => number;
  /** After a switch of accounts no screen may still hold the old one's data. */
  readonly reload: () => void;
}

/**
 * Signing in and out, as the window sees it. The main process does what can't be taken back; a customer's data goes only when
 * another account is known to have signed in, and the operator has agreed.
 */
export function createAuthStore({ api, session, log, window, now, reload }: AuthPorts): AuthStore {
  const store = createStore<AuthState>(() => ({
    busy: false,
    error: null,
    errorReference: null,
    pendingSwitch: null,
    signOutConfirmOpen: false,
    losesArrangements: false,
  }));
  const { auth, defaults } = api;
  let isAuthenticated = false;
  /** As stored, with all that earlier releases kept in it: a switch that is called off puts it back whole. */
  let previousCustomer: StoredCustomer | null = null;
  /** Anything decided since the launch knows more than the launch's own reading. */
  let isDecided = false;
  let isSwitching = false;

  const profiles = createProfileRefresh({
    api,
    session,
    log,
    now,
    isAuthenticated: () => isAuthenticated,
    remembered(customer) {
      previousCustomer = customer;
    },
  });

  const readCustomer = (): Promise<unknown> => api.store.get(CUSTOMER_KEY).catch(() => null);

  async function startFlow(intent: 'login' | 'signup'): Promise<void> {
    store.setState({ error: null, errorReference: null });
    const answer = await auth
      .startFlow({ intent })
      .catch((failure) => ({ success: false, reason: 'browser', error: String(failure), reference: '' }) as const);
    if (answer.success) await takeSignIn(answer.profile);
    else if (answer.reason !== 'superseded') tellFailure(answer);
  }

  function tellFailure({ reason, error, reference, code }: FailedSignIn): void {
    const appName = api.tenant.config?.app.appName;
    const facts = { reason, ...(code && { code }), ...(appName && { appName }) };
    const message = friendlyAuthError(error || reason, facts);
    store.setState({ busy: false, error: message, errorReference: reference || null });
    // The sign-in view, which would show it, is closed to who is signed in.
    if (isAuthenticated && !session.serviceRuns()) {
      showToast('error', reauthFailed(message), { id: 'sign-in-failed', duration: FAILURE_STANDS_MS });
    }
  }

  async function takeSignIn(profile: CustomerProfile | null): Promise<void> {
    store.setState({ busy: true });
    previousCustomer = readStoredCustomer(await readCustomer()) ?? previousCustomer;
    if (shouldWipeLocalData(previousCustomer?.id, profile?.id)) {
      askToLeave({ busy: false, pendingSwitch: { previousEmail: previousCustomer?.email ?? null, profile } });
      return;
    }
    const kept = await auth.keepSignIn().catch(() => ({ success: false }));
    if (!kept.success) store.setState({ busy: false });
    else if (isAuthenticated) {
      if (profile) await persistIdentity(profile);
      store.setState({ busy: false });
    } else await completeSignIn(profile);
  }

  async function persistIdentity(profile: CustomerProfile): Promise<void> {
    profiles.stamp(profile.id);
    const record = signedInRecord(await readCustomer(), profile);
    await api.store.set(CUSTOMER_KEY, record).catch(() => undefined);
    previousCustomer = record;
    session.setCustomer(profile);
  }

  async function completeSignIn(profile: CustomerProfile | null): Promise<void> {
    isDecided = true;
    isAuthenticated = true;
    session.setSessionSignedIn(true);
    if (profile) await persistIdentity(profile);
    session.navigateTo(session.landingView);
    defaults.install().then(
      ({ installed = 0 }) => installed > 0 && window.dispatchEvent(new Event('qx:defaults-installed')),
      () => undefined,
    );
    store.setState({ busy: false, error: null, errorReference: null, pendingSwitch: null });
  }

  function askToLeave(question: Partial<AuthState>): void {
    store.setState(question);
    api.songs.hasOwnArrangements().then(
      (losesArrangements) => store.setState({ losesArrangements }),
      () => undefined,
    );
  }

  function leave(): void {
    isDecided = true;
    isAuthenticated = false;
    store.setState({ busy: false, pendingSwitch: null });
    session.navigateTo('login');
  }

  return {
    ...store,

    start() {
      let isCurrent = true;
      const focused = () => void (isAuthenticated && profiles.refresh('focus'));
      window.addEventListener('focus', focused);
      const stops = [
        () => window.removeEventListener('focus', focused),
        session.registerSignInHandler(() => void startFlow('login')),
        session.registerSignOutHandler(() => askToLeave({ signOutConfirmOpen: true })),
      ];

      readCustomer().then((value) => {
        const stored = readStoredCustomer(value);
        if (!isCurrent || isDecided || !stored) return;
        const { id, email, name, initial } = stored;
        session.hydrateCustomer({ id, email, name, initial, countryCode: countryOfStoredCustomer(stored) ?? null });
      });
      auth.getCredentials().then(
        (answer) => {
          if (!isCurrent || isDecided) return;
          if (answer.success || (answer.hasTokens && answer.code !== 'no-tokens')) {
            session.setSessionSignedIn(true);
            isAuthenticated = true;
            if (!answer.success && answer.code === SESSION_EXPIRED) session.requestReauth();
            void profiles.refresh('boot');
          } else {
            isAuthenticated = false;
            session.navigateTo('login');
          }
        },
        () => undefined,
      );
      return () => {
        isCurrent = false;
        for (const stop of stops) stop();
      };
    },

    signIn: () => startFlow('login'),
    signUp: () => startFlow('signup'),

    async confirmAccountSwitch() {
      const { pendingSwitch } = store.getState();
      // A second press would wipe what the first one has just signed in.
      if (!pendingSwitch || isSwitching) return;
      isSwitching = true;
      store.setState({ busy: true });
      session.setSessionSignedIn(false);
      const { success } = await auth.completeAccountSwitch().catch(() => ({ success: false }));
      isSwitching = false;
      if (!success) {
        leave();
        return;
      }
      await completeSignIn(pendingSwitch.profile);
      reload();
    },

    async cancelAccountSwitch() {
      if (isSwitching) return;
      await auth.clearTokens().catch(() => undefined);
      if (previousCustomer) await api.store.set(CUSTOMER_KEY, previousCustomer).catch(() => undefined);
      leave();
    },

    async confirmSignOut() {
      store.setState({ signOutConfirmOpen: false });
      if (!(await session.leaveWindow())) return;
      isDecided = true;
      await auth.signOut().catch(() => undefined);
      previousCustomer = null;
      session.setCustomer(null);
      leave();
    },

    cancelSignOut: () => store.setState({ signOutConfirmOpen: false }),
  };
}
