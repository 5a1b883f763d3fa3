/** What a box of these screens says. The first button sends, the other one is safe and also means "closed". */
export interface BoxCopy {
  readonly type: 'info' | 'warning' | 'error';
  readonly title: string;
  readonly message: string;
  readonly detail: string;
  readonly buttons: readonly string[];
  /**
   * An index into `buttons`, like `cancelId`: both are 1 in the boxes that offer diagnostics and 0
   * in the confirmation, which has a single button.
   */
  readonly defaultId: number;
  readonly cancelId: number;
}

export interface SupportBrand {
  /** The running edition's application name. */
  readonly displayName: string;
  readonly diagnosticsEmail: string;
}

/**
 * The index of the sending button in the boxes built with `offerDiagnostics`, so it has to follow
 * the order of `buttons` there. In the confirmation box index 0 is the closing button, so its
 * answer must not be compared with this.
 */
export const SEND_DIAGNOSTICS = 0;

const LOOK_INTO_IT = 'If you would like us to look into it, choose Send diagnostics and we will take it from there.';
/**
 * `migrationAbortCopy` carries its own wording of this promise, so a change made here doesn't
 * reach that box.
 */
const NOTHING_LOST =
  'Nothing has been lost. Your songs, playlists and settings are all still here, exactly as you left them.';
const KEEPS_HAPPENING = 'If it keeps happening, choose Send diagnostics and we will take it from there.';

/**
 * `detail` is one plain string; the empty line between the texts is what sets the paragraphs
 * apart.
 */
const paragraphs = (...texts: string[]) => texts.join('\n\n');
/**
 * Both ids point at index 1, the `otherwise` button, so neither the preselected choice nor
 * dismissing the box sends anything.
 */
const offerDiagnostics = (otherwise: string) => ({
  buttons: ['Send diagnostics', otherwise],
  defaultId: 1,
  cancelId: 1,
});

/**
 * The copy for an abort without a known cause, which is why the text speaks only of "something on
 * this computer". It asks for no more than `retry`, so a whole abort can be passed in.
 */
export function migrationAbortCopy(
  { retry }: { retry: 'stopped' | 'will-retry' },
  { displayName }: SupportBrand,
): BoxCopy {
  // Only this closing sentence of the third paragraph depends on `retry`; the way back to the
  // previous version is offered in both cases.
  const retryLine =
    retry === 'stopped'
      ? `${displayName} has tried a few times now and will not try again on its own.`
      : `${displayName} will try again the next time you open it.`;
  return {
    type: 'error',
    title: displayName,
    message: `${displayName} could not prepare your content for this version`,
    detail: paragraphs(
      `Something on this computer stopped ${displayName} from getting your content ready for this version, so it cannot open.`,
      'Nothing has been lost — your songs, playlists and settings are all still here, exactly as you left them.',
      `To carry on, your previous version can be installed again from the ${displayName} website, and everything will be there when you open it. ${retryLine}`,
      LOOK_INTO_IT,
    ),
    ...offerDiagnostics('Quit'),
  };
}

/** For a computer on which the database engine itself couldn't be loaded. */
export const blockedCopy = ({ displayName }: SupportBrand): BoxCopy => ({
  type: 'error',
  title: displayName,
  message: `${displayName} could not start on this computer`,
  detail: paragraphs(
    `A security setting on this computer stopped part of ${displayName} from loading, so it cannot open. On Windows this is usually Smart App Control, or a policy set by whoever looks after the computer.`,
    NOTHING_LOST,
    `If ${displayName} has just updated, wait a minute and open it again. If it still will not open, install ${displayName} again from our website, or ask whoever looks after this computer to allow it.`,
    LOOK_INTO_IT,
  ),
  ...offerDiagnostics('Quit'),
});

/**
 * Takes the message first and the brand later, so the results have the same signature as
 * `blockedCopy` and can be looked up by cause next to it. The message is fixed before a brand is
 * known, so it has to say "the app" instead of a name.
 */
const passing =
  (message: string) =>
  ({ displayName }: SupportBrand): BoxCopy => ({
    type: 'warning',
    title: displayName,
    message,
    detail: paragraphs(NOTHING_LOST, KEEPS_HAPPENING),
    ...offerDiagnostics('Quit'),
  });

/** For a database that another program holds, such as a backup. */
export const inUseCopy = passing('Another program is using your content. Wait a moment, then open the app again.');

export const diskFullCopy = passing("This computer's disk is full. Make some room, then open the app again.");

/**
 * Dismissing this box leads on into the application, hence Continue as the second button where the
 * abort boxes have Quit.
 */
export const databaseIncompleteCopy = ({ displayName }: SupportBrand): BoxCopy => ({
  type: 'warning',
  title: displayName,
  message: `${displayName} could not finish setting itself up on this computer`,
  detail: paragraphs(
    `Something on this computer stopped ${displayName} from finishing its set-up, so parts of the app may not work properly — your downloads in particular.`,
    NOTHING_LOST,
    `Closing ${displayName} and opening it again will usually sort it out.`,
    KEEPS_HAPPENING,
  ),
  ...offerDiagnostics('Continue'),
});

const FIND_THE_FOLDER =
  'If you can find the diagnostics logs folder, attaching the newest file from it helps us enormously.';

/** Says what Send diagnostics did; `closing` is what dismissing the box leads to. */
export function confirmationCopy(
  { mailOpened, folderOpened }: { mailOpened: boolean; folderOpened: boolean },
  { displayName, diagnosticsEmail }: SupportBrand,
  version: string,
  closing: 'Quit' | 'Continue',
): BoxCopy {
  // One button serves as default and as cancel, so every way of closing the box gives the same
  // answer.
  const rest = { title: displayName, buttons: [closing], defaultId: 0, cancelId: 0 };
  // Checked before the folder: without a prepared mail the operator has to write one, so the text
  // must supply the address and the version. It asks them to find the folder even if
  // `folderOpened` is true.
  if (!mailOpened) {
    return {
      ...rest,
      type: 'warning',
      message: 'We could not open your mail app',
      detail: paragraphs(
        `Please email ${diagnosticsEmail} and tell us what happened. Mention version ${version} so we know which one you were on.`,
        FIND_THE_FOLDER,
      ),
    };
  }
  // With the folder open, attaching the file is asked for before sending. Otherwise the operator
  // is asked to send the mail as it is, and the file is only a welcome extra for those who can
  // find the folder.
  return {
    ...rest,
    type: 'info',
    message: 'Almost there',
    detail: folderOpened
      ? paragraphs(
          'Your diagnostics logs folder has opened and a message to our support team is waiting in your mail app.',
          'Please attach the newest file from that folder and send the message — we will take a look and come back to you.',
        )
      : paragraphs(
          'A message to our support team is waiting in your mail app. Please send it — we will take a look and come back to you.',
          FIND_THE_FOLDER,
        ),
  };
}
