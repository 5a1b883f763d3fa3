import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeClockVideo, makeTone } from '../testing/media-fixtures';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/whole-engine')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/whole-engine.ts', import.meta.url));
  await makeClockVideo(join(real.folder, 'film.mp4'), { seconds: 3, blueFromSec: 1.5 });
  await makeTone(join(real.folder, 'tone.wav'), { value: 0.2, hertz: 440, seconds: 5 });
});
afterAll(() => real.close());

it('leaves nothing behind of the slides it has shown, however many there were', async () => {
  const session = await real.page.context().newCDPSession(real.page);
  await session.send('Performance.enable');
  const show = await real.module.evaluateHandle(({ openShow }) => openShow());

  /** What the browser holds for the page, once all that nobody needs is gone. */
  async function held() {
    await session.send('HeapProfiler.collectGarbage');
    // The audio thread lets go of its part a moment later.
    await new Promise((resolve) => setTimeout(resolve, 250));
    const { metrics } = await session.send('Performance.getMetrics');
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  }

  await show.evaluate(({ playSlides }) => playSlides(60));
  const early = await held();
  await show.evaluate(({ playSlides }) => playSlides(120));

  async function grown() {
    const late = await held();
    // A few more may be on their way out at one look than at the other.
    return ['Nodes', 'AudioHandlers', 'JSEventListeners']
      .filter((name) => !((late[name] ?? 0) < (early[name] ?? 0) * 1.5))
      .map((name) => `${name}: ${early[name]}, then ${late[name]}`);
  }
  await expect.poll(grown, { timeout: 15_000 }).toEqual([]);
});
