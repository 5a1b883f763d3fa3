import type { StripItem } from '../../../../../shared/playback/song-on-air';
import { recordedOrder } from '../../../../../shared/songs/arrangement/recorded-order';
import { carry, type ReorderMove, reorderMove } from '../../../../../shared/songs/plan/order-change';
import { plan, position } from '../../../../../shared/songs/plan/song-plan';
import { sameList } from '../../../../../shared/values/same-list';
import { LONGEST_PIECE_SEC, type Queued } from '../feed/song-feed';
import type { PadHold } from '../pads/pad-hold';
import type { StemSchedule } from '../schedule/stem-schedule';
import type { Music } from './music';
import { type Held, type PadPlaces, playsFrom, recordingSecAt, type Score, scheduleFrom } from './score';

/** How the music follows a change of its order; seconds are the new plan's. */
export type MusicMove =
  PlainMove | { readonly move: 'requeue'; readonly planSec: number; readonly schedule: StemSchedule };

type PlainMove = Exclude<ReorderMove, { move: 'requeue' }>;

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
  const joint = jointOf(from, to, music, pads);
  if (joint.move !== 'requeue') return joint;
  const { planSec, joinSec, places, held } = joint;
  const schedule = scheduleFrom(to, joinSec, places, held);
  return schedule.steps.length > 0 ? { move: 'requeue', planSec, schedule } : { move: 'resync', planSec };
}

/** Whether it does so without a break. */
export function joins(from: Score, to: Score, music: PlayingMusic, pads: Pads): boolean {
  const joint = jointOf(from, to, music, pads);
  if (joint.move !== 'requeue') return joint.move === 'clock';
  return playsFrom(to, joint.joinSec, joint.places, joint.held);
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

interface Requeue {
  readonly move: 'requeue';
  readonly planSec: number;
  /** Where the new sound joins on to what the deck holds. */
  readonly joinSec: number;
  readonly places: PadPlaces;
  readonly held: Held;
}

function jointOf(from: Score, to: Score, music: PlayingMusic, pads: Pads): PlainMove | Requeue {
  const { queued } = music;
  const playedSec = Math.max(0, music.playedSec);
  const shift = (carry(from.plan, playedSec, to.plan)?.planSec ?? playedSec) - playedSec;
  const places = padPlaces(to, music.soundingSec + shift, pads);
  const move = reorderMove(from.plan, to.plan, {
    planSec: playedSec,
    queuedPlanSec: queued.planSec,
    queuedAhead: queued.ahead,
    padStopIndex: places.stop,
  });
  if (move.move !== 'requeue') return move;
  const { queuedAfter, queuedBefore } = move;
  return {
    move: 'requeue',
    planSec: move.planSec,
    joinSec: queued.planSec + shift,
    places,
    held: { continuingFrom: queued.frame, queuedAfter, queuedBefore, runFromSec: music.fromSec + shift },
  };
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
