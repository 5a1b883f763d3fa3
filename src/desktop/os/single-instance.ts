import { spawnSync } from 'node:child_process';
import { closeSync, lstatSync, mkdirSync, openSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/** Lets one process a profile folder run, and brings it the command lines of the others. */
export interface SingleInstance {
  /** Answers at once whether this process is the one; a refused process begins to hand its command line over. */
  request(): boolean;
  /** False when the running instance hasn't taken a refused process's command line; the process must live until then. */
  handedOver(): Promise<boolean>;
  /** Frees the lock for a successor; the end of the process, however it comes, does the same. */
  release(): void;
}

export interface SingleInstanceOptions {
  readonly profileFolder: () => string;
  readonly commandLine: readonly string[];
  readonly environment: NodeJS.ProcessEnv;
  readonly onSecondInstance: (commandLine: readonly string[]) => void;
}

const HAND_OVER_LIMIT_MS = 10_000;
const RETRY_MS = 50;
const MAX_MESSAGE_BYTES = 1_000_000;
const RECEIVED = 'received';

export function createSingleInstance(options: SingleInstanceOptions): SingleInstance {
  let held: { lock: number; server: Server } | null = null;
  let handOver = Promise.resolve(true);

  return {
    request() {
      if (held) return true;
      const base = lockBase(options.profileFolder(), options.environment);
      const socketPath = `${base}.sock`;
      const lock = openSync(`${base}.lock`, 'a', 0o600);
      if (takeLock(lock)) {
        // Only the lock's holder touches the socket, so one that is still there was left by a killed process.
        rmSync(socketPath, { force: true });
        held = { lock, server: listen(socketPath, options.onSecondInstance) };
        return true;
      }
      closeSync(lock);
      handOver = deliver(socketPath, options.commandLine);
      return false;
    },
    handedOver: () => handOver,
    release() {
      if (!held) return;
      // The socket's file goes with the server, and must be gone before a successor makes its own.
      held.server.close();
      closeSync(held.lock);
      held = null;
    },
  };
}

/**
 * The kernel's lock belongs to the open file, which the helper shares with this process: it stays when the helper
 * ends, and goes when this process does. Node has no call for it.
 */
function takeLock(lock: number): boolean {
  const { error, status, stderr } = spawnSync('flock', ['-x', '-n', '3'], {
    stdio: ['ignore', 'ignore', 'pipe', lock],
  });
  if (error) throw new Error(`The single-instance lock needs the program flock (package util-linux): ${error.message}`);
  if (status !== 0 && status !== 1) throw new Error(`The single-instance lock failed: ${stderr.toString().trim()}`);
  return status === 0;
}

function lockBase(profileFolder: string, environment: NodeJS.ProcessEnv): string {
  mkdirSync(profileFolder, { recursive: true });
  // The folder itself, by whatever path it was reached.
  const { dev, ino } = statSync(profileFolder);
  const key = `${dev.toString(36)}-${ino.toString(36)}`;
  const user = process.getuid?.() ?? 0;
  const folders = [environment.XDG_RUNTIME_DIR, `/run/user/${user}`].filter((folder) => folder && isPrivate(folder));
  return join(folders[0] ?? privateFolder(`/tmp/.single-instance-${user}`), key);
}

function privateFolder(folder: string): string {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (!isPrivate(folder)) throw new Error(`${folder} belongs to somebody else or is open to others`);
  return folder;
}

function isPrivate(folder: string): boolean {
  const found = lstatSync(folder, { throwIfNoEntry: false });
  const isOurs = found?.isDirectory() && found.uid === process.getuid?.() && (found.mode & 0o077) === 0;
  // A socket's path may have 107 bytes.
  return isOurs === true && Buffer.byteLength(folder) < 70;
}

function listen(socketPath: string, onSecondInstance: (commandLine: readonly string[]) => void): Server {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    void readAll(socket).then((text) => {
      const commandLine = readCommandLine(text);
      socket.end(commandLine ? RECEIVED : '');
      if (commandLine) onSecondInstance(commandLine);
    });
  });
  // Node binds a path within this call, so the socket is there before the lock's answer is given.
  server.listen(socketPath);
  server.unref();
  return server;
}

async function deliver(socketPath: string, commandLine: readonly string[]): Promise<boolean> {
  const deadline = Date.now() + HAND_OVER_LIMIT_MS;
  while (Date.now() < deadline) {
    const socket = connect({ path: socketPath, allowHalfOpen: true });
    socket.setTimeout(deadline - Date.now(), () => socket.destroy());
    socket.end(JSON.stringify(commandLine));
    if ((await readAll(socket)) === RECEIVED) return true;
    // The running instance has the lock but not yet the socket, or is just ending.
    await pause(RETRY_MS);
  }
  return false;
}

/** What came before the other side's end; nothing when the connection failed. */
function readAll(socket: Socket): Promise<string> {
  return new Promise((resolve) => {
    const parts: Buffer[] = [];
    let size = 0;
    socket.on('data', (part) => {
      parts.push(part);
      size += part.length;
      if (size > MAX_MESSAGE_BYTES) socket.destroy();
    });
    socket.on('end', () => resolve(Buffer.concat(parts).toString()));
    socket.on('error', () => resolve(''));
    socket.on('close', () => resolve(''));
  });
}

function readCommandLine(text: string): string[] | null {
  try {
    const value: unknown = JSON.parse(text);
    return Array.isArray(value) && value.every((part) => typeof part === 'string') ? value : null;
  } catch {
    return null;
  }
}
