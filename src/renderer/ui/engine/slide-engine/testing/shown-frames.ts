import { overlap } from './fake-show';
import { openShow } from './real-show';

const FADE_SEC = 2;
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** How many frames two films show while one fades to the other, as slides of an engine. */
export async function crossfadeSlides(): Promise<number> {
  const { engine, second, close } = await openFilms();
  const count = countFrames();
  await engine.crossfadeTo(second, '2', overlap(FADE_SEC));
  const frames = count();
  await close();
  return frames;
}

/** The same with nothing but two elements. */
export async function crossfadeElements(): Promise<number> {
  const second = openFilm('second.mp4');
  const first = openFilm('first.mp4');
  await first.play();
  await wait(500);
  const count = countFrames();
  await second.play();
  await new Promise<void>((landed) => {
    const startedAt = performance.now();
    requestAnimationFrame(function step(now) {
      const progress = (now - startedAt) / FADE_SEC / 1000;
      first.style.opacity = String(1 - progress);
      if (progress < 1) requestAnimationFrame(step);
      else landed();
    });
  });
  const frames = count();
  first.remove();
  second.remove();
  return frames;
}

/** How many display frames come before a film is on the stage that was told ahead, and is cut to now. */
export async function framesToCut(): Promise<number> {
  const { engine, second, close } = await openFilms();
  const isShown = () =>
    [...engine.stageElement.querySelectorAll('video')].some(
      ({ src, parentElement }) => src === second.mediaUrl && parentElement?.parentElement?.style.opacity === '1',
    );
  void engine.load(second, '2');
  void engine.play();
  let frames = 0;
  for (; !isShown(); frames += 1) await new Promise(requestAnimationFrame);
  await close();
  return frames;
}

async function openFilms() {
  const { engine, video, close } = openShow();
  const second = video('second', 'second.mp4');
  await engine.load(video('first', 'first.mp4'), '1');
  await engine.play();
  await engine.preload(second, '1');
  await wait(500);
  return { engine, second, close };
}

function openFilm(src: string): HTMLVideoElement {
  const film = document.createElement('video');
  film.src = src;
  film.style.cssText = 'position: absolute; inset: 0; width: 100%; height: 100%';
  document.body.append(film);
  return film;
}

/** Of all films in the page, until the answered function is called. */
function countFrames(): () => number {
  let frames = 0;
  for (const film of document.querySelectorAll('video')) {
    film.requestVideoFrameCallback(function shown() {
      frames += 1;
      film.requestVideoFrameCallback(shown);
    });
  }
  return () => frames;
}
