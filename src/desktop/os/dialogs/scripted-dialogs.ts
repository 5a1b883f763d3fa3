import { readFile } from 'node:fs/promises';
import type { DesktopDialogs, MessageBoxOptions } from '../../types';

/**
 * Dialogs answered by a JSON file, read anew for each, so that a test may change it on the way. Its keys are texts to
 * look for in a dialog's title or message; its values are the label of the button to press, or the list of the paths
 * to choose. An empty key, which comes last, is in every text. A dialog without an entry is cancelled, and so is each
 * one when there is no file.
 */
export function createScriptedDialogs(answersFile: string | undefined): DesktopDialogs {
  async function answerTo(...texts: (string | undefined)[]): Promise<unknown> {
    if (!answersFile) return undefined;
    const answers: unknown = JSON.parse(await readFile(answersFile, 'utf8'));
    const isAbout = ([key]: [string, unknown]) => texts.some((text) => text?.includes(key));
    return Object.entries(answers ?? {}).find(isAbout)?.[1];
  }

  async function pathsFor(title: string | undefined): Promise<readonly string[]> {
    const answer = await answerTo(title ?? '');
    return Array.isArray(answer) ? answer.map(String) : [];
  }

  return {
    async showMessageBox(options) {
      const answer = await answerTo(options.title, options.message);
      if (answer === undefined) return { response: cancelIdOf(options) };
      const response = options.buttons.indexOf(String(answer));
      if (response === -1) throw new Error(`"${options.message}" has no button "${answer}"`);
      return { response };
    },
    async showOpenDialog({ title }) {
      const filePaths = await pathsFor(title);
      return { canceled: filePaths.length === 0, filePaths };
    },
    async showSaveDialog({ title }) {
      const [filePath = null] = await pathsFor(title);
      return { canceled: filePath === null, filePath };
    },
  };
}

/** The button that closing the box stands for. */
export function cancelIdOf({ buttons, cancelId }: MessageBoxOptions): number {
  return cancelId ?? buttons.length - 1;
}
