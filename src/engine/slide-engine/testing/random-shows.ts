/*
 * Throws up to 25 random steps at an engine with slow fake players, then brings one last slide and
 * lets all work run out. Whatever came before, that slide alone must be seen and playing, no
 * promise may be left open, and just its own group may remain. After `dispose`, each player must
 * have been torn down exactly once. A broken rule throws inside the property, which fast-check
 * then shrinks to a smaller show.
 */
import fc from 'fast-check';
import { buildEngine, fateOf, overlap, settle, slideOf } from './fake-show';

/** Plays random shows, each with an end that must hold whatever came before; answers the shortest one that fails. */
export async function checkRandomShows(): Promise<string | null> {
  // A leading capital names the group, so `A1` and `A2` share one, while `a`, `b` and `c` have
  // none.
  const slide = fc.constantFrom('a', 'b', 'c', 'A1', 'A2', 'B1');
  const step = fc.oneof(
    fc.record({ do: fc.constantFrom('load', 'preload', 'crossfadeTo'), slide, edited: fc.boolean() }),
    fc.record({ do: fc.constantFrom('finishCrossfade', 'cancelCrossfade', 'play', 'pause', 'stop') }),
    fc.record({ do: fc.constant('frames'), ms: fc.integer({ min: 1, max: 3000 }) }),
    fc.record({ do: fc.constantFrom('ready', 'fail'), nth: fc.nat(5) }),
    fc.record({ do: fc.constant('turn') }),
  );
  const property = fc.asyncProperty(
    fc.array(step, { maxLength: 25 }),
    fc.constantFrom('load', 'crossfadeTo'),
    fc.constantFrom('last', 'A3'),
    async (steps, how, last) => {
      const show = buildEngine({ slow: true });
      const { engine, players, frames, seen, alive, playing } = show;
      const fates: { is: string }[] = [];
      let occupancy = 0;

      // A preload leaves the groups alone. Otherwise a grouped slide enters its group first, and a
      // crossfade to one without a group fades the group out over the same 2 seconds.
      function bring(how: 'load' | 'preload' | 'crossfadeTo', id: string, title = '') {
        // A new occupancy for each call, even when the same slide comes again.
        occupancy += 1;
        const groupId = /^[A-Z]/.exec(id)?.[0] ?? null;
        const next = slideOf(id, { groupId, title });
        if (how !== 'preload') {
          if (groupId) show.enter(groupId, [], next);
          else if (how === 'crossfadeTo') fates.push(fateOf(engine.exitGroup(2)));
        }
        fates.push(fateOf(engine[how](next, String(occupancy), overlap(2))));
      }

      for (const each of steps) {
        if ('slide' in each) bring(each.do, each.slide, each.edited ? 'edited' : '');
        else if ('ms' in each) frames.advance(each.ms);
        else if ('nth' in each) players[each.nth]?.end(each.do === 'fail');
        else if (each.do === 'turn') await settle();
        else if (each.do === 'play') fates.push(fateOf(engine.play()));
        else engine[each.do]();
      }
      await settle();
      bring(how, last);
      // Each round ends the open preparations, then advances by 3000 ms, longer than the 2 second
      // overlap. Several rounds are needed because one step can set off the next, such as a fade
      // that begins once its slide is ready.
      for (let round = 0; round < 5; round += 1) {
        for (const player of players) player.end();
        await settle();
        frames.advance(3000);
        await settle();
      }
      // The random steps may have left the engine paused or stopped.
      await engine.play();

      const waiting = alive().filter((id) => id !== last);
      const groups = [...engine.stageElement.querySelectorAll<HTMLElement>('[data-group]')].map(
        // At the same order as its slide, it lies beneath.
        ({ dataset, style }) => `${dataset.group} ${style.opacity || 1} ${Number(style.zIndex) <= 1}`,
      );
      // A rejected promise is fine here; just one that never settles counts as open.
      const found = { seen: seen(), playing: playing(), open: fates.filter(({ is }) => is === 'open').length, groups };
      // Compared as JSON, so the fields must stand in the same order as in `found`.
      const expected = { seen: [last], playing: [last], open: 0, groups: last === 'A3' ? ['A 1 true'] : [] };
      if (JSON.stringify(found) !== JSON.stringify(expected)) throw new Error(JSON.stringify(found));
      // Two is as many as the engine keeps built ahead.
      if (waiting.length > 2) throw new Error(`${waiting} wait.`);
      engine.dispose();
      await settle();
      if (players.some(({ tornDown }) => tornDown !== 1)) throw new Error('A player was torn down twice or never.');
      show.container.remove();
    },
  );
  const { failed, counterexample, errorInstance } = await fc.check(property, {
    numRuns: 300,
    examples: [
      // The slide that was called off is ready late, while the next one prepares.
      [
        [
          { do: 'crossfadeTo', slide: 'a', edited: false },
          { do: 'cancelCrossfade' },
          { do: 'crossfadeTo', slide: 'b', edited: false },
          { do: 'ready', nth: 0 },
        ],
        'crossfadeTo',
        'last',
      ],
    ],
  });
  // `fc.check` returns its result instead of throwing, so the failure is put into words here.
  return failed ? `${JSON.stringify(counterexample)}: ${errorInstance}` : null;
}
