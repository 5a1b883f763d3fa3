/*
 * Drives the built application from a signed-in start to a song on air, then reads the script time
 * of its window from the browser's own counters. The song is downloaded first, since the last
 * slide is made from its file. The playing page is measured before the empty one, because the same
 * window leaves it for good.
 */
import { resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { launchSignedIn } from '../e2e/support/application/signed-in';
import { storeRows } from '../e2e/support/content/stored-rows';
import { median } from './support/open-shell';

// The script time a second of the operator's window while a long service has a song on air, above that of an empty page in the
// same window which is told the same.
const SLIDES = 300;
const MEASURED_MS = 5000;
const ROUNDS = 3;
const GOAL_MS = 30;

const { controller, profile, stop } = await launchSignedIn({ entry: resolve('dist/main/entry.cjs') });
await controller.getByRole('textbox', { name: 'Search products' }).fill('light');
await controller.getByRole('button', { name: /First Light/ }).click();
await controller.getByRole('button', { name: 'Download', exact: true }).click();
await controller.getByText('Downloaded', { exact: true }).waitFor();

const playlistId = storeRows(profile, ({ playlists }) => {
  const { id } = playlists.create({ title: 'Benchmark' });
  for (let place = 1; place < SLIDES; place += 1) {
    playlists.addSlide({ playlistId: id, layers: { v: 1, text: { text_content: `Slide ${place}` } } });
  }
  return id;
});
// The loop stored 299 text slides, so the song's slide is the 300th, and its index, counted from
// 0, is 299.
await controller.evaluate(`(async () => {
  const playlistId = '${playlistId}';
  await corvaneAPI.playlists.addSongSlide({ playlistId, fileId: 'first-light-standard' });
  await playbackApi.start({ playlistId });
  await playbackApi.goToSlide(${SLIDES - 1});
})()`);
await controller.getByRole('button', { name: 'Return to full playback view' }).first().click();

const session = await controller.context().newCDPSession(controller);
// The thread's own time: what else this computer does counts for nothing.
await session.send('Performance.enable', { timeDomain: 'threadTicks' });

/**
 * The counter is a running total in seconds, so callers subtract two readings. A missing metric
 * gives NaN, not a false zero.
 */
async function scriptMs(): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return 1000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN);
}

async function medianMs(): Promise<number> {
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Each round goes back to the same point of the song, and the pause keeps the work of the seek
    // out of the first reading.
    await controller.evaluate('playbackApi.seek(2).then(() => playbackApi.play())');
    await pause(500);
    const before = await scriptMs();
    await pause(MEASURED_MS);
    // 400 ms of script in the 5 measured seconds make 80 ms a second.
    rounds.push(((await scriptMs()) - before) / (MEASURED_MS / 1000));
  }
  return median(rounds);
}

const presenterMs = await medianMs();
await controller.goto(new URL('black.html', controller.url()).href);
// With a listener here too, receiving the updates counts on both sides and drops out of the
// difference.
await controller.evaluate(`void playbackApi.on('playback:state-update', () => undefined)`);
const emptyMs = await medianMs();
await stop();

console.log(`presenter ${presenterMs.toFixed(1)} ms of script a second, an empty page ${emptyMs.toFixed(1)} ms`);
// 50 ms against 5 ms gives 45 / 30, which is 1.50: above 1 the goal is missed.
console.log(`presenter ratio ${((presenterMs - emptyMs) / GOAL_MS).toFixed(2)}`);
