import { resolve } from 'node:path';
import type { DesktopSystem } from '../types';
import type { LinkBrowser } from './link-browser';
import { run } from './run';
import { startApart } from './start-apart';

const reasons: Readonly<Record<number, string>> = {
  2: 'there is no such file or folder',
  3: 'no program was found for it',
  4: 'the program for it could not be started',
};

/**
 * Opens links and files with the programs the user has chosen for them. Where none opens a web address, as for root, whom
 * most browsers refuse, the link browser does.
 */
export function createSystem(
  environment: NodeJS.ProcessEnv,
  linkBrowser: Pick<LinkBrowser, 'open'> | null,
): DesktopSystem {
  async function open(target: string): Promise<void> {
    const code = await startApart('xdg-open', [target], environment);
    if (code !== 0) throw new Error(reasons[code] ?? `xdg-open ended with ${code}`);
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
      await open(url).catch((failure) => {
        if (!linkBrowser || !/^https?:/i.test(url)) throw failure;
        return linkBrowser.open(url);
      });
    },
    openPath: (path) =>
      open(resolve(path)).then(
        () => '',
        (error: Error) => error.message,
      ),
  };
}
