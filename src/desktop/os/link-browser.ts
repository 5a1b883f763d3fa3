import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { changePreferences } from '../browser/preferences';
import { isInUse, prepareProfile } from '../browser/profile';
import { startApart } from './start-apart';

/** Opens web addresses in the browser that shows the application, where the desktop opens them in none. */
export interface LinkBrowser {
  /** Opens a window with a profile of its own; rejects when that fails. */
  open(address: string): Promise<void>;
  /** In these windows, a link of the scheme starts the command with it, though the desktop may know nothing of the scheme. */
  leadBack(scheme: string, command: readonly string[]): void;
}

export interface LinkBrowserOptions {
  readonly program: () => string;
  readonly switches: readonly string[];
  readonly folder: () => string;
  readonly environment: NodeJS.ProcessEnv;
}

export function createLinkBrowser({ program, switches, folder, environment }: LinkBrowserOptions): LinkBrowser {
  const commands = new Map<string, readonly string[]>();

  /** The browser hands every link that isn't the web's to the first `xdg-open` on its search path. */
  function layOpener(): string {
    const openerFolder = join(folder(), 'opener');
    mkdirSync(openerFolder, { recursive: true });
    writeFileSync(join(openerFolder, 'xdg-open'), openerScript(commands), { mode: 0o755 });
    return openerFolder;
  }

  return {
    leadBack: (scheme, command) => void commands.set(scheme, command),
    async open(address) {
      // One that runs already takes the address, and keeps its own preferences.
      if (!isInUse(folder())) {
        await prepareProfile(folder());
        allowLinksBack(folder(), new URL(address).origin, [...commands.keys()]);
      }
      const searchPath = `${layOpener()}:${environment.PATH ?? ''}`;
      const args = [...switches, `--user-data-dir=${folder()}`, '--new-window', address];
      const code = await startApart(program(), args, { ...environment, PATH: searchPath });
      if (code !== 0) throw new Error(`The browser ended with ${code}`);
    },
  };
}

/** The site that the application itself has opened may lead back to it without a question. */
function allowLinksBack(profileFolder: string, origin: string, schemes: readonly string[]): void {
  changePreferences(profileFolder, (kept) => ({
    ...kept,
    // It would keep them where any program of this user can read them.
    credentials_enable_service: false,
    protocol_handler: {
      ...kept.protocol_handler,
      allowed_origin_protocol_pairs: {
        ...kept.protocol_handler?.allowed_origin_protocol_pairs,
        [origin]: Object.fromEntries(schemes.map((scheme) => [scheme, true])),
      },
    },
  }));
}

function openerScript(commands: ReadonlyMap<string, readonly string[]>): string {
  const quote = (text: string) => `'${text.replaceAll("'", "'\\''")}'`;
  const ways = [...commands].map(
    ([scheme, command]) => `  ${quote(`${scheme}:`)}*) exec ${command.map(quote).join(' ')} "$1" ;;`,
  );
  return `#!/bin/sh
case "$1" in
${ways.join('\n')}
esac
PATH="\${PATH#*:}" exec xdg-open "$1"
`;
}
