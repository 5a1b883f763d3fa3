import { useState } from 'react';
import type { Log } from '../../../../../shared/log';
import { openPreviewEngine } from '../../../shell/previews/preview-engine';
import type { OpenPreviewStage } from '../../../shell/previews/private-stage';
import { useRendererLog } from '../../../shell/renderer-log';
import { useShellApi } from '../../../shell/shell-api';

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
