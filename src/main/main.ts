/*
 * Builds the desktop shell from the bundle's paths and the product's data, then hands both to
 * composeLaunch, which does the launching.
 */
import { dirname } from 'node:path';
import { version } from '../../package.json';
import { createDesktopShell } from '../desktop';
import { bundlePaths } from './bundle-paths';
import { PRODUCT } from './product';
import { composeLaunch } from './shell/compose/launch';

/** Runs the application in this process; `mainDir` is the folder of its built main script. */
export async function main(mainDir: string): Promise<void> {
  const paths = bundlePaths(mainDir);
  const shell = createDesktopShell({
    name: PRODUCT.pagesHost,
    host: PRODUCT.pagesHost,
    version,
    appPath: dirname(paths.packageJson),
    builtFolder: dirname(mainDir),
    report: (error) => console.error('[desktop]', error),
    // A reason given as a string is printed as it is; anything else gets a label in front.
    logEnd: (reason) => console.error(...(typeof reason === 'string' ? [reason] : ['[bootstrap] failed:', reason])),
  });
  try {
    await composeLaunch({ shell, host: { process, console }, paths, product: PRODUCT });
  } catch (failure) {
    // A failed launch ends the application through the shell instead of rejecting the promise of
    // main.
    shell.app.endWith(failure);
  }
}
