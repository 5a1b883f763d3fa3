/*
 * Drives the engine in a real page with players and a frame clock that the cases steer by hand,
 * and compares what is on stage, what plays and what is told. In a slow engine a player prepares
 * until its end() is called, and end(true) makes it fail; frames.advance() moves the show on by
 * milliseconds, and settle() is awaited where promises have to run on. The page is opened once,
 * while buildEngine() gives a case its own engine. fateOf() notes how a promise stands: open,
 * done, or the message it failed with.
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
      // Not awaited: in a slow engine this load can't finish before the end() on the next line.
      void engine.load(slideOf('a'), '1');
      players[0]?.end();
      await settle();
      await engine.play();
      frames.advance(100);
      look();
      // The load of c overtakes this one while both prepare. An overtaken load still resolves, so
      // its caller isn't left waiting and sees no error.
      const overtaken = fateOf(engine.load(slideOf('b'), '2'));
      const shown = fateOf(engine.load(slideOf('c'), '3'));
      // The transport is told to play from 7 while c still prepares. The start is kept until c is
      // ready, which is why "start 7" comes after "prepare" in what that player was asked.
      void engine.play(7);
      await settle();
      look();
      players[2]?.end();
      // The overtaken slide fails after c is ready. Nothing may come of it: its fate stays "done"
      // and c stays on stage.
      players[1]?.end(true);
      await settle();
      look();
      // Until a frame has passed, the old picture stays beside the new one and the three players
      // live on. This advance is what lets a and b go.
      frames.advance(100);
      await settle();
      look();
      return { looks, fates: [overtaken.is, shown.is], asked: players[2]?.asked };
    });
    expect(seen).toEqual({
      looks: [
        [['a'], ['a'], ['a']],
        [['a'], [], ['a', 'b', 'c']],
        [['a', 'c'], ['c'], ['a', 'b', 'c']],
        [['c'], ['c'], ['c']],
      ],
      fates: ['done', 'done'],
      asked: ['stereo', 'prepare', 'start 7'],
    });
  });

  it('shows the slide that was made ready, though the one after it was announced first, and an edited one anew', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf }) => {
      const { engine, players, told, lines } = buildEngine();
      const [a, b, c] = [slideOf('a'), slideOf('b'), slideOf('c')];
      await engine.load(a, '1');
      await engine.preload(b, '1');
      await engine.preload(c, '1');
      // A new index and the Pad at End flag don't count as content in playsTheSame(), so the
      // player made ready for b serves. The title of c does count, and brings a fourth player.
      await engine.load({ ...b, index: 5, padAtEndReady: true }, '2');
      // The event is told under occupancy 2, that of the load, and not under the 1 that the slide
      // was announced with.
      players[1]?.emit('ended');
      await engine.load({ ...c, title: 'Edited' }, '3');
      const built = players.map(({ slide }) => slide.id + slide.title);
      return { built, asked: players[1]?.asked, told, lines: lines() };
    });
    expect(seen).toEqual({
      built: ['a', 'b', 'c', 'cEdited'],
      asked: ['stereo', 'prepare'],
      told: ['media-ended 2 b'],
      lines: [],
    });
  });

  it('tells of a slide that was made ready for nothing', async () => {
    const lines = await real.module.evaluate(async ({ buildEngine, slideOf }) => {
      const { engine, lines } = buildEngine();
      // Three slides are announced and then a fourth is shown. The expected lines name a together
      // with c, and b together with d; c, the last one announced, isn't reported as discarded.
      for (const id of ['a', 'b', 'c']) await engine.preload(slideOf(id), '1');
      await engine.load(slideOf('d'), '2');
      return lines();
    });
    expect(lines).toEqual(['engine.preload.discarded a c', 'engine.preload.discarded b d']);
  });

  it('builds a slide anew whose media failed before it was shown', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf }) => {
      const { engine, players, told, lines, alive } = buildEngine();
      await engine.preload(slideOf('b'), '1');
      // This player isn't on stage yet, so its failure goes to the log and no media-error is told.
      // The same error from the second player, after the load, is told under occupancy 2.
      players[0]?.emit('error', 'No picture.');
      await engine.load(slideOf('b'), '2');
      players[1]?.emit('error', 'No picture.');
      return { built: players.length, alive: alive(), told, line: lines()[0] };
    });
    const told = ['media-error 2 b No picture.'];
    expect(seen).toEqual({ built: 2, alive: ['b'], told, line: 'engine.preload.failed b No picture.' });
  });

  it('never shows a slide again that has faded to black, and brings the next one its licence number', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf }) => {
      const { engine, seen, container } = buildEngine();
      await engine.load(slideOf('a'), '1');
      engine.pauseFade(0);
      // The fade has to be over before the next load; otherwise the case would catch a slide that
      // is merely growing dark.
      await Promise.all(document.getAnimations().map(({ finished }) => finished));
      await engine.load(slideOf('b', { ccliOverlayText: 'Licence 1' }), '2');
      return [seen(), container.querySelector('.qx-ccli')?.textContent];
    });
    expect(seen).toEqual([['b'], 'Licence 1']);
  });

  it('lights no slide up again that a crossfade takes out of a fade to black, unless it stays', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, container } = buildEngine();
      await engine.load(slideOf('a'), '1');
      await engine.play();
      const left = container.querySelector('p')?.parentElement;
      const black = container.querySelector('.qx-pause-fade');
      const light = () => [left, black].map((one) => one && Number(getComputedStyle(one).opacity));
      engine.pauseFade(10);
      // 7500 ms is three quarters of the ten-second fade, which leaves a quarter of the light: the
      // 0.25 expected below.
      for (const fade of document.getAnimations()) fade.currentTime = 7500;
      // The black cover goes at once so that it doesn't darken b, and the leaving slide takes the
      // darkness over as its own opacity. When the crossfade is called off, a stays, and is back
      // at 1.
      void engine.crossfadeTo(slideOf('b'), '2', overlap(2));
      await settle();
      const leaving = light();
      engine.cancelCrossfade();
      return [leaving, light()];
    });
    expect(seen).toEqual([
      [0.25, 0],
      [1, 0],
    ]);
  });
});

it.each(['load', 'crossfadeTo'] as const)('fades to black also while a slide prepares: %s', async (how) => {
  const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }, how) => {
    const { engine, players, frames, container } = buildEngine({ slow: true });
    const black = container.querySelector('.qx-pause-fade');
    const opacity = () => (black ? getComputedStyle(black).opacity : null);
    const shown = [];
    void engine.load(slideOf('a'), '1');
    players[0]?.end();
    await settle();
    // The fade to black is asked for while b prepares and must outlast its landing, so the cover
    // is at 1 after b. The move to c is a new one, and lifts the cover to 0.
    for (const id of ['b', 'c']) {
      // The overlap is handed over in either way of going there; it has a meaning for the
      // crossfade.
      void engine[how](slideOf(id), id, overlap(1));
      if (id === 'b') engine.pauseFade(0);
      await settle();
      players.at(-1)?.end();
      await settle();
      frames.advance(1000);
      await settle();
      shown.push(opacity());
    }
    return shown;
  }, how);
  expect(seen).toEqual(['1', '0']);
});

describe('a crossfade', () => {
  it('is followed by the last of those asked for meanwhile', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle, fateOf }) => {
      const { engine, players, frames, lines, seen, alive } = buildEngine();
      await engine.load(slideOf('a'), '1');
      await engine.play();
      // The crossfade to b begins, c is held behind it, and d takes the place of c. The promise
      // for c is therefore done while b and d are still open, and no player is built for c: three
      // in all, for a, b and d.
      const fates = ['b', 'c', 'd'].map((id) => fateOf(engine.crossfadeTo(slideOf(id), id, overlap(2))));
      await settle();
      const begun = [seen(), fates.map(({ is }) => is)];
      // The first two seconds land b and release d, and the next two land d. The settle() between
      // them lets the crossfade to d begin.
      frames.advance(2000);
      await settle();
      frames.advance(2000);
      await settle();
      return { begun, fates, built: players.length, alive: alive(), lines: lines() };
    });
    expect(seen).toEqual({
      begun: [
        ['b', 'a'],
        ['open', 'done', 'open'],
      ],
      fates: [{ is: 'done' }, { is: 'done' }, { is: 'done' }],
      built: 3,
      alive: ['d'],
      lines: ['engine.crossfade.held b c', 'engine.crossfade.held b d', 'engine.crossfade.released d'],
    });
  });

  it.each<[what: string, act: 'finish' | 'cancel' | 'load' | 'fail', expected: unknown]>([
    ['lands as soon as its slide is ready, and so does the one that follows', 'finish', [['c'], 'done', 'done', []]],
    ['is forgotten when it is called off', 'cancel', [['a'], 'done', 'done', []]],
    ['gives way to a cut', 'load', [['d'], 'done', 'done', []]],
    [
      'that fails leaves the slide on screen, and the next one its turn',
      'fail',
      [['c'], 'No picture.', 'done', ['crossfade-error 2 b No picture.']],
    ],
  ])('%s', async (_, act, expected) => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle, fateOf }, act) => {
      const { engine, players, frames, told, seen, alive } = buildEngine({ slow: true });
      const makeReady = async () => {
        // Ends the preparing of the players built so far. It is called twice below, because the
        // player for c may not be built until the crossfade to b is out of the way.
        for (const player of players) player.end();
        await settle();
      };
      const loaded = engine.load(slideOf('a'), '1');
      await makeReady();
      await loaded;
      await engine.play();
      frames.advance(100);
      const first = fateOf(engine.crossfadeTo(slideOf('b'), '2', overlap(2)));
      const second = fateOf(engine.crossfadeTo(slideOf('c'), '3', overlap(2)));
      if (act === 'finish') engine.finishCrossfade();
      if (act === 'cancel') engine.cancelCrossfade();
      if (act === 'load') void engine.load(slideOf('d'), '4');
      // The failure rejects the promise for b alone. The crossfade to c was waiting behind it and
      // now gets its turn.
      if (act === 'fail') players[1]?.end(true);
      await settle();
      await makeReady();
      await makeReady();
      // After a failure c comes in by a crossfade of its own, which takes its full 2000 ms. In the
      // other cases a slide lands at once or none comes, and 60 ms are enough.
      frames.advance(act === 'fail' ? 2000 : 60);
      await settle();
      const onStage = seen();
      // The living players must be the ones on stage, so that no way out of a crossfade leaves a
      // player behind.
      return { seen: [onStage, first.is, second.is, told], onlyOne: alive().join() === onStage.join() };
    }, act);
    expect(seen).toEqual({ seen: expected, onlyOne: true });
  });

  it('doesn’t wait for media that never begins', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, players, frames, seen } = buildEngine({ slow: true });
      void engine.load(slideOf('a'), '1');
      players[0]?.end();
      await settle();
      await engine.play();
      void engine.crossfadeTo(slideOf('b'), '2', overlap(1));
      // The start never resolves. It has to be replaced before end(), since a ready player may be
      // started right after.
      Object.assign(players[1] ?? {}, { start: () => new Promise(() => undefined) });
      players[1]?.end();
      // Real time, not frames: the wait for a start that doesn't come runs on the page's own
      // timer, and 700 ms outlast it.
      await new Promise((resolve) => setTimeout(resolve, 700));
      frames.advance(1000);
      return seen();
    });
    expect(seen).toEqual(['b']);
  });

  it('that began at rest plays its slide as soon as the transport plays', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, frames, playing } = buildEngine();
      await engine.load(slideOf('a'), '1');
      void engine.crossfadeTo(slideOf('b'), '2', overlap(2));
      await settle();
      // Half of the two-second crossfade passes at rest, with no player running. play() then
      // starts both slides, since a is still leaving; after the second half b plays alone.
      frames.advance(1000);
      const atRest = playing();
      await engine.play();
      const playsBoth = playing();
      frames.advance(1000);
      return [atRest, playsBoth, playing()];
    });
    expect(seen).toEqual([[], ['a', 'b'], ['b']]);
  });

  it.each<[what: string, act: 'pause' | 'end', expected: unknown]>([
    ['lands at rest when the transport is paused while its slide starts', 'pause', [['b'], []]],
    ['plays also when the slide before has just ended by itself', 'end', [['b'], ['b']]],
  ])('%s', async (_, act, expected) => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }, act) => {
      const { engine, players, frames, seen, playing } = buildEngine({ slow: true });
      void engine.load(slideOf('a'), '1');
      players[0]?.end();
      await settle();
      await engine.play();
      if (act === 'end') {
        // The player reports its end but doesn't stop by itself, so the flag is set by hand. With
        // no crossfade running yet, such an end plays the transport out, and b must play
        // nevertheless.
        Object.assign(players[0] ?? {}, { playing: false });
        players[0]?.emit('ended');
      }
      void engine.crossfadeTo(slideOf('b'), '2', overlap(1));
      const [, next] = players;
      Object.assign(next ?? {}, {
        // The player counts as playing at once, while its promise resolves a timer later. That
        // opens a gap between the two, and the pause below falls into it.
        start() {
          Object.assign(next ?? {}, { playing: true });
          return new Promise((resolve) => setTimeout(resolve));
        },
      });
      next?.end();
      await settle();
      if (act === 'pause') {
        // Finishing first makes the slide land without its overlap; the pause then has to reach a
        // player whose start is still under way.
        engine.finishCrossfade();
        engine.pause();
      }
      await new Promise((resolve) => setTimeout(resolve));
      await settle();
      frames.advance(1000);
      return [seen(), playing()];
    }, act);
    expect(seen).toEqual(expected);
  });

  it('brings the slide that followed as it has been saved since, and no licence number of an earlier one', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, players, container } = buildEngine({ slow: true });
      void engine.load(slideOf('a', { ccliOverlayText: 'Licence 1' }), '1');
      players[0]?.end();
      await settle();
      void engine.crossfadeTo(slideOf('b'), '2', overlap(1));
      // Held behind b, with no player yet. The Save on the next line must reach this waiting
      // slide, so that its player is later built with the title "Saved".
      void engine.crossfadeTo(slideOf('c'), '3', overlap(1));
      engine.song.applyContent(slideOf('c', { title: 'Saved' }));
      engine.finishCrossfade();
      players[1]?.end();
      await settle();
      // Neither b nor c has a licence number, so the overlay of a must be gone and not just left
      // unchanged.
      return [players[2]?.slide.title, container.querySelector('.qx-ccli')?.textContent ?? null];
    });
    expect(seen).toEqual(['Saved', null]);
  });

  it('tells the end of the slide it leaves, and plays on', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, players, frames, told } = buildEngine();
      const times: string[] = [];
      engine.on('media-time', ({ occupancyId, slideId, currentSec }) => {
        times.push(`${occupancyId} ${slideId} ${currentSec}`);
      });
      await engine.play();
      await engine.load(slideOf('a'), '1');
      frames.advance(100);
      await engine.play();
      frames.advance(100);
      void engine.crossfadeTo(slideOf('b'), '2', overlap(1));
      await settle();
      // The leaving slide ends while b comes in. The end is told, but the transport isn't played
      // out, because the incoming player is another one.
      players[0]?.emit('ended');
      frames.advance(1000);
      frames.advance(10);
      // After the landing the engine no longer listens to a, so this second end isn't told. What b
      // says from here on is told under occupancy 2.
      players[0]?.emit('ended');
      players[1]?.emit('stalled', true);
      players[1]?.emit('error', 'No sound.');
      players[1]?.emit('ended');
      frames.advance(10);
      return { times, told };
    });
    expect(seen).toEqual({
      times: ['1 a 3', '1 a 3', '2 b 3'],
      told: ['media-ended 1 a', 'media-stall 2 b true', 'media-error 2 b No sound.', 'media-ended 2 b'],
    });
  });
});

describe('the level slider', () => {
  it('moves the slide on screen, both slides of a crossfade, and the arriving one once the session has landed it', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, players, frames } = buildEngine({ slow: true });
      const levels: unknown[] = [];
      const note = () => levels.push(players.map(({ level }) => level));
      const load = engine.load(slideOf('a'), '1');
      players[0]?.end();
      await load;
      await engine.play();
      // 1.7 is clamped to 1, and NaN is ignored, so the level stays at 1 until 0.5 comes.
      for (const level of [1.7, Number.NaN, 0.5]) {
        engine.setVolume(level);
        note();
      }
      void engine.crossfadeTo(slideOf('b', { volume: 0.6 }), '2', overlap(2));
      // Named for occupancy 1, the level goes to the slide on screen while b prepares: a moves to
      // 0.4 and the player of b isn't touched.
      engine.setVolume(0.4, '1');
      note();
      // The session is ahead: this is the arriving slide's level.
      engine.setVolume(0.8, '2');
      note();
      // The slider belongs to b since the move to 0.8, at which a kept its 0.4. Going from 0.8 to
      // 0.4 halves both: a falls to 0.2, and b, with a volume of 0.6, starts at 0.3 once it is
      // ready.
      engine.setVolume(0.4, '2');
      note();
      players[1]?.end();
      await settle();
      note();
      frames.advance(1000);
      note();
      // No occupancy is named, so the move goes to both slides of the running crossfade. Calling
      // it off afterwards doesn't bring an earlier level back.
      engine.setVolume(0);
      note();
      engine.cancelCrossfade();
      note();
      return levels;
    });
    expect(seen).toEqual([[1], [1], [0.5], [0.4, 1], [0.4, 1], [0.2, 1], [0.2, 0.3], [0.2, 0.3], [0, 0], [0, 0]]);
  });

  it("is the bed's over a slideshow's silent slides, until a crossfade leaves them", async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, players, enter } = buildEngine();
      const child = slideOf('a', { groupId: 'G', isGroupChild: true, volume: 0, ...bedOf('G') });
      const asked: string[] = [];
      enter('G', asked, child);
      await engine.load(child, '1');
      // The slide on screen is a silent child of the slideshow, so the level goes to the bed.
      engine.setVolume(0.5);
      void engine.crossfadeTo(slideOf('b', { volume: 0.7 }), '2', overlap(2));
      await settle();
      // The crossfade now leads out of the group, so the slider moves the slides and the bed isn't
      // asked again. The level goes from 0.5 to 0.4, a factor of 0.8, which takes b from 0.7 to
      // 0.56; the silent child stays at 0.
      engine.setVolume(0.4);
      return { bed: asked.filter((line) => line.startsWith('G bed')), levels: players.map(({ level }) => level) };

      // Declared inside the callback, because that runs in the page and can't reach helpers of
      // this module. Hoisting lets it stand after the return.
      function bedOf(title: string) {
        const audio = { fileId: title, mediaUrl: '', title, volume: 1, crossfadeSeconds: 0, key: null };
        const visual = { type: 'none', mediaUrl: null, color: null, fit: null, loopCrossfade: 0 } as const;
        return { groupBackground: { visual: { ...visual, title: null, thumbnailUrl: null }, audio } };
      }
    });
    expect(seen).toEqual({ bed: ['G bed 0.5'], levels: [0, 0.56] });
  });
});

describe("a group's background", () => {
  it('starts once, however many slides and groups pass over it', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, frames, enter } = buildEngine();
      const asked: string[] = [];
      const slide = (id: string) => slideOf(id, { groupId: id[0] ?? null });
      const crossfade = async (id: string, land: () => void) => {
        // The group is entered before each crossfade, also when it is the same one. The expected
        // lines hold "A built" a single time all the same.
        enter(id[0] ?? '', asked, slide(id));
        void engine.crossfadeTo(slide(id), id, overlap(2));
        await settle();
        land();
        await settle();
      };
      enter('A', asked, slide('A1'));
      await engine.load(slide('A1'), 'A1');
      await engine.play();
      engine.pause();
      await crossfade('A2', () => frames.advance(2000));
      await engine.play();
      // B is built, started and on its way in when the crossfade is called off. It goes, and A,
      // which was falling silent over two seconds, comes back in 0.05.
      await crossfade('B1', engine.cancelCrossfade);
      engine.pause();
      await engine.play();
      return asked;
    });
    expect(seen).toEqual([
      'A built',
      'A out 0 0',
      'A stereo',
      'A prepared',
      'A in 0.05',
      'A started',
      'A paused',
      'A resumed',
      'B built',
      'B out 0 0',
      'B stereo',
      'B prepared',
      'B started',
      'A out 2 0',
      'B in 2',
      'B gone',
      'A in 0.05',
      'A in 0.05',
      'A paused',
      'A resumed',
    ]);
  });

  // The values are the z-index of each mounted background, halfway through the crossfade and after
  // it. A background that comes or goes rides at 2, above the slides' usual place; between two
  // groups the old one is at 1 beneath the new one at 2. One that has landed rests at 0, and one
  // that has left is no longer there.
  it.each<[what: string, from: string, to: string, riding: unknown, landed: unknown]>([
    ['stays beneath both slides of its group', 'A1', 'A2', { A: '0' }, { A: '0' }],
    ['arrives with the first slide of its group', '1', 'A1', { A: '2' }, { A: '0' }],
    ['leaves with the last slide of its group', 'A1', '1', { A: '2' }, {}],
    ['gives way to the background of the next group', 'A1', 'B1', { A: '1', B: '2' }, { B: '0' }],
  ])('%s', async (_, from, to, riding, landed) => {
    const seen = await real.module.evaluate(
      async ({ buildEngine, slideOf, overlap, settle }, { from, to }) => {
        const { engine, frames, enter } = buildEngine();
        // An id of two characters belongs to the group named by its first one; an id of one
        // character has no group.
        const slide = (id: string) => slideOf(id, { groupId: id.length > 1 ? (id[0] ?? null) : null });
        const bring = (id: string) => {
          const { groupId } = slide(id);
          if (groupId) enter(groupId, [], slide(id));
          else void engine.exitGroup(2);
        };
        const orders = () =>
          Object.fromEntries(
            [...engine.stageElement.querySelectorAll<HTMLElement>('[data-group]')].map(({ dataset, style }) => [
              dataset.group,
              style.zIndex,
            ]),
          );
        bring(from);
        await engine.load(slide(from), from);
        bring(to);
        void engine.crossfadeTo(slide(to), to, overlap(2));
        await settle();
        // Half of the two seconds, so both slides are on stage when the order is read. The same
        // advance again lands the crossfade.
        frames.advance(1000);
        const riding = orders();
        frames.advance(1000);
        return { riding, landed: orders() };
      },
      { from, to },
    );
    expect(seen).toEqual({ riding, landed });
  });

  it('covers no slide that leaves where it is music alone: that one fades', async () => {
    const opacity = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
      const { engine, frames, enter } = buildEngine();
      await engine.load(slideOf('1'), '1');
      // Found by its text before the crossfade begins, while it is the slide on screen.
      const leaving = [...engine.stageElement.children].find(({ textContent }) => textContent === '1');
      const slide = slideOf('A1', { groupId: 'A' });
      // The last argument makes the group music alone. With no picture to cover the leaving slide,
      // that slide has to fade itself, and is at 0.5 after one of its two seconds.
      enter('A', [], slide, false);
      void engine.crossfadeTo(slide, 'A1', overlap(2));
      await settle();
      frames.advance(1000);
      return leaving && getComputedStyle(leaving).opacity;
    });
    expect(opacity).toBe('0.5');
  });

  it.each([
    [
      'goes on falling silent when another slide is picked in the crossfade, for as long as that prepares',
      '2',
      'out 0.5 0',
    ],
    ['sounds again at once when one of its own is picked', 'A1', 'in 0.05'],
  ])('%s', async (_, picked, heard) => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }, picked) => {
      const { engine, frames, enter } = buildEngine();
      const asked: string[] = [];
      const own = slideOf('A1', { groupId: 'A' });
      enter('A', asked, own);
      await engine.load(own, 'A1');
      frames.advance(100);
      void engine.exitGroup(2);
      void engine.crossfadeTo(slideOf('1'), '1', overlap(2));
      await settle();
      frames.advance(1000);
      // Called off halfway, with the group already left. What is picked right afterwards decides
      // whether its music goes on falling or comes back.
      engine.cancelCrossfade();
      if (picked === own.id) enter('A', asked, own);
      void engine.load(picked === own.id ? own : slideOf(picked), 'again');
      // No settle() comes between the load and this frame, so the picked slide is still preparing.
      // The group's picture stays in full until then, whichever slide was picked.
      frames.advance(100);
      const picture = engine.stageElement.querySelector<HTMLElement>('[data-group]')?.style.opacity;
      return { heard: asked.at(-1), picture };
    }, picked);
    expect(seen).toEqual({ heard: `A ${heard}`, picture: '1' });
  });

  it.each<[what: string, act: 'land' | 'cancel', expected: unknown]>([
    ['comes with its first slide, though the group of the slide after that was entered meanwhile', 'land', ['B', 2]],
    ['stays when the crossfades away from its group and back are called off', 'cancel', ['A', 1]],
  ])('%s', async (_, act, expected) => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }, act) => {
      const { engine, players, frames, enter } = buildEngine({ slow: true });
      const asked: string[] = [];
      const bring = (id: string, how: 'load' | 'crossfadeTo') => {
        const slide = slideOf(id, { groupId: id[0] ?? null });
        enter(id[0] ?? '', asked, slide);
        void engine[how](slide, id, overlap(2));
      };
      bring('A1', 'load');
      players[0]?.end();
      await settle();
      frames.advance(100);
      bring('B1', 'crossfadeTo');
      // A2 is held behind B1, and its group is entered while that of B1 is still arriving. That
      // must not take the background of B away from its first slide.
      bring('A2', 'crossfadeTo');
      // With both crossfades called off, A stays as it is and has been built one time. When B1
      // lands instead, A2 follows it and A is built a second time.
      if (act === 'cancel') engine.cancelCrossfade();
      players[1]?.end();
      await settle();
      frames.advance(2000);
      await settle();
      frames.advance(100);
      const groups = [...engine.stageElement.querySelectorAll<HTMLElement>('[data-group]')];
      // An opacity of 0.01 or less counts as not shown, so a background may be mounted and still
      // be left out here.
      const shown = groups.filter(({ style }) => Number(style.opacity) > 0.01).map(({ dataset }) => dataset.group);
      return [...shown, asked.filter((line) => line === 'A built').length];
    }, act);
    expect(seen).toEqual(expected);
  });

  it.each<[what: string, to: string, act: 'fail' | 'overtake' | 'pause', expected: unknown]>([
    ['another group, though its slide fails', 'B1', 'fail', ['A', 'B', ['A out 0.05 0']]],
    ['no group, though its slide fails', '1', 'fail', ['A', '', ['A out 0.05 0']]],
    ['a third group, overtaking a slide of the second', 'B1', 'overtake', ['A', 'C', ['A out 0.05 0']]],
    ['another group while the transport is paused', 'B1', 'pause', ['A', 'B', ['A paused', 'A out 0.05 0']]],
  ])('changes with the slide at a cut to %s', async (_, to, act, expected) => {
    const seen = await real.module.evaluate(
      async ({ buildEngine, slideOf, settle }, { to, act }) => {
        const { engine, players, frames, enter } = buildEngine({ slow: true });
        const asked: string[] = [];
        const jump = (id: string) => {
          const groupId = id.length > 1 ? (id[0] ?? null) : null;
          if (groupId) enter(groupId, asked, slideOf(id, { groupId }));
          // The load rejects where its slide is made to fail. That is expected here, so the
          // rejection is swallowed and the case looks at the background alone.
          engine.load(slideOf(id, { groupId }), id).catch(() => undefined);
        };
        const shown = () =>
          [...engine.stageElement.querySelectorAll<HTMLElement>('[data-group]')]
            .filter(({ style }) => Number(style.opacity) > 0.01)
            .map(({ dataset }) => dataset.group)
            .join();
        jump('A1');
        players[0]?.end();
        await settle();
        await engine.play();
        frames.advance(100);
        // Forgets how the first group started, so that the lines read below come from the cut
        // alone.
        asked.length = 0;
        jump(to);
        if (act === 'overtake') jump('C1');
        if (act === 'pause') engine.pause();
        await settle();
        // A full second passes while the new slide prepares, and the old background must still be
        // the one shown: its picture changes together with the slide.
        frames.advance(1000);
        const before = shown();
        // The newest player is the one that decides, which is C1 where that overtook B1. The
        // background changes even if this player fails.
        players.at(-1)?.end(act === 'fail');
        await settle();
        const ofOld = asked.filter((line) => line.startsWith('A '));
        frames.advance(60);
        return [before, shown(), ofOld];
      },
      { to, act },
    );
    expect(seen).toEqual(expected);
  });

  it('tells its tracks while its group is mounted', async () => {
    const seen = await real.module.evaluate(async ({ buildEngine, slideOf }) => {
      const { engine, told, lines, enter } = buildEngine();
      enter('G', []);
      await engine.load(slideOf('a', { groupId: 'G' }), '1');
      engine.bedTrackSink({ groupId: 'G', id: 't1', key: 'D' });
      // Group H isn't mounted, so its report goes to the log and isn't told. The one for G is told
      // under the occupancy and the slide on screen.
      engine.bedTrackSink({ groupId: 'H', id: 't2', key: null });
      const added = engine.appendGroupBedTracks('G', [{ id: 't3', url: '', key: null }]);
      return { told, lines: lines().slice(-2), added };
    });
    expect(seen).toEqual({
      told: ['bed-track 1 a G t1 D'],
      lines: ['engine.bed.report-dropped H', 'engine.bed.tracks-appended G 1 1'],
      added: 1,
    });
  });
});

it('takes a change of the desk to every player it concerns', async () => {
  const seen = await real.module.evaluate(async ({ buildEngine, slideOf, overlap, settle }) => {
    const { engine, players } = buildEngine();
    await engine.load(slideOf('a'), '1');
    await engine.preload(slideOf('c'), '1');
    void engine.crossfadeTo(slideOf('b'), '2', overlap(2));
    await settle();
    // Clears what building and preparing asked for, so that the lists hold the changes below
    // alone.
    for (const { asked } of players) asked.length = 0;
    // The loop concerns the two slides of the crossfade, and the rate trim just the one on screen.
    // The pad level and the speakers also reach c, which is merely made ready.
    engine.setLoopArmed(false);
    engine.setRateTrim(1.01);
    engine.setTalkPadLevel(0.3);
    engine.setSpeakers({ mono: true, oldAppStereo: false });
    // Built after the changes, d is given the mono setting before it prepares.
    await engine.preload(slideOf('d'), '1');
    return Object.fromEntries(players.map(({ slide, asked }) => [slide.id, asked.join()]));
  });
  expect(seen).toEqual({
    a: 'loop false,trim 1.01,pad 0.3,mono',
    b: 'loop false,pad 0.3,mono',
    c: 'pad 0.3,mono',
    d: 'mono,prepare',
  });
});

it('refuses to start anything once it is disposed, and leaves nothing behind', async () => {
  const seen = await real.module.evaluate(async ({ buildEngine, slideOf, settle, fateOf }) => {
    const { engine, alive, container } = buildEngine();
    await engine.load(slideOf('a'), '1');
    await engine.preload(slideOf('b'), '1');
    // Still preparing when the engine is disposed. Like an overtaken load it ends as done, while
    // what is asked for afterwards is refused with an error.
    const loading = fateOf(engine.load(slideOf('c'), '2'));
    engine.dispose();
    const refused = [engine.load(slideOf('d'), '3'), engine.play(), engine.seek(1)].map(fateOf);
    // These ask for nothing new, so they and a second dispose() must pass without throwing on a
    // disposed engine.
    engine.pause();
    engine.stop();
    engine.cancelCrossfade();
    engine.dispose();
    await settle();
    return { refused: refused.map(({ is }) => is), loading, alive: alive(), left: container.childElementCount };
  });
  expect(seen).toEqual({
    refused: Array(3).fill('SlideEngine has been disposed.'),
    loading: { is: 'done' },
    alive: [],
    left: 0,
  });
});

it('shows the last slide asked for, alone, whatever came before', async () => {
  // The shows are played and judged inside the page. What comes back is null or a failure, which
  // the assertion then prints.
  const failure = await real.module.evaluate(({ checkRandomShows }) => checkRandomShows());
  expect(failure).toBeNull();
});
