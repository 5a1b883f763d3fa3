/*
 * Connects the app, device, window, diagnostics and settings channels to the ports. Arguments from
 * a window arrive as unknown and are checked in the handlers; what fails a check is passed over
 * without an error. The window handlers ask for the controller window anew on each call, so they
 * keep working when it has been closed or created again.
 */
import type { DesktopWindow } from '../../../desktop/types';
import { contract } from '../../../shared/ipc';
import type { Log } from '../../../shared/log';
import { readId } from '../../utils/read-id';
import { type ChannelRegistry, register, rowsExcept } from '../../utils/register';
import { isReadable, isWritable } from './store-keys';

export interface ShellChannelPorts {
  readonly ipc: ChannelRegistry;
  readonly isPackaged: boolean;
  /** The controller window while it exists. */
  mainWindow(): DesktopWindow | null;
  readonly logWriter: {
    write(record: { level?: string; src: string; tag?: string; msg: unknown; extra?: unknown }): void;
    getLogsPath(): string;
  };
  /** Opens a folder in the file manager; answers the empty text, or what went wrong. */
  openPath(folder: string): Promise<string>;
  readonly store: {
    get(key: string): unknown;
    set(key: string, value: unknown): void;
    delete(key: string): void;
  };
  getDeviceId(): string;
  readonly log: Log;
}

/** Answers the channels that belong to the shell itself. */
export function registerShellIpc(ports: ShellChannelPorts): void {
  const { ipc } = ports;
  register(ipc, contract.app, { isPackaged: () => ports.isPackaged });
  register(ipc, contract.device, { getId: ports.getDeviceId });
  register(ipc, contract.window, windowHandlers(ports));
  // diagnosticsHandlers has nothing for uploadNow, so that row isn't claimed here.
  register(ipc, rowsExcept(contract.diagnostics, 'uploadNow'), diagnosticsHandlers(ports));
  register(ipc, contract.store, storeHandlers(ports));
}

const windowHandlers = ({ mainWindow }: ShellChannelPorts) => ({
  minimize: () => mainWindow()?.minimize(),
  maximize() {
    const window = mainWindow();
    // One request serves both ways: a maximized window goes back, any other is maximized.
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  },
  close: () => mainWindow()?.close(),
  isMaximized: () => mainWindow()?.isMaximized() ?? false,
  setFullscreen(fullscreen: unknown) {
    if (typeof fullscreen !== 'boolean') return;
    const window = mainWindow();
    window?.setFullScreen(fullscreen);
    // Entering fullscreen also takes the focus; leaving it doesn't touch the focus.
    if (fullscreen) window?.focus();
  },
  isFullscreen: () => mainWindow()?.isFullScreen() ?? false,
});

const diagnosticsHandlers = ({ logWriter, openPath, log }: ShellChannelPorts) => ({
  log(entry: unknown) {
    // typeof null is 'object' too; without the second test null would be written as a record with
    // an empty message.
    if (typeof entry !== 'object' || entry === null) return;
    const { level, tag, msg, stack }: Record<string, unknown> = { ...entry };
    // Fields of the wrong type are left out, since spreading false adds nothing. The message is
    // passed on whatever its type, and a missing one becomes the empty text.
    logWriter.write({
      src: 'renderer',
      msg: msg ?? '',
      ...(typeof level === 'string' && { level }),
      ...(typeof tag === 'string' && { tag }),
      ...(typeof stack === 'string' && { extra: { stack } }),
    });
  },
  async openLogsFolder() {
    const reason = await openPath(logWriter.getLogsPath());
    if (reason === '') return { success: true };
    log.warn('diag.logs-folder.open-failed', { reason });
    return { success: false, error: reason };
  },
});

const storeHandlers = ({ store }: ShellChannelPorts) => ({
  get(key: unknown) {
    const id = readId(key);
    // For a refused key the window gets undefined rather than an error, and the store isn't asked.
    return id !== null && isReadable(id) ? store.get(id) : undefined;
  },
  set(key: unknown, value: unknown) {
    const id = readId(key);
    // isWritable is stricter than isReadable: a key that can be read may still refuse a change,
    // which is then dropped silently.
    if (id !== null && isWritable(id)) store.set(id, value);
  },
  delete(key: unknown) {
    const id = readId(key);
    if (id !== null && isWritable(id)) store.delete(id);
  },
});
