/*
 * Tests the client against a real `dbus-daemon`, started for this file on an address of its own,
 * so the desktop's bus is not touched. The tests share one connection, and the one that closes a
 * connection opens another for it. Signals come from a separate `dbus-send` process.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { run } from '../run';
import { type Bus, connectBus, sessionBusAddress } from './bus';
import { splitSignature } from './message';

let bus: Bus;
let address: string;
let daemon: ReturnType<typeof spawn>;

beforeAll(async () => {
  // `--nofork` keeps the daemon in this very child process, which the kill at the end and the
  // comparison of process ids rely on.
  daemon = spawn('dbus-daemon', ['--session', '--print-address', '--nofork', '--nosyslog'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  // The daemon prints its address with a line feed, which has to go before connecting.
  const [line] = await once(daemon.stdout ?? daemon, 'data');
  address = String(line).trim();
  bus = await connectToIt();
});

async function connectToIt(): Promise<Bus> {
  const found = await connectBus(address);
  if (!found) throw new Error('Nobody listens');
  return found;
}

afterAll(() => {
  bus.close();
  daemon.kill();
});

const itself = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

test('calls a service and reads what it answers', async () => {
  const [owned] = await bus.call({
    ...itself,
    member: 'RequestName',
    args: ['org.test.Name', 0],
  });
  // In the protocol, 1 means that the caller is now the name's primary owner.
  expect(owned).toBe(1);
  const [names] = await bus.call({ ...itself, member: 'ListNames' });
  expect(names).toContain('org.freedesktop.DBus');
  const [credentials] = await bus.call({
    ...itself,
    member: 'GetConnectionCredentials',
    args: ['org.freedesktop.DBus'],
  });
  // The answer is a dictionary of variants, which the reader gives as pairs with the variants
  // unwrapped.
  expect(credentials).toContainEqual(['ProcessID', daemon.pid]);
});

test('a refusal rejects with its reason, and so does a lost connection', async () => {
  await expect(bus.call({ ...itself, member: 'NoSuch' })).rejects.toThrow('UnknownMethod');
  const other = await connectToIt();
  // Still unanswered when the socket goes, so the close handler rejects it. The call after `close`
  // is refused before anything is written.
  const call = other.call({ ...itself, member: 'ListNames' });
  other.close();
  await expect(call).rejects.toThrow('ended');
  await expect(other.call({ ...itself, member: 'ListNames' })).rejects.toThrow('ended');
});

test('hears the signals it asked for', async () => {
  const heard: unknown[] = [];
  await bus.onSignal({ interface: 'org.test.Power', member: 'Changed', about: 'org.test' }, (values) =>
    heard.push(values),
  );
  // `dbus-send --session` finds its bus by this variable.
  const environment = { ...process.env, DBUS_SESSION_BUS_ADDRESS: address };
  const send = (member: string) =>
    run(
      'dbus-send',
      [
        '--session',
        '--type=signal',
        '/x',
        `org.test.Power.${member}`,
        'string:org.test.Ö',
        'dict:string:int32:a,-1,b,2',
        'variant:boolean:true',
        'double:1.5',
        'int64:-5',
      ],
      { environment },
    );
  // Sent before the signal that is awaited: had it been heard, it would stand first in the list
  // and break the comparison.
  await send('Other');
  await send('Changed');
  // Another process sends the signal, so it may arrive after that process has ended. The 64-bit
  // integer arrives as a bigint, the 32-bit ones as numbers.
  await expect
    .poll(() => heard)
    .toEqual([
      [
        'org.test.Ö',
        [
          ['a', -1],
          ['b', 2],
        ],
        true,
        1.5,
        -5n,
      ],
    ]);
});

test('no bus is no error, nor an environment that names none', async () => {
  expect(sessionBusAddress({})).toBe(`unix:path=/run/user/${process.getuid?.()}/bus`);
  // A missing socket file gives null; other failures to connect are thrown.
  expect(await connectBus('unix:path=/nowhere')).toBeNull();
});

test('splits a signature into its types', () => {
  expect(splitSignature('sa{sv}aa(ui)(s(ii))u')).toEqual(['s', 'a{sv}', 'aa(ui)', '(s(ii))', 'u']);
});
