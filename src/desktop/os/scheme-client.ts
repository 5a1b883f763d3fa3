import { mkdirSync, readFileSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { run } from './run';

/** Registers this application for links of a scheme. */
export interface SchemeClient {
  /**
   * Answers false where it can't be registered. The desktop's list of defaults is changed after that, where it has to
   * be, and a failure there is reported.
   */
  register(scheme: string, command: readonly string[]): boolean;
}

export interface SchemeClientOptions {
  readonly environment: NodeJS.ProcessEnv;
  readonly applicationName: () => string;
  /** What was installed stands in the desktop's menu, too; nothing else puts it there. */
  readonly installation: MenuEntry | null;
  readonly report: (error: unknown) => void;
}

export interface MenuEntry {
  readonly program: string;
  readonly icon: string;
}

export function createSchemeClient(options: SchemeClientOptions): SchemeClient {
  const { environment, applicationName, installation, report } = options;
  const home = environment.HOME;
  const dataFolder = environment.XDG_DATA_HOME || (home && join(home, '.local/share'));
  const configFolder = environment.XDG_CONFIG_HOME || (home && join(home, '.config'));

  async function makeDefault(entryName: string, type: string): Promise<void> {
    const { code, errors } = await run('xdg-mime', ['default', entryName, type], { environment, limitMs: 30_000 });
    if (code !== 0) throw new Error(`Links of ${type} were not registered: ${errors || `xdg-mime ended with ${code}`}`);
  }

  return {
    register(scheme, [program = '', ...args]) {
      // An automated run must not take the user's links away from the installed application.
      if (environment.DESKTOP_HEADLESS === '1' || !dataFolder || !configFolder) return false;
      if (!/^[a-z][a-z0-9+.-]*$/.test(scheme)) return false;

      const type = `x-scheme-handler/${scheme}`;
      const entryName = `${scheme}-links.desktop`;
      const folder = join(dataFolder, 'applications');
      try {
        mkdirSync(folder, { recursive: true });
        const isPlain = quoteArgument(program) === program;
        const start = isPlain ? program : linkTo(program, join(folder, `${scheme}-links`));
        replaceFile(folder, entryName, desktopEntry(applicationName(), type, [start, ...args], installation));
      } catch (error) {
        report(error);
        return false;
      }
      const defaults = readOrEmpty(join(configFolder, 'mimeapps.list')).split('\n');
      if (!defaults.includes(`${type}=${entryName}`)) makeDefault(entryName, type).catch(report);
      return true;
    },
  };
}

export function desktopEntry(
  name: string,
  type: string,
  command: readonly string[],
  installed: MenuEntry | null = null,
): string {
  return [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${escapeValue(name)}`,
    `Exec=${escapeValue(command.map(quoteArgument).join(' '))} %u`,
    // The menu leaves out an entry whose program has gone with its folder.
    ...(installed
      ? [`TryExec=${escapeValue(installed.program)}`, `Icon=${escapeValue(installed.icon)}`, 'Categories=AudioVideo;']
      : ['NoDisplay=true']),
    `MimeType=${type};`,
    '',
  ].join('\n');
}

/** On a small desktop, xdg-open reads the entry itself, and finds no program whose path had to be quoted. */
function linkTo(program: string, link: string): string {
  rmSync(link, { force: true });
  symlinkSync(program, link);
  return link;
}

function quoteArgument(argument: string): string {
  const literal = argument.replaceAll('%', '%%');
  return /^[^\s"'\\><~|&;$*?#()`]+$/.test(literal) ? literal : `"${literal.replace(/["`$\\]/g, '\\$&')}"`;
}

/** Every value of the file is unescaped once more, before its own rules apply. */
function escapeValue(text: string): string {
  return text.replaceAll('\\', '\\\\').replaceAll('\n', '\\n').replaceAll('\r', '\\r').replaceAll('\t', '\\t');
}

function replaceFile(folder: string, name: string, text: string): void {
  const path = join(folder, name);
  if (readOrEmpty(path) === text) return;
  writeFileSync(`${path}.new`, text);
  renameSync(`${path}.new`, path);
}

function readOrEmpty(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}
