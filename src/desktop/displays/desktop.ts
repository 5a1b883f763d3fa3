import type { DevTools } from '../browser/pipe';
import type { X11Connection } from '../os/x11/connection';
import { createX11NewWindows } from '../os/x11/new-windows';
import { createX11Outputs } from '../os/x11/outputs';
import { createX11Windows } from '../os/x11/windows';
import { createX11NativeWindows, headlessWindows, type NativeWindows } from '../windows/native-windows';
import type { Displays } from './displays';
import { displaysOfScreens, readScreens } from './headless-displays';
import { displaysOf, readScaleFactor } from './x11-displays';

/** Where windows are shown: the displays are known, and followed from now on. */
export interface Desktop {
  readonly nativeWindows: NativeWindows;
  readonly scaleFactor: number;
}

export async function openX11Desktop(
  x11: X11Connection,
  displays: Displays,
  report: (error: unknown) => void,
): Promise<Desktop> {
  const [outputs, newWindows, scaleFactor] = await Promise.all([
    createX11Outputs(x11),
    createX11NewWindows(x11),
    readScaleFactor(x11),
  ]);
  const update = async () => displays.update(displaysOf(await outputs.list(), scaleFactor));
  outputs.onChange(() => void update().catch(report));
  await update();
  return { nativeWindows: createX11NativeWindows(newWindows, createX11Windows(x11), report), scaleFactor };
}

const LOOK_EVERY_MS = 250;

/** Virtual displays. Tests plug and unplug them in the browser, which tells nobody. */
export function openHeadlessDesktop(screens: string, displays: Displays, browser: () => DevTools | null): Desktop {
  displays.update(readScreens(screens));
  const look = async () => {
    const { screenInfos = [] } = (await browser()?.send('Emulation.getScreenInfos', {})) ?? {};
    if (screenInfos.length > 0) displays.update(displaysOfScreens(screenInfos));
  };
  // A browser that is just ending has no displays any more, and none is wanted then.
  setInterval(() => void look().catch(() => undefined), LOOK_EVERY_MS).unref();
  return { nativeWindows: headlessWindows, scaleFactor: 1 };
}
