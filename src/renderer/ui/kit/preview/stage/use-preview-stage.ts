import { useState } from 'react';
import type { Log } from '../../../../../shared/log';
import { openPreviewEngine } from '../../../window/previews/preview-engine';
import type { OpenPreviewStage } from '../../../window/previews/private-stage';
import { useRendererLog } from '../../../window/renderer-log';
import { useShellApi } from '../../../window/shell-api';

/** What a preview with an engine of its own is made with, over the window's bridge. */
export function usePreviewStage(): { readonly open: OpenPreviewStage; readonly log: Log } {
  const { store } = useShellApi();
  const log = useRendererLog();
  const [ports] = useState(() => ({
    open: (container: HTMLElement) => openPreviewEngine({ container, getSetting: store.get, log }),
    log,
  }));
  return ports;
}
