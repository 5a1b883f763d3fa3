/*
 * Drives a slide engine in a real page with fake players and hand-moved display frames, so that
 * every stage of a cut can be looked at between two steps. One page serves all the tests; each
 * builds its own engine inside the page and hands back plain values to compare.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/engine-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/engine-page.ts', import.meta.url));
});
afterAll(() => real.close());

describe('a cut', () => {
  it('silences the slide before at once, and leaves its picture until the new one is ready and drawn', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, settle, fateOf }) => {
      const { engine, players, frames, seen, playing, alive } = buildEngine({ slow: true });
      const looks: unknown[] = [];
      const look = () => looks.push([seen(), playing(), alive()]);
      void engine.load(slideOf('a'), '1');
      players[0]?.end();
      await settle();
      await engine.play();
      frames.advance(100);
      look();
      const overtaken = fateOf(engine.load(slideOf('b'), '2'));
      const shown = fateOf(engine.load(slideOf('c'), '3'));
      void engine.play(7);
      await settle();
      look();
      players[2]?.end();
      players[1]?.end(true);
      await settle();
      look();
      frames.advance(100);
      await settle();
      look();
      return { looks, fates: [overtaken.is, shown.is], asked: players[2]?.asked };
    });
    // One row a look, as seen, playing, alive. `a` is silent once `b` and `c` are asked for, yet
    // stays in view until `c` is drawn. `play(7)` came while `c` was still loading, and reaches it
    // as `start 7`. The overtaken load of `b` settles without an error.
    expect(seen).toEqual({
      looks: [
        [['a'], ['a'], ['a']],
        [['a'], [], ['a', 'b', 'c']],
        [['a', 'c'], ['c'], ['a', 'b', 'c']],
        [['c'], ['c'], ['c']],
      ],
      fates: ['done', 'done'],
      asked: ['prepare', 'start 7'],
    });
  });

  it('shows the slide that was made ready, though the one after it was announced first, and an edited one anew', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf }) => {
      const { engine, players, told } = buildEngine();
      const [a, b, c] = [slideOf('a'), slideOf('b'), slideOf('c')];
      await engine.load(a, '1');
      await engine.preload(b, '1');
      await engine.preload(c, '1');
      await engine.load({ ...b, index: 5, padAtEndReady: true }, '2');
      players[1]?.emit('ended');
      await engine.load({ ...c, title: 'Edited' }, '3');
      return { built: players.map(({ slide }) => slide.id + slide.title), asked: players[1]?.asked, told };
    });
    // One `b`: another `index` or `padAtEndReady` doesn't cost the prepared player, another
    // `title` does. Its end carries occupancy 2, from the load, not the 1 it was preloaded under.
    expect(seen).toEqual({ built: ['a', 'b', 'c', 'cEdited'], asked: ['prepare'], told: ['media-ended 2 b'] });
  });
});
