/*
 * Puts the setting that copies own media into words: the question before it is turned on or off,
 * the line on how copying goes, and the notes on My Media. The functions only turn a plan or state
 * they are given into text and buttons; they change nothing themselves. Whoever shows a question
 * reads the answer from `includesHeld` of the chosen button, and takes null as nothing to ask or
 * tell.
 */
import type { KeepCopyState, TurnOffPlan, TurnOnPlan } from '../../../../../../shared/ipc/user-media';
import { counted } from '../../../../../../shared/words/counted';
import { formatFileSize } from '../../../../../../shared/words/file-size';

/**
 * Also heads a paragraph in `aboutMyMedia`. The title in `turnOffQuestion` and the first paragraph
 * there spell the words out, so another name has to be changed in those places too.
 */
export const KEEP_COPY = 'Keep a copy';

export const KEEP_COPY_CARD = {
  title: 'Keep a copy of your media?',
  body: 'The app keeps its own copy of each file, so a slide still plays when the original is moved, renamed or on a drive that is not connected. The copies take up disk space.',
} as const;

/** What is asked before the setting changes, with an answer on each button; null when nothing depends on it. */
export interface KeepCopyQuestion {
  readonly title: string;
  readonly message: string;
  /**
   * Filled by `turnOffQuestion` alone, with the files whose originals are gone; `turnOnQuestion`
   * leaves it empty.
   */
  readonly names: readonly string[];
  readonly choices: readonly {
    readonly label: string;
    readonly tone: 'primary' | 'ghost' | 'destructive';
    /** Whether it also concerns what is in My Media already. */
    readonly includesHeld: boolean;
  }[];
}

export function turnOnQuestion(plan: TurnOnPlan): KeepCopyQuestion | null {
  const { files, bytes, freeBytes, neededBytes, enoughSpace } = plan;
  if (files === 0) return null;
  const held = `My Media holds ${counted(files, 'file')}, ${formatFileSize(bytes)}.`;
  // Free space that is unknown drops the whole sentence. Its leading space belongs to it, so that
  // the message closes up without a gap when it is missing.
  const free = freeBytes === null ? '' : ` This computer has ${formatFileSize(freeBytes)} free.`;
  // Has no tone yet: it is the main button where it stands alone, and the quiet one beside 'Copy
  // now'.
  const onlyNew = { label: 'Only new imports', includesHeld: false };
  // The plan decides whether there is room. It isn't worked out again here from `freeBytes`, which
  // may be null.
  if (!enoughSpace) {
    return {
      title: 'Not enough space to copy your media',
      message: `${held} Copying it needs ${formatFileSize(neededBytes)} free, with room to spare.${free} You can still turn it on for files you import from now on, while there is room for them.`,
      names: [],
      choices: [{ ...onlyNew, tone: 'primary' }],
    };
  }
  return {
    title: 'Copy the media you already have?',
    message: `${held} Copying it runs in the background and pauses while a playlist plays.${free}`,
    names: [],
    choices: [
      { ...onlyNew, tone: 'ghost' },
      { label: 'Copy now', tone: 'primary', includesHeld: true },
    ],
  };
}

export function turnOffQuestion({ copies, bytes, originalsGone }: TurnOffPlan): KeepCopyQuestion | null {
  // With `||` an empty name gives way to the id as well, so no blank line gets into the list.
  const names = originalsGone.map(({ name, fileId }) => name || fileId);
  // Either one is reason enough to ask: copies that could be deleted, or files whose originals are
  // gone.
  if (copies === 0 && names.length === 0) return null;
  if (copies === 0) {
    return {
      title: 'Turn off Keep a copy?',
      message: 'New imports will no longer be copied.',
      names,
      choices: [{ label: 'Turn off', tone: 'primary', includesHeld: false }],
    };
  }
  // Both buttons answer the question of the copies, and only 'Delete copies' touches what is held.
  // The names of files without an original go along, since for those there is no original to play
  // from.
  return {
    title: 'Delete the copies?',
    message: `Deleting the copies of ${counted(copies, 'file')} frees ${formatFileSize(bytes)} on this computer, and each item plays from its original again.`,
    names,
    choices: [
      { label: 'Keep copies', tone: 'ghost', includesHeld: false },
      { label: 'Delete copies', tone: 'destructive', includesHeld: true },
    ],
  };
}

/** How copying goes, or how it ended short; null when there is nothing to tell. */
export function copyingLine({ copying, stopped }: KeepCopyState): string | null {
  // Copying under way goes before an earlier stop, so the two are not told together. With 3 of 12
  // done it reads 'Copying your media (3 of 12)…', and while paused the same count follows the
  // other words.
  if (copying) {
    const count = `(${copying.done} of ${copying.total})`;
    return copying.paused ? `Copying paused while a playlist plays ${count}` : `Copying your media ${count}…`;
  }
  if (!stopped) return null;
  const left = counted(stopped.left, 'file');
  // Each reason but 'no-room' ends in the general line, so a reason added later is still told,
  // without its cause.
  return stopped.reason === 'no-room'
    ? `Copying stopped: not enough space on this computer (${left} not copied)`
    : `${left} could not be copied`;
}

export const emptyNote = (isOn: boolean): string =>
  isOn
    ? 'A copy of each file you import is kept on this computer'
    : 'Files are referenced from their original location — not copied';

/** What My Media is, in a few paragraphs. */
export const aboutMyMedia = (extensions: readonly string[]): readonly (readonly [heading: string, body: string])[] => [
  [
    'What it holds',
    'Your own pictures, videos and sound, ready for any slide. Each item plays from the file you chose, wherever it sits on this computer, unless Keep a copy is on.',
  ],
  ...(extensions.length > 0 ? [['Formats', extensions.map((name) => `.${name}`).join(', ')] as const] : []),
  [
    KEEP_COPY,
    'With it on, the app stores a copy of every file you bring in, so slides go on playing if the original is moved, renamed or deleted, or sits on a drive that is unplugged. Copies take up space on this computer; Downloads lists them under My Media, where you can delete them.',
  ],
  [
    'If a file goes missing',
    'Without a copy, an item whose file has been moved, renamed or deleted shows File not found, and its slides cannot play it. Choose Find file to show the app where the file is now, and every slide that uses it plays again.',
  ],
  [
    'Saving to the cloud',
    'A playlist saved to the cloud takes the My Media files its slides use with it, and your other devices fetch them when they open that playlist. Media that no cloud playlist uses stays on this computer only.',
  ],
];
