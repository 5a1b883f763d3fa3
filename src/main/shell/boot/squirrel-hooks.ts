import { win32 } from 'node:path';

/** The launches with which the Windows installer lets a version do its shortcut work. */
const SQUIRREL_HOOK_ARGS = ['--squirrel-install', '--squirrel-updated', '--squirrel-uninstall', '--squirrel-obsolete'];

const hookIn = (argv: readonly string[]) => argv.slice(1).find((argument) => SQUIRREL_HOOK_ARGS.includes(argument));

export const isSquirrelHookLaunch = (argv: readonly string[]): boolean => hookIn(argv) !== undefined;

/**
 * Does the shortcut work of an installer's launch and quits; answers false for every other launch.
 * The installer ends such a process after a few seconds, so nothing else may be started in it.
 */
export function handleSquirrelHook({
  platform,
  argv,
  execPath,
  runDetached,
  quit,
}: {
  platform: string;
  argv: readonly string[];
  execPath: string;
  /** Calls `done` when the program has ended or couldn't start, maybe more than once. */
  runDetached(command: string, args: readonly string[], done: () => void): void;
  quit(): void;
}): boolean {
  const hook = platform === 'win32' ? hookIn(argv) : undefined;
  if (!hook) return false;
  if (hook === '--squirrel-obsolete') {
    quit();
    return true;
  }
  let ended = false;
  const quitOnce = () => {
    if (ended) return;
    ended = true;
    quit();
  };
  const updater = win32.resolve(win32.dirname(execPath), '..', 'Update.exe');
  const work = hook === '--squirrel-uninstall' ? '--removeShortcut=' : '--createShortcut=';
  runDetached(updater, [work + win32.basename(execPath)], quitOnce);
  return true;
}
