/*
 * Carries a request to turn copying on or off through two stages: turn fetches a plan and either
 * puts a question into the store or changes the setting directly, and answer settles that
 * question. Changes run through step, which marks the store busy and turns a failure into a toast.
 * Once followed, the setting arrives through take, which either has the files read anew or counts
 * the unsaved ones. Saving a single file goes by its own list of ids instead of the busy mark.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import type { KeepCopyState, TurnOnReport } from '../../../../../shared/ipc/user-media';
import { showToast } from '../../../window/toasts/toasts';
import { latest } from '../../../window/tools/latest';
import { readThenFollow } from '../../../window/tools/read-then-follow';
import { type KeepCopyQuestion, turnOffQuestion, turnOnQuestion } from '../facts/media/keep-copy';

export interface KeepCopyFacts {
  /** Null until it has been read. */
  readonly setting: KeepCopyState | null;
  /** The operator was told once what the setting is for. */
  readonly isIntroduced: boolean;
  readonly question: { readonly turnsOn: boolean; readonly words: KeepCopyQuestion } | null;
  readonly isBusy: boolean;
  /** How many files are only where they came from. */
  readonly unsaved: number;
  /** Files that are being saved. */
  readonly savingIds: readonly string[];
}

/** Whether the application keeps its own copies of the operator's files. */
export interface KeepCopy {
  readonly state: StoreApi<KeepCopyFacts>;
  /** Until what it answers is called. */
  follow(): Unsubscribe;
  turn(isOn: boolean): Promise<void>;
  /** Null leaves all as it is. */
  answer(includesHeld: boolean | null): Promise<void>;
  dismissIntroduction(): void;
  cancelCopying(): Promise<void>;
  copyAgain(): Promise<void>;
  save(fileId: string): Promise<void>;
  saveAll(): Promise<void>;
  countUnsaved(): Promise<void>;
}

const INTRODUCED_KEY = 'myMediaKeepCopyCardAnswered';
const NO_ROOM = 'There is no longer room to copy your media.';

export function createKeepCopy({
  api: { userMedia, store: settings, on },
  filesMoved,
}: {
  readonly api: Pick<CorvaneAPI, 'userMedia' | 'store' | 'on'>;
  /** Items may play from another place now. */
  readonly filesMoved: () => Promise<void>;
}): KeepCopy {
  // Introduced from the start, so that the introduction doesn't flash up before the stored answer
  // has been read.
  const state = createStore<KeepCopyFacts>(() => ({
    setting: null,
    isIntroduced: true,
    question: null,
    isBusy: false,
    unsaved: 0,
    savingIds: [],
  }));
  const { getState, setState } = state;
  const ask = latest();

  // A rejection of the work ends here in a toast, so the busy mark is lifted either way and
  // callers needn't catch.
  async function step(work: () => Promise<unknown>): Promise<void> {
    setState({ isBusy: true });
    await work().catch(() => showToast('error', 'Keep a copy could not be changed.'));
    setState({ isBusy: false });
  }

  function introduced(): void {
    setState({ isIntroduced: true });
    // It would be told again, which does no harm.
    settings.set(INTRODUCED_KEY, true).catch(() => undefined);
  }

  // A refusal is an answer and no rejection, so step wouldn't notice it: the toast has to come
  // from here.
  function hasRoom({ refused }: TurnOnReport): boolean {
    if (refused) showToast('error', NO_ROOM);
    return !refused;
  }

  async function change(isOn: boolean, includesHeld: boolean): Promise<void> {
    if (isOn) {
      const report = await userMedia.keepCopyOn(includesHeld);
      if (!hasRoom(report)) return;
      // The order of the spread matters: the nulls serve only while no setting has been read, a
      // copying run that was already pushed is kept, and the reported on wins over both.
      setState({ setting: { copying: null, stopped: null, ...getState().setting, on: report.on } });
      introduced();
    } else {
      await userMedia.keepCopyOff(includesHeld);
      setState({ setting: { on: false, copying: null, stopped: null } });
      // Still within the step: the store stays busy until the files have been read from where they
      // lie now.
      await filesMoved();
    }
  }

  async function countUnsaved(): Promise<void> {
    const isOpen = ask();
    const { setting } = getState();
    // With the setting off, unread or still copying, the count is 0 without asking; a failed count
    // is 0 too.
    const unsaved = setting?.on && !setting.copying ? await userMedia.unsavedCount().catch(() => 0) : 0;
    // A later count may have begun meanwhile, and then this older answer is dropped.
    if (isOpen()) setState({ unsaved });
  }

  function take(setting: KeepCopyState): void {
    // Has to be read before the new setting replaces it. If copying was { done: 1, total: 3 } and
    // is null now, the run has ended and the files are read anew; any other change leads to a
    // count.
    const wasCopying = getState().setting?.copying;
    setState({ setting });
    if (wasCopying && !setting.copying) void filesMoved();
    else void countUnsaved();
  }

  return {
    state,
    follow() {
      settings.get(INTRODUCED_KEY).then(
        (answered) => setState({ isIntroduced: answered === true }),
        () => undefined,
      );
      return readThenFollow({
        read: userMedia.keepCopyState,
        follow: (listener) => on('user-media:keep-copy-changed', listener),
        take,
      });
    },
    turn: (isOn) =>
      step(async () => {
        const words = isOn
          ? turnOnQuestion(await userMedia.planKeepCopyOn())
          : turnOffQuestion(await userMedia.planKeepCopyOff());
        // Without words there is nothing to decide, and the change goes ahead leaving the held
        // files out.
        if (words) setState({ question: { turnsOn: isOn, words } });
        else await change(isOn, false);
      }),
    async answer(includesHeld) {
      const { question } = getState();
      // Taken away before the work begins, so a second press finds no question and does nothing.
      setState({ question: null });
      if (question && includesHeld !== null) await step(() => change(question.turnsOn, includesHeld));
    },
    dismissIntroduction: introduced,
    cancelCopying: () => step(userMedia.cancelCopying),
    copyAgain: () => step(() => change(true, true)),
    async save(fileId) {
      // A file that is being saved already isn't asked for twice.
      if (getState().savingIds.includes(fileId)) return;
      setState({ savingIds: [...getState().savingIds, fileId] });
      const answer = await userMedia.saveInApp(fileId).catch(() => 'failed');
      if (answer === 'no-room') showToast('error', NO_ROOM);
      if (answer === 'failed') showToast('error', 'The file could not be saved in the app.');
      await filesMoved();
      // The id goes only after the files were read anew, and from the list as it is now, since
      // other files may have been added or finished meanwhile.
      setState({ savingIds: getState().savingIds.filter((id) => id !== fileId) });
    },
    saveAll: () => step(async () => hasRoom(await userMedia.saveAll())),
    countUnsaved,
  };
}
