import type { Answer, X11Client } from 'x11';

/** One connection to the X server, shared by the window hints and the list of outputs. */
export interface X11Connection {
  readonly client: X11Client;
  readonly root: number;
  /** The number behind a name, asked of the server once. */
  atom(name: string): Promise<number>;
  /** A window's property, of whatever type; empty when it has none. */
  property(window: number, name: string): Promise<Buffer>;
  setProperty(window: number, name: string, type: string, values: readonly number[]): Promise<void>;
  close(): void;
}

/** Connects to the server that `DISPLAY` names. */
export async function connectX11(): Promise<X11Connection> {
  // The client would take the first display of the computer, which may be anybody's.
  if (!process.env.DISPLAY) throw new Error('No display is named');
  // It takes its time to load, and a run without real windows never needs it.
  const { createClient } = await import('x11');
  const display = await new Promise<{ client: X11Client; screen: readonly [{ root: number }] }>((resolve, reject) => {
    createClient((error, connected) => (error ? reject(error) : resolve(connected)));
  });
  const { client } = display;
  const atoms = new Map<string, Promise<number>>();
  // Hints for a window that has just closed fail here, after the fact; a request with an answer reports its own failure.
  client.on('error', () => undefined);

  function atom(name: string): Promise<number> {
    const asked = atoms.get(name) ?? answered<number>((answer) => client.InternAtom(false, name, answer));
    atoms.set(name, asked);
    return asked;
  }

  return {
    client,
    root: display.screen[0].root,
    atom,
    async property(window, name) {
      const atomOfName = await atom(name);
      const { data } = await answered<{ data: Buffer }>((answer) =>
        client.GetProperty(0, window, atomOfName, 0, 0, 1_000_000, answer),
      );
      return data;
    },
    async setProperty(window, name, type, values) {
      client.ChangeProperty(0, window, await atom(name), await atom(type), 32, values);
    },
    close: () => client.terminate(),
  };
}

export function answered<Value>(ask: (answer: Answer<Value>) => void): Promise<Value> {
  return new Promise((resolve, reject) => {
    ask((error, value) => {
      if (error) reject(error);
      else resolve(value);
      return true;
    });
  });
}

/** The 32-bit numbers of a property or a reply. */
export function readNumbers(data: Buffer): number[] {
  return Array.from({ length: data.length >> 2 }, (_, index) => data.readUInt32LE(index * 4));
}
