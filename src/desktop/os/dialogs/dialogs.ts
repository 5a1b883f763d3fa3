import type { DesktopDialogs, FileFilter, MessageBoxOptions } from '../../types';
import { type Finished, run } from '../run';
import { unicodeLocale } from '../unicode-locale';
import { cancelIdOf, createScriptedDialogs } from './scripted-dialogs';

/**
 * Message boxes and file dialogs of the system, which need no window of the application.
 * A headless run has nobody to ask: its answers come from the settings of the run.
 */
export function createDialogs(environment: NodeJS.ProcessEnv): DesktopDialogs {
  if (environment.DESKTOP_HEADLESS === '1') return createScriptedDialogs(environment.DESKTOP_DIALOG_ANSWERS);
  const ask = (args: readonly string[]) => zenity(args, environment);

  return {
    async showMessageBox(options) {
      const { args, labels } = messageBoxArguments(options);
      const { code, output } = await ask(args);
      if (code === endings.ok) return { response: options.defaultId ?? 0 };
      const pressed = labels.indexOf(output);
      return { response: pressed === -1 ? cancelIdOf(options) : pressed };
    },
    async showOpenDialog({ multiple, folder, ...options }) {
      const kind = [
        ...(multiple ? ['--multiple', `--separator=${SEPARATOR}`] : []),
        ...(folder ? ['--directory'] : []),
      ];
      const { code, output } = await ask([...fileArguments(options), ...kind]);
      return code === endings.ok
        ? { canceled: false, filePaths: multiple ? output.split(SEPARATOR) : [output] }
        : { canceled: true, filePaths: [] };
    },
    async showSaveDialog(options) {
      const { code, output } = await ask([...fileArguments(options), '--save', '--confirm-overwrite']);
      return code === endings.ok ? { canceled: false, filePath: output } : { canceled: true, filePath: null };
    },
  };
}

/** Codes of our own, since the program's usual 1 for "cancelled" is also how it ends when it can't open a window. */
const endings = { ok: 10, cancel: 11, escape: 12, extraButton: 13 };

/** A control character: the usual "|" may stand in a path. */
const SEPARATOR = '\u001f';

async function zenity(args: readonly string[], environment: NodeJS.ProcessEnv): Promise<Finished> {
  const finished = await run('zenity', args, {
    environment: {
      ...environment,
      ...unicodeLocale(environment),
      ZENITY_OK: String(endings.ok),
      ZENITY_CANCEL: String(endings.cancel),
      ZENITY_ESC: String(endings.escape),
      ZENITY_EXTRA: String(endings.extraButton),
    },
  });
  if (finished.code === 127) throw new Error('A dialog needs the program zenity, which is not installed');
  if (!Object.values(endings).some((ending) => ending === finished.code)) {
    throw new Error(`The dialog could not be shown: ${finished.errors || `zenity ended with ${finished.code}`}`);
  }
  return { ...finished, output: finished.output.replace(/\n$/, '') };
}

/** The box's own button is the one that Return presses; the others answer with their label. */
function messageBoxArguments(options: MessageBoxOptions): { args: string[]; labels: string[] } {
  const { type, title, message, detail, buttons, defaultId = 0 } = options;
  const kind = type === 'error' || type === 'warning' ? type : 'info';
  const text = detail ? `<b>${escapeMarkup(message)}</b>\n\n${escapeMarkup(detail)}` : escapeMarkup(message);
  // A single underline would mark the letter after it as a shortcut.
  const labels = buttons.map((label) => label.replaceAll('_', '__'));
  const others = labels.filter((_, index) => index !== defaultId).map((label) => `--extra-button=${label}`);
  const args = [`--${kind}`, '--width=480', `--title=${title}`, `--text=${text}`];
  return { args: [...args, `--ok-label=${buttons[defaultId] ?? 'OK'}`, ...others], labels };
}

/** The text is read as markup, after backslash sequences. */
function escapeMarkup(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('\\', '\\\\');
}

function fileArguments(options: { title?: string; defaultPath?: string; filters?: readonly FileFilter[] }): string[] {
  const { title, defaultPath, filters = [] } = options;
  return [
    '--file-selection',
    ...(title ? [`--title=${title}`] : []),
    ...(defaultPath ? [`--filename=${defaultPath}`] : []),
    ...filters.map(({ name, extensions }) => `--file-filter=${name.replaceAll('|', ' ')} | ${patternsOf(extensions)}`),
  ];
}

/** Patterns tell small letters from capitals; people's files have both. */
function patternsOf(extensions: readonly string[]): string {
  const patterns = extensions.flatMap((extension) =>
    extension === '*' ? ['*'] : [`*.${extension.toLowerCase()}`, `*.${extension.toUpperCase()}`],
  );
  return [...new Set(patterns)].join(' ');
}
