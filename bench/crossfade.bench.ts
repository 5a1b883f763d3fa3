/*
 * Counts the frames that videos present during a crossfade, once between two slides of a service
 * and once between two bare video elements, in turns in the same output window. The counting code
 * is a string that runs in the page, so both sides share it and differ only in the selector of
 * their videos. The ratio divides the medians: below 1, the service presented fewer frames than
 * the bare elements.
 */
import { makeOwnFilm, openService } from './support/open-service';
import { median } from './support/open-shell';

// How many frames of two films are presented in the output window while one crosses into the other in a service, against
// two bare elements in the same window.
const FADE_SEC = 3;
/**
 * Counting starts 300 ms after the fade begins and ends at about 2.3 s, so it stays within the 3 s
 * of FADE_SEC.
 */
const MEASURED_MS = 2000;
const ROUNDS = 7;

const film = await makeOwnFilm();
const { press, output, close } = await openService(film, (playlists, playlistId, fileId) => {
  const { id: fromSlideId } = playlists.addSlide({ playlistId, fileId });
  playlists.addSlide({ playlistId, fileId });
  playlists.setTransition({ playlistId, fromSlideId, type: 'crossfade', overlapDurationSeconds: FADE_SEC });
});

/** Counts in the page, from shortly after the crossfade has begun. */
const countFrames = (videos: string) => `
  new Promise((resolve) => setTimeout(resolve, 300)).then(async () => {
    const presented = () => [...document.querySelectorAll('${videos}')].reduce((frames, video) => {
      const { totalVideoFrames, droppedVideoFrames } = video.getVideoPlaybackQuality();
      return frames + totalVideoFrames - droppedVideoFrames;
    }, 0);
    const before = presented();
    await new Promise((resolve) => setTimeout(resolve, ${MEASURED_MS}));
    return presented() - before;
  })`;

async function crossfadeSlides(): Promise<number> {
  // Not awaited yet: the page has to listen before the presses below set off the transition, or
  // its event would be missed and the promise would never resolve.
  const frames = output.evaluate(`
    new Promise((resolve) => {
      const off = playbackApi.on('playback:transition-start', () => {
        off();
        resolve();
      });
    }).then(() => ${countFrames('#output video')})`);
  await press('goToSlide(0)');
  await press('play()');
  await press('seek(6)');
  const counted = Number(await frames);
  await press('pause()');
  return counted;
}

/** The service rests meanwhile, unseen. */
async function crossfadeElements(): Promise<number> {
  // Both videos fill the window, and the one appended last lies on top. It plays a second ahead,
  // then fades out over the other. The evaluation ends as the fade is set off, so the count that
  // follows starts at the same point as for the slides.
  await output.evaluate(`(async () => {
    const elements = document.createElement('div');
    elements.id = 'elements';
    document.body.append(elements);
    document.querySelector('#output').hidden = true;
    const [below, above] = [0, 1].map(() => {
      const video = document.createElement('video');
      video.style.cssText = 'position: fixed; inset: 0; width: 100%; transition: opacity ${FADE_SEC}s linear';
      video.src = ${JSON.stringify(`file://${film.path}`)};
      elements.append(video);
      return video;
    });
    await above.play();
    await new Promise((resolve) => setTimeout(resolve, 1000));
    await below.play();
    above.style.opacity = 0;
  })()`);
  const counted = Number(await output.evaluate(countFrames('#elements video')));
  // The next round needs the output visible again, and no leftover elements that a second div with
  // the same id would join.
  await output.evaluate(`
    document.querySelector('#elements').remove();
    document.querySelector('#output').hidden = false;`);
  return counted;
}

const slides: number[] = [];
const elements: number[] = [];
for (let round = 0; round < ROUNDS; round += 1) {
  slides.push(await crossfadeSlides());
  elements.push(await crossfadeElements());
}
await close();

console.log(`a crossfade presents ${median(slides)} frames, bare elements ${median(elements)}`);
console.log(`crossfade ratio ${(median(slides) / median(elements)).toFixed(3)}`);
