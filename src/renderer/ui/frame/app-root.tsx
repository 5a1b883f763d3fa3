/*
 * Draws the whole window from the outside in: an error boundary, then the providers of bridge,
 * store and download queue, then the title bar, banners, current screen and dialogs. The outermost
 * view does little beyond making a log, because an error boundary catches what fails beneath it
 * and not what fails beside it. The tenant's configuration is read next; without one, the drawing
 * stops at a notice. With one, it decides the first view, the download groups and the sections in
 * the title bar. The window-wide hooks run below the providers.
 */
import { useEffect, useState } from 'react';
import type { CorvaneAPI } from '../../../preload/corvane-api';
import { landingSection, visibleSections } from '../../../shared/tenant/sections';
import { attempt } from '../../../shared/values/attempt';
import { localeForCountry } from '../../../shared/words/spelling';
import { Button } from '../kit/controls/button';
import { EmptyState } from '../kit/empty-state';
import { ErrorBoundary } from '../kit/error-boundary';
import { ToastHost } from '../kit/toasts/toast-host';
import { createRendererLog, silentRendererLog } from '../log/renderer-log';
import { AuthRuntime } from '../screens/sign-in/auth-runtime';
import { DownloadQueueProvider } from '../window/downloads/download-queue';
import { productQueueGroups } from '../window/downloads/service-music/queue-groups';
import { ShellApiProvider } from '../window/shell-api';
import { ShellStoreProvider, useShellStore } from '../window/shell-store';
import { SpellLocaleProvider } from '../window/spelling/spelling';
import type { ShellStore } from '../window/state/shell-store';
import { holdToasts } from '../window/toasts/toasts';
import { AddToPlaylistDialog } from './add-to-playlist/add-to-playlist-dialog';
import { DownloadErrorModal } from './downloads/download-error-modal';
import { ReauthBanner } from './session/reauth-banner';
import { ReauthModal } from './session/reauth-modal';
import { SongEditorHost } from './song-editor-host';
import { useTenantTheme } from './startup/tenant-theme';
import { useBodyAttributes } from './startup/use-body-attributes';
import { useShellApiBridge } from './startup/use-shell-api-bridge';
import { TitleBar } from './title-bar/title-bar';
import { DialogWindowControls, WindowControls } from './title-bar/window-controls';
import { UnsavedQuestion } from './unsaved-question';
import { UpdateBanner } from './update/update-banner';
import { UpdateRequiredModal } from './update/update-required-modal';
import { WhatsNewToast } from './update/whats-new-toast';
import { ContentViews, type Screens } from './views/content-views';

export interface AppRootProps {
  readonly screens: Screens;
  /** The page's own bridge, when nothing else is given. */
  readonly api?: CorvaneAPI;
  readonly store?: ShellStore;
}

/** The one place that reaches for the page's bridge. */
export function getApi(): CorvaneAPI {
  // Thrown while ShellHost fills in its default for api, so it happens under the boundary and ends
  // in the reload panel.
  if (!window.corvaneAPI) throw new Error('The bridge corvaneAPI is not available: it did not load');
  return window.corvaneAPI;
}

/** The whole window. Whatever fails to be drawn in it leaves a way to reload; a service plays on meanwhile. */
export function AppRoot(props: AppRootProps) {
  // AppRoot stands outside its own boundary, so a missing bridge must not throw here: attempt is
  // given the silent log to fall back on. The state's initialiser runs at mounting, and later
  // draws keep the same log.
  const [log] = useState(() => attempt(() => createRendererLog(props.api ?? getApi()), silentRendererLog));
  return (
    <ErrorBoundary
      tag="shell.boundary.caught"
      log={log}
      fallback={<ShellErrorPanel onReload={() => location.reload()} />}
    >
      <ShellHost {...props} />
    </ErrorBoundary>
  );
}

/** A view of its own, so that a missing bridge is caught like any failure to draw. */
function ShellHost({ api = getApi(), store, screens }: AppRootProps) {
  const { config } = api.tenant;
  // Has to come before the store and the queue, since landingSection, productQueueGroups and
  // visibleSections all take a configuration.
  if (!config) {
    return (
      <ShellApiProvider api={api}>
        <ConfigurationFailed />
      </ShellApiProvider>
    );
  }
  // The order of nesting matters: ShellBody and what it draws read the store and the bridge
  // through these providers. The view in init is the landing section of this tenant.
  return (
    <ShellApiProvider api={api}>
      <ShellStoreProvider store={store} init={{ view: landingSection(config) }}>
        <DownloadQueueProvider groups={productQueueGroups(config.plugins)}>
          <ShellBody screens={screens} sections={visibleSections(config)} />
        </DownloadQueueProvider>
      </ShellStoreProvider>
    </ShellApiProvider>
  );
}

function ShellBody({ screens, sections }: Pick<AppRootProps, 'screens'> & Parameters<typeof TitleBar>[0]) {
  // Read here and not in ShellHost, which draws the store's provider and so stands above it. Until
  // there is a customer, the locale below gets the empty customer value instead of a country's
  // spelling.
  const customer = useShellStore((state) => state.customer);
  const isSigningIn = useShellStore((state) => state.view === 'login');
  useShellApiBridge();
  useBodyAttributes();
  useTenantTheme();
  return (
    <SpellLocaleProvider locale={customer && localeForCountry(customer.countryCode)}>
      <AuthRuntime>
        <div id="titleBarContainer">
          <TitleBar sections={sections} variant={isSigningIn ? 'login' : 'default'} />
        </div>
        <div id="updateBannerContainer">
          <UpdateBanner />
        </div>
        <div id="authBannerContainer">
          <ReauthBanner />
        </div>
        <ContentViews screens={screens} />
        <div id="updateRequiredModalContainer">
          <UpdateRequiredModal />
        </div>
        <ReauthModal />
        <DownloadErrorModal />
        <AddToPlaylistDialog />
        <SongEditorHost />
        <UnsavedQuestion />
        <DialogWindowControls />
        <Toasts />
        <WhatsNewToast />
      </AuthRuntime>
    </SpellLocaleProvider>
  );
}

/**
 * Takes the toast host away while the room sees this window. On the presenter the host stays, but
 * is told to show passing toasts alone, so a notice that stands until closed waits for another
 * view.
 */
function Toasts() {
  const isHeld = useShellStore((state) => state.seenByRoom);
  const isPresenterOpen = useShellStore((state) => state.view === 'playback');
  // What holdToasts returns becomes the effect's cleanup, so the hold ends when isHeld turns false
  // or the view is unmounted. Return it, or nothing ends the hold.
  useEffect(() => (isHeld ? holdToasts() : undefined), [isHeld]);
  return !isHeld && <ToastHost onlyPassing={isPresenterOpen} />;
}

/** It has to work when everything round it has stopped: no store, no bridge, no spelling. */
function ShellErrorPanel({ onReload }: { readonly onReload: () => void }) {
  return (
    <div role="alert" className="qx-boundary-view qx-scroll">
      <EmptyState icon="triangle-exclamation" title="The app hit a problem" text="Reload to carry on.">
        <Button variant="primary" onClick={onReload}>
          Reload
        </Button>
      </EmptyState>
    </div>
  );
}

/** The window can still be moved and closed. */
function ConfigurationFailed() {
  // Draws the bare window buttons and not TitleBar, which wants sections from the configuration
  // that is missing here. No store is provided at this point either, so nothing in this view may
  // read one.
  return (
    <>
      <header className="qx-title-bar">
        <WindowControls />
      </header>
      <div id="configErrorView" role="alert" className="qx-boundary-view qx-scroll">
        <EmptyState
          icon="triangle-exclamation"
          title="This app could not read its configuration and cannot start."
          text="Please reinstall it, or contact support if the problem continues."
        />
      </div>
    </>
  );
}
