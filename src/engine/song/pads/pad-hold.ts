import type { Log } from '../../../shared/log';
import type { Score } from '../transport/score';
import { createPadPlan, isUnderWay, type PadPlan, padTarget } from './pad-plan';
import { createPadSound, PAD_STOP_SEC } from './pad-sound';
import { fadesAfter, type LeadBack, leadBack, padFadeSec, trackIntoPad } from './talk-pad-fades';
import type { PadVoice } from './voice/pad-voice';

/**
 * Holds a song on a Talk pad after an item, and lets it go on. It moves the pad's sound by itself, in time with what is
 * heard; how the music follows is for the song engine, which each answer tells.
 */
export interface PadHold {
  readonly isHolding: boolean;
  /** How much of the song would have gone by since its music stopped; null while it doesn't hold or play. */
  readonly heldSec: number | null;
  /** The item that the song holds after, or that the next pad follows. */
  readonly afterItemId: string | null;
  readonly plan: Pick<PadPlan, 'isAsked' | 'playedAfterIds' | 'afterIds'>;
  /** The item that a pad asked for now would follow. */
  target(): string | null;
  /** The entry of an order that the next pad follows, what sounds being at a second of its plan. */
  stopIn(score: Score, soundingSec: number): number | null;
  /** The way back from the last pad, and the entry of an order that it followed. */
  returnIn(score: Score): { readonly after: number; readonly back: LeadBack } | null;

  setFile(file: string | null): MusicFollows;
  setEndHold(allowed: boolean): MusicFollows;
  setTalkLevel(level: number): void;
  /** Asks for a pad after an item, or takes the next one back. */
  set(itemId: string | null, file: string | null): MusicFollows;

  /** Brings a pad in or takes it away when that is due; a few times for each tenth of a second of music. */
  follow(): void;
  /** The music has reached an entry's pad. Answers the plan second at which the song rests. */
  hold(entryIndex: number): number;
  /** Null while the song doesn't hold. */
  release(): Release | null;
  /** Play: the pad that the song holds on comes back, or the pads that were passed over. */
  play(): void;
  /** Pause. */
  silence(): void;
  /** The song is played from elsewhere, or let go: it has all its pads again. */
  leave(): void;
}

/** What a change of pads asks of the music. */
export type MusicFollows =
  | 'nothing'
  /** What the deck hasn't been given yet is another. */
  | 'requeue'
  /** The deck has been given the fall into a pad that no longer comes. */
  | 'resync'
  /** The pad that the song held on is gone, and the song rests. */
  | 'rest';

/** Where the song goes from a pad. */
export type Release =
  | { readonly to: 'end' }
  /** It plays or rests there, as it did. */
  | { readonly to: 'music'; readonly planSec: number };

/** What the hold reads of the song engine. */
export interface PadFacts {
  score(): Score | null;
  isPlaying(): boolean;
  heardSec(): number;
  /** A second of the item that counts as sounding. */
  soundingSec(): number;
  feedingUpToSec(): number | null;
  /** A multiple of the recorded speed. */
  tempoRate(): number;
  /** The output's clock. */
  nowSec(): number;
}

/** So far inside its end the song holds after an item: what sounds is still that one. */
export const HOLD_INSIDE_SEC = 0.001;

export function createPadHold(voice: PadVoice, log: Log, facts: PadFacts): PadHold {
  const pads = createPadPlan();
  let heldId: string | null = null;
  let heldAtSec: number | null = null;
  /** The pad still sounds over the music that it led back into. */
  let isLeaving = false;
  const sound = createPadSound(voice, log, { ...facts, songId: () => facts.score()?.song.id ?? null });

  function indexOf({ plan }: Score, itemId: string | null): number | null {
    const index = plan.entries.findIndex((entry) => entry.itemId === itemId);
    return index === -1 ? null : index;
  }

  function nextStop(): number | null {
    const score = facts.score();
    return score && pads.nextStop(score, facts.soundingSec());
  }

  function afterItemId(): string | null {
    const stop = heldId === null ? nextStop() : null;
    return heldId ?? (stop === null ? null : (facts.score()?.plan.entries[stop]?.itemId ?? null));
  }

  /** Whether the deck holds some of the fall into the next pad. */
  function isFallQueued(): boolean {
    const [score, stop, upTo] = [facts.score(), nextStop(), facts.feedingUpToSec()];
    const entry = stop === null ? undefined : score?.plan.entries[stop];
    if (!score || stop === null || !entry || upTo === null) return false;
    return upTo > entry.planStartSec + entry.durationSec - trackIntoPad(fadesAfter(score.song, score.plan, stop)).sec;
  }

  function change(how: () => void): MusicFollows {
    const before = afterItemId();
    const mustPlayAgain = isFallQueued();
    how();
    if (afterItemId() === before || heldId !== null) return 'nothing';
    return mustPlayAgain ? 'resync' : 'requeue';
  }

  async function read(file: string | null) {
    const canSound = file !== null && (await sound.load(file));
    if (canSound && file === pads.file && heldId !== null && facts.isPlaying()) sound.bringBack(file);
  }

  function silence(seconds?: number) {
    isLeaving = false;
    sound.silence(seconds);
  }

  function followReturn(score: Score) {
    const back = returnIn(score)?.back;
    const sec = back ? padFadeSec(back.fades, facts.heardSec(), back.sectionSec, facts.tempoRate()) : 0;
    if (sec !== null) silence(Math.max(sec, PAD_STOP_SEC));
  }

  function returnIn(score: Score) {
    const after = indexOf(score, pads.returnedAfterId);
    const back = after === null ? null : leadBack(score.song, score.plan, after);
    return after === null || !back ? null : { after, back };
  }

  return {
    plan: pads,
    get isHolding() {
      return heldId !== null;
    },
    get heldSec() {
      if (heldId === null || heldAtSec === null || !facts.isPlaying()) return null;
      return (facts.nowSec() - heldAtSec) * facts.tempoRate();
    },
    get afterItemId() {
      return afterItemId();
    },
    target() {
      const score = facts.score();
      if (!score) return null;
      const soundingSec = Math.max(facts.heardSec(), returnIn(score)?.back.sectionSec ?? 0);
      const moment = { soundingSec, feedingUpToSec: facts.feedingUpToSec(), endHoldAllowed: pads.endHoldAllowed };
      const index = padTarget(score.plan, moment);
      return index === null ? null : (score.plan.entries[index]?.itemId ?? null);
    },
    stopIn: (score, soundingSec) => pads.nextStop(score, soundingSec),
    returnIn,

    setFile(file) {
      if (file === pads.file) return 'nothing';
      const follows = change(() => {
        pads.file = file;
      });
      void read(file);
      return follows;
    },
    setEndHold: (allowed) =>
      change(() => {
        pads.endHoldAllowed = allowed;
      }),
    setTalkLevel: sound.setLevel,
    set(itemId, file) {
      const [score, stop] = [facts.score(), nextStop()];
      const isTooLate = score && stop !== null && isUnderWay(score.plan, stop, facts.feedingUpToSec());
      if (itemId === afterItemId() || (heldId === null && isTooLate)) return 'nothing';
      // A pad that the music comes back from fades on its bar.
      if (!isLeaving) silence();
      if (heldId !== null) {
        pads.passOver(heldId);
        heldId = null;
        return 'rest';
      }
      const follows = change(() => {
        pads.passOver(itemId === null ? afterItemId() : null);
        if (itemId === null) return;
        pads.ask(itemId);
        pads.file = file ?? pads.file;
      });
      if (itemId !== null) void read(pads.file);
      return follows;
    },

    follow() {
      const score = facts.score();
      if (!score || heldId !== null) return;
      if (isLeaving) {
        followReturn(score);
        return;
      }
      const stop = nextStop();
      if (stop !== null && pads.file !== null) sound.comeBefore(score, stop, pads.file);
    },
    hold(entryIndex) {
      const entry = facts.score()?.plan.entries[entryIndex];
      heldId = entry?.itemId ?? null;
      heldAtSec = facts.nowSec();
      if (!voice.isSounding) sound.bringBack(pads.file);
      return entry ? entry.planStartSec + Math.max(0, entry.durationSec - HOLD_INSIDE_SEC) : 0;
    },
    release() {
      const score = facts.score();
      if (!score || heldId === null) return null;
      const held = indexOf(score, heldId);
      pads.released(heldId);
      heldId = null;
      if (held === null) {
        // A new order has left the item out.
        silence();
        return { to: 'music', planSec: facts.heardSec() };
      }
      const back = leadBack(score.song, score.plan, held);
      if (!back) {
        silence(fadesAfter(score.song, score.plan, held).lastBarSec / facts.tempoRate());
        return { to: 'end' };
      }
      if (!facts.isPlaying()) {
        silence();
        return { to: 'music', planSec: back.sectionSec };
      }
      isLeaving = true;
      return { to: 'music', planSec: back.fromSec };
    },
    play() {
      if (heldId === null) {
        pads.playFromRest();
        return;
      }
      heldAtSec = null;
      sound.bringBack(pads.file);
    },
    silence: () => silence(),
    leave() {
      silence();
      heldId = null;
      pads.startOver();
    },
  };
}
