import type { Log } from '../../../shared/log';
import type { Score } from '../transport/score';
import { fadesAfter, padRiseSec, swellStartsInSec } from './talk-pad-fades';
import type { PadVoice } from './voice/pad-voice';

/** What is heard of a Talk pad, in time with the music round it. A file that can't be read is told once. */
export interface PadSound {
  setLevel(level: number): void;
  /** Answers whether it can sound. */
  load(file: string): Promise<boolean>;
  /** Brings the pad in before the bar line of an entry, when that is due. */
  comeBefore(score: Score, entryIndex: number, file: string): void;
  /** Under a hold, where no bar times it. */
  bringBack(file: string | null): void;
  silence(seconds?: number): void;
}

/** What the sound reads of the song engine. */
export interface HeardFacts {
  heardSec(): number;
  /** A multiple of the recorded speed. */
  tempoRate(): number;
  songId(): string | null;
}

/** Also the shortest that a pad rises or falls in. */
export const PAD_STOP_SEC = 0.3;
const SWELL_AHEAD_SEC = 0.25;

export function createPadSound(voice: PadVoice, log: Log, facts: HeardFacts): PadSound {
  let talkLevel = 1;
  let swellAfterId: string | null = null;
  let swellUnreadTold = false;
  const unreadTold = new Set<string>();

  function startSwell(itemId: string, barLineSec: number) {
    if (swellAfterId === itemId) return;
    const inSec = swellStartsInSec(facts.heardSec(), barLineSec, facts.tempoRate(), SWELL_AHEAD_SEC);
    const started = inSec === null ? 'reading' : voice.swell.start(inSec);
    if (started === 'reading') return;
    swellAfterId = itemId;
    if (started === 'started' || swellUnreadTold) return;
    swellUnreadTold = true;
    log.warn('engine.song.swell-unread', { songId: facts.songId(), reason: started.unread });
  }

  return {
    setLevel(level) {
      talkLevel = level;
      voice.setTalkLevel(level);
    },
    async load(file) {
      const unread = await voice.load(file);
      if (unread !== null && !unreadTold.has(file)) {
        unreadTold.add(file);
        log.warn('engine.song.pad-unreadable', { songId: facts.songId(), reason: unread });
      }
      return unread === null;
    },
    comeBefore(score, entryIndex, file) {
      const entry = score.plan.entries[entryIndex];
      if (!entry) return;
      const barLineSec = entry.planStartSec + entry.durationSec;
      if (!voice.isSounding) {
        const fades = fadesAfter(score.song, score.plan, entryIndex);
        const sec = padRiseSec(fades, facts.heardSec(), barLineSec, facts.tempoRate());
        if (sec !== null) voice.begin(file, talkLevel, Math.max(sec, PAD_STOP_SEC));
      }
      startSwell(entry.itemId, barLineSec);
    },
    bringBack(file) {
      if (voice.isSounding) voice.rise(PAD_STOP_SEC);
      else if (file !== null) voice.begin(file, talkLevel, PAD_STOP_SEC);
    },
    silence(seconds = PAD_STOP_SEC) {
      voice.swell.fade(seconds);
      swellAfterId = null;
      if (voice.isSounding) voice.fall(seconds);
    },
  };
}
