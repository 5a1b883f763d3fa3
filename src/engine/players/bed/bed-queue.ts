import type { BedTrack } from '../../../shared/playback/prepared-slide';

/** The order in which a bed plays its tracks: round and round, each once a lap. */
export interface BedQueue {
  readonly length: number;
  readonly index: number;
  /** Null while there are no tracks. */
  readonly current: BedTrack | null;
  /** What `advance` would make the current track. A single track follows itself. */
  readonly next: BedTrack | null;
  advance(): void;
  /** Leaves the next track out of this lap; answers false once only the current one is left. */
  passOverNext(): boolean;
  /** Takes the tracks that are new to the end of the lap; answers how many. */
  append(tracks: readonly BedTrack[]): number;
}

export function createBedQueue(tracks: readonly BedTrack[]): BedQueue {
  const queue = [...tracks];
  let index = 0;
  let passedOver = 0;

  const nextIndex = () => (index + 1 + passedOver) % queue.length;

  return {
    get length() {
      return queue.length;
    },
    get index() {
      return index;
    },
    get current() {
      return queue[index] ?? null;
    },
    get next() {
      return queue[nextIndex()] ?? null;
    },
    advance() {
      if (queue.length > 0) index = nextIndex();
      passedOver = 0;
    },
    passOverNext() {
      if (passedOver >= queue.length - 1) return false;
      passedOver += 1;
      return true;
    },
    append(offered) {
      const held = new Set(queue.map(({ id }) => id));
      const added = offered.filter(({ id }) => !held.has(id));
      queue.push(...added);
      return added.length;
    },
  };
}

/** `random` answers a number from 0 up to, but without, 1. */
export function shuffled<Item>(items: readonly Item[], random: () => number = Math.random): Item[] {
  const rest = [...items];
  const order: Item[] = [];
  while (rest.length > 0) order.push(...rest.splice(Math.floor(random() * rest.length), 1));
  return order;
}
