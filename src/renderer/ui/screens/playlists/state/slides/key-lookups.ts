import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { createWorkQueue } from '../../../../kit/stills/work-queue';
import type { StoreContext } from '../context';

/** Asks for the music keys of slides that may have one, each once: a firm "none" counts until the account changes. */
export interface KeyLookups {
  ensure(slideId: string): void;
  /** For the whole open playlist. */
  ensureAll(): void;
  retryRefused(): void;
  forget(): void;
}

const AT_ONCE = 4;

export function createKeyLookups({ api, data: { getState }, rows }: StoreContext): KeyLookups {
  const asked = new Set<string>();
  const refused = new Set<string>();
  const rowOf = (slideId: string) => runningOrder(getState().slides).row(slideId);

  const queue = createWorkQueue<SlideRow>(AT_ONCE, async ({ id, file_id }) => {
    const question = questionOf(id, file_id);
    const answer = await api.playlists
      .ensureSlideKey(id)
      .catch(() => ({ kind: 'refused', reason: 'offline' }) as const);
    if (answer.kind === 'key') {
      const { key } = answer;
      rows.patch((row) => (row.id === id && row.music_key !== key ? { ...row, music_key: key } : row));
    } else if (answer.kind === 'refused') {
      // While its playlist is on air nothing is looked up: the next reading asks again.
      if (answer.reason === 'busy') asked.delete(question);
      else refused.add(question);
    } else if (rowOf(id)?.file_id !== file_id) asked.delete(question);
  });

  function ensure(row: SlideRow | null): void {
    if (!row || row.music_key || !(row.catalogue_song || row.stock_key)) return;
    const question = questionOf(row.id, row.file_id);
    if (asked.has(question)) return;
    asked.add(question);
    queue.add(question, row);
  }

  function ensureAll(): void {
    for (const row of getState().slides) ensure(row);
  }

  return {
    ensure: (slideId) => ensure(rowOf(slideId)),
    ensureAll,
    retryRefused() {
      if (refused.size === 0) return;
      for (const question of refused) asked.delete(question);
      refused.clear();
      ensureAll();
    },
    forget() {
      asked.clear();
      refused.clear();
      ensureAll();
    },
  };
}

/** A slide that gets another file is another question. */
const questionOf = (slideId: string, fileId: string | null): string => `${slideId}:${fileId ?? ''}`;
