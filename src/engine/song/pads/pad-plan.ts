import type { StripItem } from '../../../shared/playback/song-on-air';
import { type Plan, position } from '../../../shared/songs/plan/song-plan';

/** Which pads one play of a song has: the arrangement's own, the one asked for, and what has become of each. */
export interface PadPlan {
  /** The pad in the song's key. Without it, the arrangement's own pads don't come. */
  file: string | null;
  /** Whether one may follow the last item. */
  endHoldAllowed: boolean;
  readonly isAsked: boolean;
  /** The items after which the song has held on a pad. */
  readonly playedAfterIds: readonly string[];
  /** The item that the music last came back from. */
  readonly returnedAfterId: string | null;
  /** The entry that the next pad follows, what sounds being at a second of the plan. */
  nextStop(order: Order, soundingSec: number): number | null;
  /** Every item that a pad follows. */
  afterIds(items: readonly StripItem[]): ReadonlySet<string>;
  /** A pad that is asked for goes before the arrangement's own. */
  ask(itemId: string): void;
  /** Takes the pad after an item back, for this play. */
  passOver(itemId: string | null): void;
  /** The song has held after an item, and leaves its pad. */
  released(itemId: string): void;
  /** A play from rest has the pads again that were passed over; one from elsewhere, all of them. */
  playFromRest(): void;
  startOver(): void;
}

export interface Order {
  readonly plan: Plan;
  readonly items: readonly StripItem[];
}

/** A pad is under way so long before its bar line. */
const LOCK_LEAD_SEC = 5;
/** The deck is given more while a change is being made. */
const QUEUE_MARGIN_SEC = 0.25;

export function createPadPlan(): PadPlan {
  let askedAfterId: string | null = null;
  let returnedAfterId: string | null = null;
  let played: string[] = [];
  const passed = new Set<string>();

  const isOwn = ({ id, padAfter }: StripItem) => padAfter === true && !passed.has(id);

  function indexOfNext({ plan, items }: Order, soundingSec: number): number {
    if (askedAfterId !== null) return plan.entries.findIndex(({ itemId }) => itemId === askedAfterId);
    if (pads.file === null) return -1;
    const own = new Set(items.filter((item) => isOwn(item) && !played.includes(item.id)).map(({ id }) => id));
    if (own.size === 0) return -1;
    const sounding = position(plan, soundingSec).itemIndex;
    return plan.entries.findIndex(({ itemId }, index) => index >= sounding && own.has(itemId));
  }

  const pads: PadPlan = {
    file: null,
    endHoldAllowed: true,
    get isAsked() {
      return askedAfterId !== null;
    },
    get playedAfterIds() {
      return played;
    },
    get returnedAfterId() {
      return returnedAfterId;
    },
    nextStop(order, soundingSec) {
      const index = indexOfNext(order, soundingSec);
      return index === -1 || !mayFollow(order.plan, index, pads.endHoldAllowed) ? null : index;
    },
    afterIds(items) {
      const own = pads.file === null ? [] : items.filter(isOwn).map(({ id }) => id);
      return new Set([...own, ...played, ...(askedAfterId === null ? [] : [askedAfterId])]);
    },
    ask(itemId) {
      askedAfterId = itemId;
    },
    passOver(itemId) {
      if (askedAfterId !== null) askedAfterId = null;
      else if (itemId !== null) passed.add(itemId);
    },
    released(itemId) {
      if (askedAfterId === itemId) askedAfterId = null;
      returnedAfterId = itemId;
      played = [...played, itemId];
    },
    playFromRest: () => passed.clear(),
    startOver() {
      askedAfterId = null;
      returnedAfterId = null;
      played = [];
      passed.clear();
    },
  };
  return pads;
}

/** The entry that a pad asked for now would follow: the first whose bar line the deck's sound isn't too near to. */
export function padTarget(
  plan: Plan,
  { soundingSec, feedingUpToSec, endHoldAllowed }: PadMoment & Pick<PadPlan, 'endHoldAllowed'>,
): number | null {
  const from = position(plan, soundingSec).itemIndex;
  const index = plan.entries.findIndex((_, at) => at >= from && !isUnderWay(plan, at, feedingUpToSec));
  return index === -1 || !mayFollow(plan, index, endHoldAllowed) ? null : index;
}

export interface PadMoment {
  readonly soundingSec: number;
  /** How far the deck has been given sound; null while it isn't fed. */
  readonly feedingUpToSec: number | null;
}

/** Whether it is too late to have a pad after an entry, or not to have it. */
export function isUnderWay({ entries }: Plan, index: number, feedingUpToSec: number | null): boolean {
  const entry = entries[index];
  if (!entry || feedingUpToSec === null) return false;
  return entry.planStartSec + entry.durationSec - LOCK_LEAD_SEC <= feedingUpToSec + QUEUE_MARGIN_SEC;
}

function mayFollow({ entries }: Plan, index: number, endHoldAllowed: boolean): boolean {
  return endHoldAllowed || index < entries.length - 1;
}
