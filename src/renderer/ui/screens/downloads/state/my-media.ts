/*
 * Keeps the operator's own media that the application holds, and gives up a copy or a whole item
 * on request. Reads go from the bridge into one store; after a change the list is read again, not
 * patched. Missing originals are looked up apart from the list, so a caller who needs both has to
 * ask for both.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { myMediaRemoved, myMediaRemovePrompt } from '../../../../../shared/customer-copy/files';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import type { MyMediaHeldItem } from '../../../../../shared/ipc/user-media';
import { collectRuns } from '../../../window/tools/collect-runs';
import { latest } from '../../../window/tools/latest';
import type { Question } from '../../../window/tools/question';
import { MY_MEDIA_COPY } from '../copy';
import { mediaNameOf } from '../facts/my-media';
import { tell } from './tell';

export interface MyMediaState {
  readonly media: readonly MyMediaHeldItem[];
  /** The files whose copy here is the only one left. */
  readonly originalsGone: readonly string[];
}

/** The operator's own files, as far as they take room in the application. */
export interface MyMedia {
  readonly state: StoreApi<MyMediaState>;
  load(): Promise<void>;
  /** Looks for the originals: they may have gone since the folder was open last. */
  lookForOriginals(): Promise<void>;
  deleteCopy(media: MyMediaHeldItem): Promise<void>;
  remove(media: MyMediaHeldItem): Promise<void>;
  /** Until what it answers is called. */
  follow(): Unsubscribe;
}

export interface MyMediaPorts {
  readonly api: Pick<CorvaneAPI, 'userMedia' | 'on'>;
  readonly question: Question;
}

export function createMyMedia({ api: { userMedia, on }, question }: MyMediaPorts): MyMedia {
  const state = createStore<MyMediaState>(() => ({ media: [], originalsGone: [] }));
  const ask = latest();

  const load = collectRuns(async () => {
    const media = await userMedia.held().catch(() => null);
    // A failed read leaves the former list standing, while a failed look for originals empties its
    // list.
    if (media) state.setState({ media });
  });

  /** While a service plays nobody looks, and no original counts as gone. */
  async function lookForOriginals(): Promise<void> {
    const isOpen = ask();
    const gone = await userMedia.originalsGone().catch(() => null);
    if (isOpen()) state.setState({ originalsGone: gone ?? [] });
  }

  // Turns a failed removal into a toast instead of rejecting, so both callers go on to read the
  // list again. With 0 slides affected the tone is success, from 1 on it is a warning.
  async function removeItem({ fileId }: MyMediaHeldItem): Promise<void> {
    try {
      const { slidesAffected } = await userMedia.remove(fileId);
      tell(slidesAffected > 0 ? 'warning' : 'success', myMediaRemoved(slidesAffected));
    } catch {
      tell('error', MY_MEDIA_COPY.removeFailed);
    }
  }

  return {
    state,
    load,
    lookForOriginals,
    async deleteCopy(media) {
      const answer = await userMedia.deleteCopy(media.fileId).catch(() => null);
      if (answer === null) tell('error', MY_MEDIA_COPY.deleteFailed);
      else if (answer === 'service-playing') tell('info', MY_MEDIA_COPY.serviceRuns);
      else {
        // The look isn't awaited, so the question shows at once. If it is declined the item stays,
        // yet the list is still read again below.
        if (answer === 'original-missing') {
          void lookForOriginals();
          if (await question.ask(myMediaRemovePrompt(mediaNameOf(media), 'only-copy'))) await removeItem(media);
        }
        await load();
      }
    },
    async remove(media) {
      if (!(await question.ask(myMediaRemovePrompt(mediaNameOf(media), 'fetched')))) return;
      await removeItem(media);
      await load();
    },
    follow: () => on('user-media:keep-copy-changed', () => void load()),
  };
}
