import { execFileSync, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';

/** A desktop with real windows: two displays, a window manager and sound outputs that nobody else uses. */
export interface RealDesktop {
  /** What a program needs in its environment to open its windows there. */
  readonly environment: Readonly<Record<string, string>>;
  /** Runs a tool there, for example `xprop`; answers what it wrote. */
  run(program: string, ...args: string[]): string;
  /** The colour on the screen at this point, as `#RRGGBB`. */
  colorAt(x: number, y: number): string;
  close(): Promise<void>;
}

const script = fileURLToPath(new URL('real-desktop.sh', import.meta.url));
const names = ['DISPLAY', 'PULSE_SERVER', 'DBUS_SESSION_BUS_ADDRESS', 'XDG_RUNTIME_DIR'];

export async function openRealDesktop(): Promise<RealDesktop> {
  // The desktop is there as long as the command runs, and `cat` runs until its input ends.
  const tell = names.map((name) => `echo "$${name}"`).join('; ');
  const child = spawn(script, ['sh', '-c', `${tell}; exec cat`], { stdio: ['pipe', 'pipe', 'inherit'] });
  const ended = new Promise((resolve) => child.on('exit', resolve));
  const environment: Record<string, string> = {};
  for await (const line of createInterface({ input: child.stdout })) {
    const name = names[Object.keys(environment).length];
    if (name) environment[name] = line;
    if (Object.keys(environment).length === names.length) break;
  }
  const run = (program: string, ...args: string[]) =>
    execFileSync(program, args, { env: { ...process.env, ...environment }, encoding: 'utf8' }).trim();

  return {
    environment,
    run,
    colorAt: (x, y) =>
      run('import', '-window', 'root', '-crop', `1x1+${x}+${y}`, '-depth', '8', 'txt:-').match(/#[0-9A-F]{6}/)?.[0] ??
      '',
    async close() {
      child.stdin.end();
      await ended;
    },
  };
}
