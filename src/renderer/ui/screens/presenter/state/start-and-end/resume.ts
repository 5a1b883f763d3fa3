import { resumeQuestion } from '../../../../../../shared/customer-copy/playback';
import type { SingleItem } from '../../../../../../shared/ipc/playback';
import {
  type MediaPlace,
  type ResumeKey,
  resumeKeyOf,
  resumeMediaEnded,
  shouldOfferResume,
  shouldSaveResume,
} from '../../facts/time/resume-point';
import { formatTime } from '../../facts/time/times';
import type { StartQuestion, StoreContext } from '../context';

/** Remembers where a long item was left that was played on its own, and offers to go on from there. */
export interface Resume {
  /** The second to open the item at; null for its start. Asked before it plays: an answer never moves what the room hears. */
  askPosition(item: SingleItem): Promise<number | null>;
  /** The item is on air. */
  begin(item: SingleItem): void;
  /** After every word on the session. */
  follow(): void;
  end(): void;
}

/** Against a crash. */
const SAVE_EVERY_MS = 10_000;

interface Tracked {
  readonly key: ResumeKey;
  readonly sessionId: string;
  place: MediaPlace;
  isPlaying: boolean;
  savedMs: number;
}

export function createResume({ api, get, log, now }: StoreContext, question: StartQuestion): Resume {
  const { playbackPosition } = api;
  let tracked: Tracked | null = null;

  function save({ key, place }: Tracked): void {
    // A place that can't be kept is never worth a word in the middle of a play.
    if (!shouldSaveResume(place)) return;
    playbackPosition.save(...key, place.positionSec, place.durationSec).catch(() => undefined);
  }

  function end(): void {
    if (tracked) save(tracked);
    tracked = null;
  }

  return {
    async askPosition(item) {
      const key = resumeKeyOf(item);
      const saved = key && !question.state.getState() ? await playbackPosition.get(...key).catch(() => null) : null;
      if (!saved || !shouldOfferResume(saved) || question.state.getState()) return null;
      log.event('playback.single.resume-offered', { fileId: item.fileId });
      const goesOn = await question.ask({
        kind: 'resume',
        destructive: false,
        ...resumeQuestion(formatTime(saved.position)),
      });
      return goesOn ? saved.position : null;
    },
    begin(item) {
      end();
      const key = resumeKeyOf(item);
      const { snapshot } = get();
      if (!key || !snapshot) return;
      const place = { positionSec: 0, durationSec: 0 };
      tracked = { key, sessionId: snapshot.sessionId, place, isPlaying: false, savedMs: now() };
    },
    follow() {
      const { snapshot } = get();
      if (!tracked || !snapshot) return;
      if (snapshot.sessionId !== tracked.sessionId) {
        end();
        return;
      }
      const { mediaCurrentTimeSec, mediaDurationSec, isPlaying } = snapshot;
      tracked.place = {
        positionSec: mediaCurrentTimeSec ?? tracked.place.positionSec,
        durationSec: mediaDurationSec ?? tracked.place.durationSec,
      };
      const hasStopped = tracked.isPlaying && !isPlaying;
      tracked.isPlaying = isPlaying;
      if (hasStopped && resumeMediaEnded(tracked.place)) {
        playbackPosition.remove(...tracked.key).catch(() => undefined);
        tracked.place = { positionSec: 0, durationSec: 0 };
      } else if (hasStopped || (isPlaying && now() - tracked.savedMs >= SAVE_EVERY_MS)) {
        tracked.savedMs = now();
        save(tracked);
      }
    },
    end,
  };
}
