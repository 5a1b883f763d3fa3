import { createRecordingLog } from '../../../shared/testing/recording-log';
import { holdDevice } from '../hold-device';

/** A video whose sound goes into a graph that outlives its device. */
export async function playFilm() {
  const context = new AudioContext();
  const log = createRecordingLog();
  holdDevice(context, log);
  const film = document.createElement('video');
  film.src = '/film.mp4';
  context.createMediaElementSource(film).connect(context.destination);
  await film.play();
  return { film, said: () => log.lines.map(({ name }) => name) };
}
