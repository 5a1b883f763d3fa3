/*
 * Checks the time that a still player tells, and what it refuses and removes, without a page. A
 * counter in milliseconds takes the place of the real clock, so `waitSec` moves time on at once.
 * The picture is a bare `remove` spy.
 */
import { expect, it, vi } from 'vitest';
import type { PlayableSlide } from '../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { createElapsedClock } from '../elapsed-clock';
import type { PlayerContext } from '../protocol';
import { createStillPlayer } from './still-player';

/**
 * May be empty, since the still player's `prepare` reads only the slide.
 */
const context = {} as PlayerContext;

async function preparedPlayer(changes: Partial<PlayableSlide> = {}) {
  const time = { ms: 0 };
  const remove = vi.fn();
  const player = createStillPlayer(
    'ImagePlayer',
    () => ({ remove }),
    createElapsedClock(() => time.ms),
  );
  await player.prepare(preparedSlide(changes), context);
  const waitSec = (seconds: number) => {
    time.ms += seconds * 1000;
  };
  return { player, remove, waitSec };
}

// After 25 s a looping slide of 10 s stands at 25 % 10 = 5. Holding makes the length infinite and
// so ends the looping, and null, zero, negative or infinite lengths become 30 s.
it.each<[Partial<PlayableSlide>, durationSec: number, after25: number]>([
  [{ frameDuration: 10 }, 10, 25],
  [{ frameDuration: 10, loop: true }, 10, 5],
  [{ frameDuration: 10, loop: true, holdUntilAdvanced: true }, Number.POSITIVE_INFINITY, 25],
  [{ frameDuration: null }, 30, 25],
  [{ frameDuration: 0 }, 30, 25],
  [{ frameDuration: -4 }, 30, 25],
  [{ frameDuration: Number.POSITIVE_INFINITY }, 30, 25],
])('times %j', async (changes, durationSec, after25) => {
  const { player, waitSec } = await preparedPlayer(changes);
  expect(player.time()).toEqual({ kind: 'elapsed', currentSec: 0, durationSec });
  await player.start();
  waitSec(25);
  expect(player.time()).toEqual({ kind: 'elapsed', currentSec: after25, durationSec });
});

it('goes on from where it rests, or starts where it is told to', async () => {
  const { player, waitSec } = await preparedPlayer();
  await player.start(12);
  waitSec(2);
  player.pause();
  waitSec(60);
  await player.start();
  waitSec(1);
  player.stop();
  waitSec(60);
  // 12 + 2 + 1 = 15: neither wait of 60 s counts, since `stop` only pauses and keeps the place.
  expect(player.time().currentSec).toBe(15);
  await player.start(3);
  expect(player.time().currentSec).toBe(3);
});

it('refuses to seek, and leaves nothing behind', async () => {
  const { player, remove } = await preparedPlayer();
  await expect(player.seek(4)).rejects.toMatchObject({
    name: 'NotSeekable',
    player: 'ImagePlayer',
    message: 'ImagePlayer is not seekable — its capabilities declare seekable: false.',
  });
  player.teardown();
  // The first teardown lets go of the picture, so a second has nothing left to remove.
  player.teardown();
  expect(remove).toHaveBeenCalledOnce();
});
