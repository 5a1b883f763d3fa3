import type { GpuInfo } from '../browser/commands';
import type { DevTools } from '../browser/pipe';

/** What the browser does with the graphics card. It knows some time after its first window has opened. */
export interface Graphics {
  status(): Readonly<Record<string, string>>;
  /** Each card of the computer, `active` being the one that draws. */
  info(): Promise<GpuInfo>;
}

export function createGraphics(devTools: () => DevTools | null): Graphics {
  let status: Readonly<Record<string, string>> = {};
  return {
    status: () => status,
    async info() {
      const browser = devTools();
      if (!browser) throw new Error('The browser has not started yet');
      const { gpu } = await browser.send('SystemInfo.getInfo', {});
      status = gpu.featureStatus ?? {};
      // The browser calls that one by the name under which it draws.
      const renderer = gpu.auxAttributes?.glRenderer;
      return { ...gpu, devices: gpu.devices.map((card) => ({ ...card, active: card.deviceString === renderer })) };
    },
  };
}

/** The browser starts the process for the graphics card anew by itself, and says so only in its log. */
export function readGpuExit(logLine: string): { type: 'GPU'; reason: string; exitCode: number } | null {
  const [, code] = /GPU process exited unexpectedly: exit_code=(-?\d+)/.exec(logLine) ?? [];
  if (code === undefined) return null;
  const exitCode = Number(code);
  const wasKilled = exitCode === 9 || exitCode === 15;
  return { type: 'GPU', reason: exitCode === 0 ? 'clean-exit' : wasKilled ? 'killed' : 'crashed', exitCode };
}
