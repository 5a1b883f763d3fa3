import type { DevToolsSession } from '../browser/pipe';
import type { DesktopWindow } from '../types';

/** Enlarges one window's page. The browser's own zoom would enlarge every page of the application at once. */
export interface PageZoom {
  factor(): number;
  set(factor: number): void;
}

export function createPageZoom(session: () => DevToolsSession | undefined, window: DesktopWindow): PageZoom {
  let factor = 1;
  return {
    factor: () => factor,
    set(next) {
      factor = next;
      const { width, height } = window.getBounds();
      void session()?.send('Emulation.setDeviceMetricsOverride', {
        width: Math.round(width / factor),
        height: Math.round(height / factor),
        deviceScaleFactor: 0,
        mobile: false,
        scale: factor,
      });
    },
  };
}
