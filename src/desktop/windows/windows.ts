import { readFileSync } from 'node:fs';
import { createPushEncoder } from '../messages/push-encoder';
import type { LocalServer } from '../server/server';
import type { DesktopWindow, DesktopWindows, Rect, WindowOptions } from '../types';
import { bridgeScript } from './page/bridge-script';
import { openShellWindow, type ShellWindow, type ShellWindowPorts } from './shell-window';

export interface ShellWindows extends DesktopWindows {
  /** The one that opened first begins. Answers false when a page holds its window: the others stay open, too. */
  closeAll(): Promise<boolean>;
  /** The window of the shell's own that the application was given; absent once it has closed. */
  find(window: DesktopWindow): ShellWindow | undefined;
  findByKey(key: string): ShellWindow | undefined;
}

export interface ShellWindowsOptions extends Omit<ShellWindowPorts, 'scriptFor' | 'encodePush' | 'onFocus'> {
  readonly server: Pick<LocalServer, 'origin' | 'host' | 'openingPages'>;
  /** The application's own media schemes. */
  readonly schemes: readonly string[];
  /** The shell's own side of the bridge, as a built script. */
  readonly desktopScript: string;
  /** Where a window goes that names no place of its own. */
  readonly primaryBounds: () => Rect;
  readonly onFocus: (window: DesktopWindow) => void;
  readonly onAllClosed: () => void;
}

export function createWindows(options: ShellWindowsOptions): ShellWindows {
  const { server, schemes, desktopScript } = options;
  const open = new Map<number, ShellWindow>();
  const readScript = createScriptReader();
  let made = 0;
  let focused: ShellWindow | null = null;

  const ports: ShellWindowPorts = {
    ...options,
    encodePush: createPushEncoder(),
    scriptFor: ({ bridge, title, startArguments = [], minWidth = 0, minHeight = 0 }, key, firstQuestions) =>
      bridgeScript({
        host: server.host,
        desktop: readScript(desktopScript),
        bridge: readScript(bridge),
        settings: { key, title, startArguments, schemes, minWidth, minHeight, firstQuestions },
      }),
    onFocus(window, gained) {
      if (gained) {
        focused = window;
        options.onFocus(window);
      } else if (focused === window) focused = null;
    },
  };

  return {
    pagesOrigin: server.origin,
    create(asked) {
      made += 1;
      const window = openShellWindow(made, asked, placeOf(asked, options.primaryBounds()), ports);
      open.set(window.id, window);
      window.on('closed', () => {
        open.delete(window.id);
        if (focused === window) focused = null;
        if (open.size === 0) options.onAllClosed();
      });
      return window;
    },
    all: () => [...open.values()],
    focused: () => focused,
    async closeAll() {
      // One that closes by itself meanwhile leaves the list, and nobody waits for it.
      for (const window of open.values()) {
        const isClosed = new Promise<boolean>((resolve) => {
          window.on('closed', () => resolve(true));
          window.on('close-held', () => resolve(false));
        });
        window.close();
        if (!(await isClosed)) return false;
      }
      return true;
    },
    find: ({ id }) => open.get(id),
    findByKey: (key) => [...open.values()].find(({ link }) => link.key === key),
  };
}

function placeOf({ bounds = {} }: WindowOptions, primary: Rect): Rect {
  const { width = 800, height = 600 } = bounds;
  const {
    x = primary.x + Math.max(0, (primary.width - width) >> 1),
    y = primary.y + Math.max(0, (primary.height - height) >> 1),
  } = bounds;
  return { x, y, width, height };
}

function createScriptReader(): (path: string) => string {
  const read = new Map<string, string>();
  return (path) => {
    const text = read.get(path) ?? readFileSync(path, 'utf8');
    read.set(path, text);
    return text;
  };
}
