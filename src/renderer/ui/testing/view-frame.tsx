/*
 * Wraps a view in the providers of the shell, all of them over one test bridge, and returns the
 * element without rendering it. A test renders `framed`, then plays the main process through
 * `bridge` and reads or changes the shell's state through `store`.
 */
import type { ReactNode } from 'react';
import type { SpellLocale } from '../../../shared/words/spelling';
import { SongEditorHost } from '../frame/song-editor-host';
import { DownloadQueueProvider } from '../window/downloads/download-queue';
import { productQueueGroups } from '../window/downloads/service-music/queue-groups';
import { ShellApiProvider } from '../window/shell-api';
import { ShellStoreProvider } from '../window/shell-store';
import { SpellLocaleProvider } from '../window/spelling/spelling';
import { createShellStore, type ShellStart } from '../window/state/shell-store';
import { createTestBridge, type TestBridgeOptions } from './test-bridge';

export interface ViewFrameOptions extends TestBridgeOptions {
  readonly shell?: ShellStart;
  readonly locale?: SpellLocale;
}

export type FramedView = ReturnType<typeof frameView>;

/** What the frame hands to every view, over a bridge that answers what it is told to. */
export function frameView(view: ReactNode, { shell, locale = 'uk', ...answers }: ViewFrameOptions = {}) {
  const bridge = createTestBridge(answers);
  // `shell` is spread last, so a test overrides only the fields it names and keeps the signed-in
  // playlists view for the rest.
  const store = createShellStore({ view: 'playlists', sessionSignedIn: true, ...shell });
  // The api provider stands outermost because the download queue's provider takes its bridge from
  // it.
  const framed = (
    <ShellApiProvider api={bridge.api}>
      <ShellStoreProvider store={store}>
        <DownloadQueueProvider groups={productQueueGroups(bridge.api.tenant.config?.plugins)}>
          <SpellLocaleProvider locale={locale}>
            {view}
            <SongEditorHost />
          </SpellLocaleProvider>
        </DownloadQueueProvider>
      </ShellStoreProvider>
    </ShellApiProvider>
  );
  return { bridge, store, framed };
}
