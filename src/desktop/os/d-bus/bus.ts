import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { type BusCall, type BusMessage, decodeMessage, encodeCall, messageSize } from './message';

/** A connection to the services of the desktop or of the system. What they hold for us ends with it. */
export interface Bus {
  call(call: BusCall): Promise<readonly unknown[]>;
  /** `about` limits it to signals whose first value is this name or one below it. */
  onSignal(
    signal: { interface: string; member: string; about?: string },
    listener: (values: readonly unknown[]) => void,
  ): Promise<void>;
  close(): void;
}

export function systemBusAddress(environment: NodeJS.ProcessEnv): string {
  return environment.DBUS_SYSTEM_BUS_ADDRESS || 'unix:path=/run/dbus/system_bus_socket';
}

export function sessionBusAddress(environment: NodeJS.ProcessEnv): string {
  const runtimeFolder = environment.XDG_RUNTIME_DIR || `/run/user/${process.getuid?.()}`;
  return environment.DBUS_SESSION_BUS_ADDRESS || `unix:path=${runtimeFolder}/bus`;
}

/** Answers null where there is no bus, as in a container. The connection doesn't keep the process alive. */
export async function connectBus(address: string): Promise<Bus | null> {
  const socket = connect(socketPathOf(address));
  try {
    await once(socket, 'connect');
  } catch (failure) {
    // Nobody has made its socket, or nobody listens there any more.
    if (/ENOENT|ECONNREFUSED/.test(String(failure))) return null;
    throw failure;
  }
  await signIn(socket);

  const waiting = new Map<number, { resolve(values: readonly unknown[]): void; reject(error: Error): void }>();
  const listeners = new Map<string, ((values: readonly unknown[]) => void)[]>();
  let serial = 0;

  function take(message: BusMessage): void {
    if (message.type === 'signal') {
      for (const listener of listeners.get(`${message.interface}.${message.member}`) ?? []) listener(message.values);
      return;
    }
    const call = waiting.get(message.replyTo);
    waiting.delete(message.replyTo);
    if (message.type === 'error') call?.reject(new Error(`${message.errorName}: ${message.values[0] ?? ''}`));
    else call?.resolve(message.values);
  }

  let unread: Buffer = Buffer.alloc(0);
  socket.on('data', (part) => {
    unread = Buffer.concat([unread, part]);
    for (let size = messageSize(unread); size !== null && size <= unread.length; size = messageSize(unread)) {
      const message = decodeMessage(unread.subarray(0, size));
      unread = unread.subarray(size);
      take(message);
    }
  });
  // What went wrong shows in the close that follows.
  socket.on('error', () => undefined);
  socket.on('close', () => {
    for (const { reject } of waiting.values()) reject(new Error('The connection to the bus has ended'));
    waiting.clear();
  });
  socket.unref();

  const bus: Bus = {
    call: (call) =>
      new Promise((resolve, reject) => {
        if (socket.destroyed) return reject(new Error('The connection to the bus has ended'));
        serial += 1;
        waiting.set(serial, { resolve, reject });
        socket.write(encodeCall(serial, call));
      }),
    async onSignal(signal, listener) {
      const name = `${signal.interface}.${signal.member}`;
      listeners.set(name, [...(listeners.get(name) ?? []), listener]);
      const about = signal.about ? `,arg0namespace='${signal.about}'` : '';
      const rule = `type='signal',interface='${signal.interface}',member='${signal.member}'${about}`;
      await bus.call({ ...theBusItself, member: 'AddMatch', args: [rule] });
    },
    close: () => void socket.destroy(),
  };
  await bus.call({ ...theBusItself, member: 'Hello' });
  return bus;
}

const theBusItself = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

/** The first address of the list; one of Linux's abstract names begins with a zero byte. */
function socketPathOf(address: string): string {
  const [, kind, name] = /^unix:(?:.*,)?(path|abstract)=([^,;]+)/.exec(address) ?? [];
  if (!name) throw new Error(`There is no way to the bus at "${address}"`);
  return kind === 'abstract' ? `\0${decodeURIComponent(name)}` : decodeURIComponent(name);
}

/** The kernel vouches for the user; the number only names whom it should vouch for. */
async function signIn(socket: Socket): Promise<void> {
  const user = Buffer.from(String(process.getuid?.() ?? 0)).toString('hex');
  socket.write(`\0AUTH EXTERNAL ${user}\r\n`);
  const [answer] = await once(socket, 'data');
  if (!String(answer).startsWith('OK ')) throw new Error('The bus refused this user');
  socket.write('BEGIN\r\n');
}
