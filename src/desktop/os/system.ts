import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import type { DesktopSystem } from '../types';
import { run } from './run';

/**
 * Where the desktop has no opener of its own, xdg-open becomes the program it starts and ends only with it. Its
 * failures come at once, so one that still runs by then has opened something.
 */
const FAILS_WITHIN_MS = 4_000;

const reasons: Readonly<Record<number, string>> = {
  2: 'there is no such file or folder',
  3: 'no program was found for it',
  4: 'the program for it could not be started',
};

/** Opens links and files with the programs the user has chosen for them. */
export function createSystem(environment: NodeJS.ProcessEnv): DesktopSystem {
  function open(target: string): Promise<void> {
    return new Promise((opened, failed) => {
      // Apart from this process: a browser opened here outlives the application.
      const opener = spawn('xdg-open', [target], { env: environment, detached: true, stdio: 'ignore' });
      const patience = setTimeout(opened, FAILS_WITHIN_MS);
      opener.on('error', (error) => {
        clearTimeout(patience);
        failed(error);
      });
      opener.on('exit', (code) => {
        clearTimeout(patience);
        if (code === 0) opened();
        else failed(new Error(reasons[code ?? 0] ?? `xdg-open ended with ${code}`));
      });
      opener.unref();
    });
  }

  /** Without one, xdg-open would hand the mail to the browser and call it sent on its way. */
  async function hasMailProgram(): Promise<boolean> {
    const { code, output } = await run('xdg-mime', ['query', 'default', 'x-scheme-handler/mailto'], { environment });
    return code === 0 && output.trim() !== '';
  }

  return {
    async openExternal(url) {
      // Anything else would be read as an option or a file.
      if (!/^[a-z][a-z0-9+.-]*:/i.test(url)) throw new Error('Only a link with a scheme can be opened');
      if (/^mailto:/i.test(url) && !(await hasMailProgram())) throw new Error('there is no program for mail');
      await open(url);
    },
    openPath: (path) =>
      open(resolve(path)).then(
        () => '',
        (error: Error) => error.message,
      ),
  };
}
