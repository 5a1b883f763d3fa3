import type { StripItem } from '../../../shared/playback/song-on-air';
import { recordedOrder } from '../../../shared/songs/arrangement/recorded-order';
import { carry, reorderMove } from '../../../shared/songs/plan/order-change';
import { plan, position } from '../../../shared/songs/plan/song-plan';
import { sameList } from '../../../shared/values/lists/same-list';
import { LONGEST_PIECE_SEC, type Queued } from '../feed/song-feed';
import type { PadHold } from '../pads/pad-hold';
import { PAD_STOP_SEC } from '../pads/pad-sound';
import type { StemSchedule } from '../schedule/stem-schedule';
import type { Music } from './music';
import { type Held, type PadPlaces, playsFrom, recordingSecAt, type Score, scheduleFrom } from './score';

/** How the music follows a change of its order or its pads. */
export type MusicMove =
  /** It goes on, what sounds lying so many seconds later in the plan. The schedule follows what the deck holds. */
  | { readonly move: 'on'; readonly shiftSec: number; readonly schedule: StemSchedule | null }
  /** It plays again from there. */
  | { readonly move: 'again'; readonly planSec: number }
  /** Nothing is left to play where the sounding item stood. */
  | { readonly move: 'stop' };

export type PlayingMusic = Pick<Music, 'fromSec' | 'playedSec' | 'heardSec' | 'soundingSec' | 'queued'>;
type Pads = Pick<PadHold, 'stopIn' | 'returnIn'>;

/** Another order of the same song. */
export function reordered(score: Score, items: readonly StripItem[]): Score {
  return { ...score, items, plan: plan(score.song, items, score.fileLength / score.sampleRate) };
}

export function padPlaces(score: Score, soundingSec: number, pads: Pads): PadPlaces {
  return { stop: pads.stopIn(score, soundingSec), returned: pads.returnIn(score) };
}

/** How the music goes on from one order in another. */
export function followOrder(from: Score, to: Score, music: PlayingMusic, pads: Pads): MusicMove {
  return moveOf(to, jointOf(from, to, music, pads));
}

/** How it goes on when the next pad comes elsewhere. */
export function followPads(score: Score, music: PlayingMusic, pads: Pads): MusicMove {
  return moveOf(score, jointOf(score, score, music, pads, true));
}

/** Whether it goes on into another order without a break. */
export function joins(from: Score, to: Score, music: PlayingMusic, pads: Pads): boolean {
  const { move, join } = jointOf(from, to, music, pads);
  return move.move === 'on' && (!join || playsFrom(to, join.planSec, join.places, join.held));
}

function moveOf(to: Score, { move, join }: Joint): MusicMove {
  if (move.move !== 'on' || !join) return move;
  const schedule = scheduleFrom(to, join.planSec, join.places, join.held);
  return schedule.steps.length > 0 ? { ...move, schedule } : { move: 'again', planSec: join.soundingSec };
}

/**
 * Counts the items that no order can change any more: those for which some section of the song would come too late. One
 * past the order's end once nothing can follow its last item.
 */
export function createFixedItems(): (score: Score, music: PlayingMusic, pads: Pads) => number {
  // Every section is tried at every place, and screens ask with each frame.
  let last: { readonly facts: readonly unknown[]; readonly count: number } | null = null;

  return (score, music, pads) => {
    const places = padPlaces(score, music.soundingSec, pads);
    const sounding = position(score.plan, music.heardSec).itemIndex;
    const facts = [score, sounding, places.stop, music.queued.planSec, music.queued.ahead];
    if (!last || !sameList(last.facts, facts)) {
      const later = { ...playingMusic(music), queued: mostHeld(score, music.queued, places) };
      last = {
        facts,
        count: countFixed(score, sounding + 1, (items) => joins(score, reordered(score, items), later, pads)),
      };
    }
    return last.count;
  };
}

function countFixed(score: Score, from: number, canPlay: (items: readonly StripItem[]) => boolean): number {
  const sections = recordedOrder(score.song);
  let index = from;
  const isFree = () => {
    const head = score.items.slice(0, index);
    return sections.every((sectionId) => canPlay([...head, { id: 'fixed-items:changed', sectionId }]));
  };
  while (index <= score.items.length && !isFree()) index += 1;
  return index;
}

/** A copy: the music's own answers change with every reading. */
function playingMusic({ fromSec, playedSec, heardSec, soundingSec }: PlayingMusic) {
  return { fromSec, playedSec, heardSec, soundingSec };
}

interface Joint {
  readonly move: MusicMove;
  /** Where new sound joins on to what the deck holds; null when it stays as it was scheduled. */
  readonly join: {
    readonly planSec: number;
    readonly soundingSec: number;
    readonly places: PadPlaces;
    readonly held: Held;
  } | null;
}

function jointOf(from: Score, to: Score, music: PlayingMusic, pads: Pads, isPadChange = false): Joint {
  const { queued } = music;
  const playedSec = Math.max(0, music.playedSec);
  const soundingSec = carry(from.plan, playedSec, to.plan)?.planSec ?? playedSec;
  const shiftSec = soundingSec - playedSec;
  const places = padPlaces(to, music.soundingSec + shiftSec, pads);
  const stopBefore = pads.stopIn(from, music.soundingSec);
  const padHasMoved = isPadChange || itemAt(from, stopBefore) !== itemAt(to, places.stop);
  const answer = reorderMove(from.plan, to.plan, {
    planSec: playedSec,
    queuedPlanSec: queued.planSec,
    queuedAhead: queued.ahead,
    padStopIndex: padHasMoved ? null : places.stop,
  });
  const move: MusicMove = { move: 'on', shiftSec, schedule: null };
  if (answer.move === 'stop') return { move: answer, join: null };
  if (answer.move === 'resync') return { move: { move: 'again', planSec: answer.planSec }, join: null };
  if (answer.move === 'clock' && !padHasMoved) return { move, join: null };

  const planSec = queued.planSec + shiftSec;
  const stop = places.stop === null ? undefined : to.plan.entries[places.stop];
  const stopSec = stop ? stop.planStartSec + stop.durationSec : Number.POSITIVE_INFINITY;
  // The fall into the pad was never given, or nothing may follow what was.
  if (planSec > stopSec || !queued.ahead) {
    return { move: { move: 'again', planSec: Math.min(soundingSec, stopSec - PAD_STOP_SEC) }, join: null };
  }
  const heldIndex = position(from.plan, queued.planSec).itemIndex;
  const held: Held = {
    continuingFrom: queued.frame,
    queuedAfter: from.plan.entries[heldIndex - 1]?.sectionId ?? null,
    queuedBefore: from.plan.entries[heldIndex + 1]?.sectionId ?? null,
    runFromSec: music.fromSec + shiftSec,
  };
  return { move, join: { planSec, soundingSec, places, held } };
}

function itemAt({ plan: { entries } }: Score, index: number | null): string | null {
  return index === null ? null : (entries[index]?.itemId ?? null);
}

/** What the deck holds after one more piece: an order that is asked about now is taken a moment later. */
function mostHeld(score: Score, queued: Queued, places: PadPlaces): Queued {
  const { entries, durationSec } = score.plan;
  const last = places.stop === null ? undefined : entries[places.stop];
  const endSec = last ? last.planStartSec + last.durationSec : durationSec;
  const planSec = Math.min(queued.planSec + LONGEST_PIECE_SEC, endSec);
  if (queued.frame === null || planSec <= queued.planSec) return queued;
  const frame = Math.round(recordingSecAt(score, planSec, places) * score.sampleRate);
  return { planSec, frame, ahead: queued.ahead && planSec < endSec };
}
