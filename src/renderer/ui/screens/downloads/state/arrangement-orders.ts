/*
 * Carries presses on a saved arrangement to the song bridge, or to the `start` it is handed for
 * playing. Rename, duplicate and remove pass through one helper that turns a rejected call into an
 * error message and null, so a caller gets an answer and not an exception. No state is kept and
 * nothing is reloaded here.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { PLAYBACK_REFUSAL_COPY } from '../../../../../shared/customer-copy/playlists';
import { REMOVE_ARRANGEMENT_PROMPT } from '../../../../../shared/customer-copy/songs';
import type { OneSlideStart, StartResult } from '../../../window/playback/start-and-present';
import { oneAtATime } from '../../../window/tools/one-at-a-time';
import type { Question } from '../../../window/tools/question';
import { ARRANGEMENT_COPY } from '../copy';
import { tell } from './tell';

/** What can be done with a song's saved arrangements. The main process tells of each change, and they are read anew. */
export interface ArrangementOrders {
  play(arrangementId: string): Promise<void>;
  /** Answers whether it has the name now. */
  rename(arrangementId: string, name: string): Promise<boolean>;
  /** Answers the copy's id. */
  duplicate(arrangementId: string, name: string): Promise<string | null>;
  remove(arrangementId: string): Promise<void>;
}

export interface ArrangementOrdersPorts {
  readonly api: Pick<CorvaneAPI, 'songs'>;
  readonly question: Question;
  readonly start: (arrangementId: string) => Promise<StartResult<OneSlideStart>>;
}

export function createArrangementOrders({
  api: { songs },
  question,
  start,
}: ArrangementOrdersPorts): ArrangementOrders {
  async function attempt<Answer>(answer: Promise<Answer>, refusal: string): Promise<Answer | null> {
    try {
      // The await must stay inside the try: with the promise returned bare, a rejection would pass
      // by the catch.
      return await answer;
    } catch {
      tell('error', refusal);
      return null;
    }
  }

  return {
    play: oneAtATime(async (arrangementId: string) => {
      const { outcome, answer } = await start(arrangementId);
      // The refusal's own words come first; the general ones stand in where `error` is null or
      // undefined.
      if (outcome === 'refused') tell('warning', answer.error ?? PLAYBACK_REFUSAL_COPY.cannotPlay);
    }),
    // Anything but null counts as renamed, even an answer of undefined.
    rename: async (arrangementId, name) =>
      (await attempt(songs.renameArrangement(arrangementId, name), ARRANGEMENT_COPY.renameFailed)) !== null,
    duplicate: (arrangementId, name) =>
      attempt(songs.duplicateArrangement(arrangementId, name), ARRANGEMENT_COPY.duplicateFailed),
    async remove(arrangementId) {
      // On a no the order ends before the bridge is called.
      if (!(await question.ask(REMOVE_ARRANGEMENT_PROMPT))) return;
      await attempt(songs.deleteArrangement(arrangementId), ARRANGEMENT_COPY.removeFailed);
    },
  };
}
