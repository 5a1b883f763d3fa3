import type { X11ScreenSaver } from 'x11';
import type { KeepAwake } from '../power/sleep-blocker';
import { answered, type X11Connection } from './connection';

/**
 * Holds back the X server's own blanking and monitor sleep, which smaller desktops rely on. It ends with the connection. The
 * server of a Wayland desktop may have none.
 */
export function holdScreenSaver(connection: () => Promise<X11Connection>): KeepAwake {
  return async () => {
    const { client } = await connection();
    const screenSaver = await answered<X11ScreenSaver>((answer) => client.require('screen-saver', answer)).catch(
      (failure) => {
        if (String(failure).includes('extension not available')) return null;
        throw failure;
      },
    );
    screenSaver?.Suspend(true);
    return async () => screenSaver?.Suspend(false);
  };
}
