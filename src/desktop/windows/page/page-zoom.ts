import type { DevToolsSession } from '../../browser/pipe';

/** Enlarges one window's page. The browser's own zoom would enlarge every page of the application at once. */
export interface PageZoom {
  factor(): number;
  set(factor: number): void;
}

export function createPageZoom(session: () => DevToolsSession | undefined, report: (error: unknown) => void): PageZoom {
  let factor = 1;
  return {
    factor: () => factor,
    set(next) {
      factor = next;
      // Zeros leave the window's own size and resolution in force.
      const size = { width: 0, height: 0, deviceScaleFactor: 0, mobile: false, scale: factor };
      session()?.send('Emulation.setDeviceMetricsOverride', size).catch(report);
    },
  };
}
