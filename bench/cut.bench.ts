import { setTimeout as pause } from 'node:timers/promises';
import { makeOwnFilm, openService } from './support/open-service';
import { median } from './support/open-shell';

// From the session's slide change until a film that was told ahead is on the screen, against a bare element that was loaded
// ahead and is moved into the same window.
const ROUNDS = 15;
const COLOUR = '#102030';

const film = await makeOwnFilm();
const { press, output, close } = await openService(film, (playlists, playlistId, fileId) => {
  playlists.addSlide({ playlistId, layers: { v: 1, visual: { kind: 'color', color: COLOUR } } });
  playlists.addSlide({ playlistId, fileId });
});
await press('play()');

/** Each picture that the screen has shown: when, and how much there is to see in it. */
const shown: { atMs: number; size: number }[] = [];
const screen = await output.context().newCDPSession(output);
screen.on('Page.screencastFrame', ({ data, metadata, sessionId }) => {
  shown.push({ atMs: (metadata.timestamp ?? 0) * 1000, size: data.length });
  // The last one may come when the window is gone.
  screen.send('Page.screencastFrameAck', { sessionId }).catch(() => undefined);
});
await screen.send('Page.startScreencast', { format: 'jpeg', maxWidth: 320, maxHeight: 180 });
/** A plain colour takes less. */
const FILM_SIZE = 2500;

/** The milliseconds from a moment that `change` answers until the film is seen. */
async function untilSeen(change: () => Promise<unknown>): Promise<number> {
  await pause(1000);
  shown.length = 0;
  const changedMs = Number(await change());
  await pause(500);
  const first = shown.find(({ size }) => size > FILM_SIZE);
  return (first?.atMs ?? Number.POSITIVE_INFINITY) - changedMs;
}

async function cutToSlide(): Promise<number> {
  const delay = await untilSeen(async () => {
    // The page listens before the press.
    await output.evaluate(`
      window.changed = new Promise((resolve) => {
        const off = playbackApi.on('playback:slide-change', () => {
          off();
          resolve(performance.timeOrigin + performance.now());
        });
      });
      undefined`);
    await press('next()');
    return output.evaluate('changed');
  });
  await press('goToSlide(0)');
  return delay;
}

async function moveElement(): Promise<number> {
  await output.evaluate(`(async () => {
    const bare = document.createElement('div');
    bare.id = 'bare';
    bare.style.cssText = 'position: fixed; inset: 0; background: ${COLOUR}';
    const video = document.createElement('video');
    video.style.cssText = 'position: fixed; top: 0; left: -9999px; width: 100%';
    video.preload = 'auto';
    video.src = ${JSON.stringify(`file://${film.path}`)};
    bare.append(video);
    document.body.append(bare);
    document.querySelector('#output').hidden = true;
    await new Promise((resolve) => video.addEventListener('canplay', resolve));
  })()`);
  const delay = await untilSeen(() =>
    output.evaluate(`
      document.querySelector('#bare video').style.left = 0;
      void document.querySelector('#bare video').play();
      performance.timeOrigin + performance.now()`),
  );
  await output.evaluate(`
    document.querySelector('#bare').remove();
    document.querySelector('#output').hidden = false;`);
  return delay;
}

const slides: number[] = [];
const elements: number[] = [];
for (let round = 0; round < ROUNDS; round += 1) {
  slides.push(await cutToSlide());
  elements.push(await moveElement());
}
await close();

console.log(`a cut takes ${median(slides).toFixed(1)} ms, a bare element ${median(elements).toFixed(1)} ms`);
console.log(`cut ratio ${(median(slides) / median(elements)).toFixed(2)}`);
