import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

/** A sound server of a test's own, whose devices come and go. */
export interface SoundServer {
  /** What a program is started with to play on it. */
  readonly env: NodeJS.ProcessEnv;
  /** Takes what else the device is to be, as the server names it. */
  plugIn(...facts: readonly string[]): Promise<void>;
  /** Takes away the one device there is. */
  unplug(): Promise<void>;
  /** Whether anything plays on a device now. */
  isHeard(): Promise<boolean>;
  close(): Promise<void>;
}

export async function startSoundServer(): Promise<SoundServer> {
  const folder = await mkdtemp(join(tmpdir(), 'sound-server-'));
  const socket = join(folder, 'native');
  const env = { ...process.env, HOME: folder, XDG_RUNTIME_DIR: folder, PULSE_SERVER: `unix:${socket}` };
  const protocol = `module-native-protocol-unix auth-anonymous=1 socket=${socket}`;
  const server = spawn('pulseaudio', ['-n', '--daemonize=no', '--exit-idle-time=-1', '-L', protocol], {
    env,
    stdio: 'ignore',
  });

  async function ask(...question: readonly string[]) {
    const { stdout } = await promisify(execFile)('pactl', question, { env });
    return stdout.trim();
  }

  for (let tries = 0; tries < 100; tries += 1) {
    const isUp = await ask('info').then(
      () => true,
      () => false,
    );
    if (isUp) break;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }

  return {
    env,
    async plugIn(...facts) {
      await ask('load-module', 'module-null-sink', 'rate=48000', ...facts);
    },
    async unplug() {
      await ask('unload-module', 'module-null-sink');
    },
    isHeard: async () => (await ask('list', 'short', 'sink-inputs')) !== '',
    async close() {
      server.kill();
      await once(server, 'exit');
      await rm(folder, { recursive: true });
    },
  };
}
