import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import type { Duplex } from 'node:stream';
import { unicodeLocale } from '../os/unicode-locale';
import { createDevTools, type DevTools } from './pipe';

export interface BrowserProcess {
  readonly pid: number;
  readonly devTools: DevTools;
  /** Settles when no process of the browser writes to its profile any more. */
  readonly ended: Promise<{ exitCode: number | null }>;
  /** Asks it to save and end; kills it when it takes longer than the limit. */
  end(limitMs: number): Promise<void>;
}

export interface LaunchOptions {
  readonly program: string;
  readonly switches: readonly string[];
  /** Called with each line the browser writes about itself. */
  readonly onLogLine: (line: string) => void;
  readonly report: (error: unknown) => void;
}

/**
 * Starts the browser so that it never outlives this process: it ends by itself when its command pipe closes, however
 * this process came to its end.
 */
export function launchBrowser({ program, switches, onLogLine, report }: LaunchOptions): BrowserProcess {
  const child = spawn(program, switches, {
    env: { ...process.env, ...unicodeLocale(process.env) },
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    // A group of its own: an interrupt at the terminal reaches only this process, which then ends the browser in order.
    detached: true,
  });
  const [, , log, commands, answers] = child.stdio;
  const devTools = createDevTools(commands as Duplex, answers as Duplex, report);
  if (log) createInterface({ input: log as Duplex }).on('line', onLogLine);
  const ended = new Promise<{ exitCode: number | null }>((resolve) => {
    child.on('error', (error) => {
      report(error);
      resolve({ exitCode: null });
    });
    child.on('exit', (exitCode) => resolve({ exitCode }));
  });

  return {
    pid: child.pid ?? 0,
    devTools,
    ended,
    async end(limitMs) {
      const limit = setTimeout(() => killGroup(child.pid), limitMs);
      devTools.send('Browser.close', {}).catch(() => undefined);
      await ended;
      clearTimeout(limit);
    },
  };
}

export function killGroup(pid: number | undefined): void {
  if (pid === undefined) return;
  try {
    process.kill(-pid, 'SIGKILL');
  } catch {
    // It ended between the limit and the signal.
  }
}
