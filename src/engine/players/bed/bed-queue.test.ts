/*
 * Walks queues whose track ids are single letters, so that a run of tracks reads as one string.
 * `walk` notes the current id before it advances, and leaves the queue where the next `walk` goes
 * on.
 */
import { expect, it } from 'vitest';
import { createBedQueue, shuffled } from './bed-queue';

const tracks = (names: string) => [...names].map((id) => ({ id, url: `/${id}`, key: null }));

function walk(queue: ReturnType<typeof createBedQueue>, steps: number) {
  let heard = '';
  for (let step = 0; step < steps; step += 1) {
    heard += queue.current?.id;
    queue.advance();
  }
  return heard;
}

it('goes round in one order, and takes late tracks into the lap that runs', () => {
  const queue = createBedQueue(tracks('ABC'));
  expect(walk(queue, 4)).toBe('ABCA');
  expect(queue.append(tracks('CD'))).toBe(1);
  // Four steps from A have left B current. C is held already, so D alone joins the end, and B, C,
  // D, A, B follow.
  expect(walk(queue, 5)).toBe('BCDAB');
  expect(walk(createBedQueue(tracks('A')), 3)).toBe('AAA');
});

it('leaves tracks out once, until only the current one is left', () => {
  const queue = createBedQueue(tracks('ABC'));
  expect([queue.passOverNext(), queue.next?.id]).toEqual([true, 'C']);
  expect([queue.passOverNext(), queue.next?.id]).toEqual([true, 'A']);
  expect([queue.passOverNext(), queue.next?.id]).toEqual([false, 'A']);
  // Two tracks are passed over, so the first `advance` lands on (0 + 1 + 2) % 3 = 0, A again; it
  // also clears the count, and B and C are back.
  expect(walk(queue, 4)).toBe('AABC');
});

it('has nothing to play without tracks', () => {
  const queue = createBedQueue([]);
  queue.advance();
  expect([queue.current, queue.next, queue.passOverNext()]).toEqual([null, null, false]);
  queue.append(tracks('A'));
  expect(queue.current?.id).toBe('A');
});

it('shuffles every item into the order once', () => {
  const random = [0.9, 0, 0.99];
  // 0.9 of 3 picks index 2, C; 0 picks A from what is left; 0.99 of 1 rounds down to B.
  expect(shuffled(['A', 'B', 'C'], () => random.shift() ?? 0)).toEqual(['C', 'A', 'B']);
});
