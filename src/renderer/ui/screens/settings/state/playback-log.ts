/*
 * Holds the rows of the playback log with the filter they are read by. Clearing the sent reports
 * asks first and then reads again, so the list follows what is really there.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PlaybackLogFilter, PlaybackLogRow } from '../../../../../shared/ipc/reporting';
import type { ShellApi } from '../../../window/shell-api';
import { latest } from '../../../window/tools/latest';
import type { Question } from '../../../window/tools/question';
import { CLEAR_SENT_QUESTION } from '../facts/questions';
import { tellNotSaved } from './keep-settings';

export interface PlaybackLogState {
  readonly filter: PlaybackLogFilter;
  /** Null until they are read; the former rows stand until the next ones are there. */
  readonly rows: readonly PlaybackLogRow[] | 'failed' | null;
}

export interface PlaybackLogStore extends StoreApi<PlaybackLogState> {
  /**
   * Without a filter it reads again by the one that is set.
   */
  read(filter?: PlaybackLogFilter): Promise<void>;
  clearSent(): Promise<void>;
}

export function createPlaybackLogStore({
  api: { reporting },
  question,
}: {
  readonly api: Pick<ShellApi, 'reporting'>;
  readonly question: Question;
}): PlaybackLogStore {
  const store = createStore<PlaybackLogState>(() => ({ filter: 'all', rows: null }));
  const ask = latest();

  async function read(filter = store.getState().filter): Promise<void> {
    const isOpen = ask();
    // The filter changes at once, the rows when they arrive. An answer or failure that a later
    // read has overtaken is dropped.
    store.setState({ filter });
    const rows = await reporting.getLog(filter).catch(() => 'failed' as const);
    if (isOpen()) store.setState({ rows });
  }

  return {
    ...store,
    read,
    async clearSent() {
      if (!(await question.ask(CLEAR_SENT_QUESTION))) return;
      try {
        // It can fail in two ways, by an answer without success or by a rejection, and both give
        // the same kind of notice.
        if (!(await reporting.clearSent()).success) tellNotSaved();
      } catch (failure) {
        tellNotSaved(failure);
      }
      await read();
    },
  };
}
