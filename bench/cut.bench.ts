import { setTimeout as pause } from 'node:timers/promises';
import { makeOwnFilm, openService } from './support/open-service';
import { median } from './support/open-shell';

// From the session's slide change until a film that was told ahead is on the screen, in display frames.
const FRAME_MS = 1000 / 60;
const ROUNDS = 15;

const film = await makeOwnFilm();
const { press, output, close } = await openService(film, (playlists, playlistId, fileId) => {
  playlists.addSlide({ playlistId, layers: { v: 1, visual: { kind: 'color', color: '#102030' } } });
  playlists.addSlide({ playlistId, fileId });
});
await press('play()');

/** Each picture that the screen has shown: when, and how much there is to see in it. */
const shown: { atMs: number; size: number }[] = [];
const screen = await output.context().newCDPSession(output);
screen.on('Page.screencastFrame', ({ data, metadata, sessionId }) => {
  shown.push({ atMs: (metadata.timestamp ?? 0) * 1000, size: data.length });
  void screen.send('Page.screencastFrameAck', { sessionId });
});
await screen.send('Page.startScreencast', { format: 'jpeg', maxWidth: 320, maxHeight: 180 });
/** A plain colour takes less. */
const FILM_SIZE = 2500;

const delays: number[] = [];
for (let round = 0; round < ROUNDS; round += 1) {
  await pause(1000);
  const changed = output.evaluate(`
    new Promise((resolve) => {
      const off = playbackApi.on('playback:slide-change', () => {
        off();
        resolve(performance.timeOrigin + performance.now());
      });
    })`);
  shown.length = 0;
  await press('next()');
  const changedMs = Number(await changed);
  await pause(500);
  const first = shown.find(({ size }) => size > FILM_SIZE);
  delays.push((first?.atMs ?? Number.POSITIVE_INFINITY) - changedMs);
  await press('goToSlide(0)');
}
await close();

console.log(`cut ${median(delays).toFixed(1)} ms`);
console.log(`cut ratio ${(median(delays) / FRAME_MS).toFixed(2)}`);
