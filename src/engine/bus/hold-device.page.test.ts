/*
 * Plays a film in a real page while a sound server's device is plugged in and pulled out, and
 * checks that the film's clock never stalls and the sound returns.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeClockVideo } from '../testing/media-fixtures';
import { openRealPage, type RealPage } from '../testing/real-page';
import { type SoundServer, startSoundServer } from '../testing/sound-server';

let server: SoundServer;
let real: RealPage<typeof import('./testing/device-page')>;

// The server comes first because the page is opened against it, and the film goes into the folder
// that the page brings.
beforeAll(async () => {
  server = await startSoundServer();
  real = await openRealPage(new URL('./testing/device-page.ts', import.meta.url), server);
  await makeClockVideo(join(real.folder, 'film.mp4'), { seconds: 60, blueFromSec: 1 });
});
afterAll(async () => {
  await real.close();
  await server.close();
});

it('plays a film on when its only device goes, and is heard from the next one', async () => {
  const playing = await real.module.evaluateHandle(({ playFilm }) => playFilm());
  // The clock must pass half a second beyond where it stood at the call.
  const goesOn = async () => {
    const sec = () => playing.evaluate(({ film }) => film.currentTime);
    const from = await sec();
    await expect.poll(sec, { timeout: 5000 }).toBeGreaterThan(from + 0.5);
  };
  const isHeard = () => expect.poll(server.isHeard, { timeout: 10_000 }).toBe(true);
  await goesOn();
  for (let time = 0; time < 2; time += 1) {
    await server.plugIn();
    await isHeard();
    await goesOn();
    await server.unplug();
    await goesOn();
  }
  await server.plugIn();
  await isHeard();
  const lines = await playing.evaluate(({ said }) => said());
  // The film starts before any device is plugged in, so the loss is logged first.
  expect([lines[0], lines.at(-1)]).toEqual(['engine.audio-device.lost', 'engine.audio-device.back']);
});
