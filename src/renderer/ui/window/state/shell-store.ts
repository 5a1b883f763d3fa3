import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CustomerProfile } from '../../../../shared/ipc/auth';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { UpdateState } from '../../../../shared/ipc/update';
import type { SectionName } from '../../../../shared/tenant/sections';
import { type Registry, register } from '../tools/registry';

export type ViewName = SectionName | 'login' | 'playback' | 'settings';

/** What a navigation carries to the screen that it opens; that screen acts on each new one. */
export interface NavigationPayload {
  readonly playlistId?: string;
  readonly newPlaylist?: true;
}

/** A surface over the whole window that draws the mini player while it is open. */
export interface MiniPlayerHost {
  readonly element: HTMLElement;
  /** The surface shows the song that is on air. */
  readonly songOnAir: boolean;
  /** Closes the surface, then runs `then`. */
  leave(then: () => void): void;
}

/** What the frame knows, and every screen reads. */
export interface ShellState {
  readonly view: ViewName;
  readonly navigationPayload: NavigationPayload | null;
  /** The side panel of the view on show is open. */
  readonly offcanvasOpen: boolean;
  /** By view: closes its open panel. */
  readonly panelClosers: Registry<() => void>;
  /** By view: takes it back to how it opens. */
  readonly viewResets: Registry<() => void>;
  /** By reason: the body's class while there is a way back. */
  readonly backReasons: Registry<string | null>;
  readonly loginBackground: string | null;
  readonly customer: CustomerProfile | null;
  /** Null while nobody knows yet. */
  readonly sessionSignedIn: boolean | null;
  readonly sessionExpired: boolean;
  readonly reauthModalOpen: boolean;
  /** The question to sign in again waits for the service's end. */
  readonly reauthPendingAfterPlayback: boolean;
  /** A service runs: what would interrupt it waits. */
  readonly deferWhilePlaying: boolean;
  /** The presenter has the whole window. */
  readonly playbackMode: boolean;
  /** The congregation watches this window: what would speak up in it by itself waits. */
  readonly seenByRoom: boolean;
  readonly hasActivePlayback: boolean;
  readonly hasMiniPlayback: boolean;
  readonly presenterCoversTitleBar: boolean;
  readonly miniPlayerHost: MiniPlayerHost | null;
  /** The view that a single item was played from: it stays mounted meanwhile. */
  readonly singleRequestSource: 'store' | 'downloads' | 'playlists' | null;
  readonly update: Pick<UpdateState, 'state'> & Partial<UpdateState>;
  readonly updateBannerDismissed: boolean;
  readonly updateRequiredDeferred: boolean;
  /** Only the last one hears a link. */
  readonly deepLinkHandlers: readonly ((url: string) => void)[];
  readonly signInHandler: (() => void) | null;
  readonly signOutHandler: (() => void) | null;
}

type PlainField =
  | 'playbackMode'
  | 'seenByRoom'
  | 'hasActivePlayback'
  | 'hasMiniPlayback'
  | 'presenterCoversTitleBar'
  | 'miniPlayerHost'
  | 'singleRequestSource'
  | 'loginBackground'
  | 'sessionSignedIn';

type Setters = { readonly [Field in PlainField as `set${Capitalize<Field>}`]: (value: ShellState[Field]) => void };

/** Made once with the store: a caller may keep them. */
export interface ShellActions extends Setters {
  navigateTo(view: ViewName, payload?: NavigationPayload): void;
  navBack(): void;
  showOffcanvas(): void;
  hideOffcanvas(): void;
  registerPanelCloser(view: ViewName, closer: () => void): Unsubscribe;
  registerViewReset(view: ViewName, reset: () => void): Unsubscribe;
  registerBackReason(reason: string, bodyClass: string | null): Unsubscribe;
  /** A completed sign-in, or null for a sign-out. */
  setCustomer(customer: CustomerProfile | null): void;
  /** A record that was read: it says nothing of the session. */
  hydrateCustomer(customer: CustomerProfile | null): void;
  setPlaybackActive(active: boolean): void;
  /** A service has begun, or is over: all that goes with it. */
  setServiceRunning(isRunning: boolean): void;
  requestReauth(): void;
  showReauthModal(): void;
  closeReauthModal(): void;
  clearSessionExpired(): void;
  flushPendingReauth(): void;
  setUpdateState(update: UpdateState): void;
  dismissUpdateBanner(): void;
  pushDeepLinkHandler(handler: (url: string) => void): Unsubscribe;
  dispatchDeepLink(url: string): void;
  registerSignInHandler(handler: () => void): Unsubscribe;
  requestSignIn(): void;
  registerSignOutHandler(handler: () => void): Unsubscribe;
  requestSignOut(): void;
}

export type ShellStore = StoreApi<ShellState & ShellActions>;
export type ShellStart = Partial<
  Pick<ShellState, 'view' | 'customer' | 'sessionSignedIn' | 'deferWhilePlaying' | 'update'>
>;

const FRESH: ShellState = {
  view: 'login',
  navigationPayload: null,
  offcanvasOpen: false,
  panelClosers: {},
  viewResets: {},
  backReasons: {},
  loginBackground: null,
  customer: null,
  sessionSignedIn: null,
  sessionExpired: false,
  reauthModalOpen: false,
  reauthPendingAfterPlayback: false,
  deferWhilePlaying: false,
  playbackMode: false,
  seenByRoom: false,
  hasActivePlayback: false,
  hasMiniPlayback: false,
  presenterCoversTitleBar: false,
  miniPlayerHost: null,
  singleRequestSource: null,
  update: { state: 'unknown' },
  updateBannerDismissed: false,
  updateRequiredDeferred: false,
  deepLinkHandlers: [],
  signInHandler: null,
  signOutHandler: null,
};

/** Every write is told before the action goes on. */
export function createShellStore(start: ShellStart = {}): ShellStore {
  return createStore((set, get) => {
    const enter =
      <Value>(
        read: (state: ShellState) => Registry<Value>,
        write: (registry: Registry<Value>) => Partial<ShellState>,
      ) =>
      (name: string, value: Value) =>
        register(name, value, { get: () => read(get()), set: (registry) => set(write(registry)) });
    const hold = (field: 'signInHandler' | 'signOutHandler') => (handler: () => void) => {
      set({ [field]: handler });
      return () => {
        if (get()[field] === handler) set({ [field]: null });
      };
    };

    return {
      ...FRESH,
      ...start,

      navigateTo(view, payload) {
        const { view: current, sessionSignedIn, viewResets, panelClosers } = get();
        if (current === 'login' && view !== 'login' && sessionSignedIn === false) return;
        set({ navigationPayload: payload ?? null });
        if (view === 'login') {
          set({
            view,
            sessionSignedIn: false,
            singleRequestSource: null,
            sessionExpired: false,
            reauthModalOpen: false,
            reauthPendingAfterPlayback: false,
          });
        } else if (view === current) (viewResets[view] ?? panelClosers[view])?.();
        else set({ view });
      },
      navBack() {
        const { panelClosers, view, hideOffcanvas } = get();
        (panelClosers[view] ?? hideOffcanvas)();
      },
      showOffcanvas: () => set({ offcanvasOpen: true }),
      hideOffcanvas: () => set({ offcanvasOpen: false }),
      registerPanelCloser: enter(
        (state) => state.panelClosers,
        (panelClosers) => ({ panelClosers }),
      ),
      registerViewReset: enter(
        (state) => state.viewResets,
        (viewResets) => ({ viewResets }),
      ),
      registerBackReason: enter(
        (state) => state.backReasons,
        (backReasons) => ({ backReasons }),
      ),

      setCustomer: (customer) => set({ customer, sessionSignedIn: customer !== null }),
      hydrateCustomer: (customer) => set({ customer }),

      setPlaybackActive(active) {
        set({ deferWhilePlaying: active });
        if (active) {
          if (get().reauthModalOpen) set({ reauthModalOpen: false, reauthPendingAfterPlayback: true });
          return;
        }
        get().flushPendingReauth();
        if (get().updateRequiredDeferred) set({ updateRequiredDeferred: false });
      },

      setServiceRunning(isRunning) {
        // Told ten times a second while it runs.
        if (get().hasActivePlayback === isRunning) return;
        set({ hasActivePlayback: isRunning, ...(!isRunning && { playbackMode: false, hasMiniPlayback: false }) });
        get().setPlaybackActive(isRunning);
      },

      requestReauth() {
        if (get().sessionSignedIn === false) return;
        set({ sessionExpired: true });
        get().showReauthModal();
      },
      showReauthModal() {
        const { sessionSignedIn, reauthModalOpen, deferWhilePlaying } = get();
        if (sessionSignedIn === false || reauthModalOpen) return;
        set(deferWhilePlaying ? { reauthPendingAfterPlayback: true } : { reauthModalOpen: true });
      },
      closeReauthModal: () => set({ reauthModalOpen: false }),
      clearSessionExpired: () => set({ sessionExpired: false, reauthPendingAfterPlayback: false }),
      flushPendingReauth() {
        if (!get().reauthPendingAfterPlayback) return;
        set({ reauthPendingAfterPlayback: false });
        get().showReauthModal();
      },

      setUpdateState(update) {
        const waits = update.state === 'update-required' && get().deferWhilePlaying;
        set({ update, ...(waits && { updateRequiredDeferred: true }) });
      },
      dismissUpdateBanner: () => set({ updateBannerDismissed: true }),

      pushDeepLinkHandler(handler) {
        set({ deepLinkHandlers: [...get().deepLinkHandlers, handler] });
        return () => set({ deepLinkHandlers: get().deepLinkHandlers.filter((standing) => standing !== handler) });
      },
      dispatchDeepLink: (url) => get().deepLinkHandlers.at(-1)?.(url),

      registerSignInHandler: hold('signInHandler'),
      requestSignIn: () => get().signInHandler?.(),
      registerSignOutHandler: hold('signOutHandler'),
      requestSignOut() {
        if (get().sessionSignedIn !== false) get().signOutHandler?.();
      },

      setPlaybackMode: (playbackMode) => set({ playbackMode }),
      setSeenByRoom: (seenByRoom) => set({ seenByRoom }),
      setHasActivePlayback: (hasActivePlayback) => set({ hasActivePlayback }),
      setHasMiniPlayback: (hasMiniPlayback) => set({ hasMiniPlayback }),
      setPresenterCoversTitleBar: (presenterCoversTitleBar) => set({ presenterCoversTitleBar }),
      setMiniPlayerHost: (miniPlayerHost) => set({ miniPlayerHost }),
      setSingleRequestSource: (singleRequestSource) => set({ singleRequestSource }),
      setLoginBackground: (loginBackground) => set({ loginBackground }),
      setSessionSignedIn: (sessionSignedIn) => set({ sessionSignedIn }),
    };
  });
}
