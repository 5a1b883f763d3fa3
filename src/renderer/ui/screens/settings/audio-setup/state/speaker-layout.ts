import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SpeakerLayoutReading } from '../../../../../../shared/ipc/shell';
import type { Result } from '../../../../../../shared/values/result';
import type { ShellApi } from '../../../../window/shell-api';
import { latest } from '../../../../window/tools/latest';
import { createQuestion, type Question } from '../../../../window/tools/question';
import { allOutputsQuestion, putBackQuestion } from '../facts/copy';

export interface SpeakerLayoutState {
  /** Null off macOS, and where the device can't be read. */
  readonly reading: SpeakerLayoutReading | null;
  /** The device whose layout was changed: the application's sound takes it over only when it starts. */
  readonly changed: string | null;
  /** What didn't work, and for which device. */
  readonly failure: { readonly uid: string; readonly step: 'change' | 'restart' } | null;
}

/** The speaker layout that macOS keeps of the device. The main process changes nothing while a service runs. */
export interface SpeakerLayoutStore extends StoreApi<SpeakerLayoutState> {
  readonly question: Question;
  read(): Promise<void>;
  /** Names each output of the device by its number. */
  nameAllOutputs(): Promise<void>;
  putBack(): Promise<void>;
  restart(): Promise<void>;
}

export function createSpeakerLayoutStore({
  api: { speakerLayout },
  appName,
}: {
  readonly api: Pick<ShellApi, 'speakerLayout'>;
  readonly appName: string;
}): SpeakerLayoutStore {
  const store = createStore<SpeakerLayoutState>(() => ({ reading: null, changed: null, failure: null }));
  const { getState: get, setState: set } = store;
  const question = createQuestion();
  const ask = latest();

  async function read(): Promise<void> {
    const isOpen = ask();
    const reading = await speakerLayout.get().catch(() => null);
    if (isOpen()) set({ reading });
  }

  async function change(uid: string, work: (uid: string) => Promise<Result>): Promise<void> {
    const { success } = await work(uid).catch(() => ({ success: false }));
    set(success ? { changed: uid, failure: null } : { failure: { uid, step: 'change' } });
    await read();
  }

  return {
    ...store,
    question,
    read,
    async nameAllOutputs() {
      const { reading } = get();
      if (!reading) return;
      const { uid, outputs, saved, hasLayout } = reading;
      const isMeant = await question.ask(allOutputsQuestion(appName, outputs, saved || hasLayout));
      if (isMeant) await change(uid, speakerLayout.useAllOutputs);
    },
    async putBack() {
      const { reading } = get();
      if (reading && (await question.ask(putBackQuestion(appName)))) await change(reading.uid, speakerLayout.putBack);
    },
    async restart() {
      const { reading } = get();
      const { success } = await speakerLayout.restart().catch(() => ({ success: false }));
      if (reading) set({ failure: success ? null : { uid: reading.uid, step: 'restart' } });
    },
  };
}
