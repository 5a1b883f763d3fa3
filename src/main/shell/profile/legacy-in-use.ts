import { join } from 'node:path';

/** Runs a program to its end; the status is null when it couldn't run or took too long. */
export type RunProbe = (command: string, args: readonly string[]) => { status: number | null; stdout: string };

/**
 * Tells whether the previous release still works in a folder. Only macOS lets a folder in use be renamed unnoticed, so only
 * there is anybody asked, and every doubtful answer counts as in use.
 */
export function createLegacyInUseProbe(deps: {
  readonly platform: string;
  readonly heldFile: string;
  readonly ownPid: number;
  readonly run: RunProbe;
}): (folder: string) => boolean {
  const { platform, heldFile, ownPid, run } = deps;
  if (platform !== 'darwin') return () => false;
  return (folder) => {
    const { status, stdout } = run('/usr/sbin/lsof', ['-t', '--', join(folder, heldFile)]);
    const others = stdout.split(/\s+/).filter((pid) => pid !== '' && pid !== String(ownPid));
    // lsof answers 1 when it found nobody.
    return others.length > 0 || (status !== 0 && status !== 1);
  };
}
