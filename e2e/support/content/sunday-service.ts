/*
 * Plans a service of seven parts whose colours and tones are known beforehand, so that a recording
 * of the room can be compared with it. The `media` table says what to make; `makeServiceMedia`
 * turns it into files, and `storeService` builds a playlist from them and answers what belongs to
 * which slide id. The files come first because making them is asynchronous, while `storeService`
 * runs through without waiting and so fits into a database transaction.
 */
import { join } from 'node:path';
import type { Repositories } from '../../../src/main/shell/compose/application/repositories';
import { addOwnMedia, type OwnMedia, readOwnMedia } from './own-media';
import { makeRoadMedia } from './road-media';

const red = '#ff0000';
const ocean = '#205ca0';
const green = '#00ff00';
const blue = '#0000ff';
const yellow = '#ffff00';
const magenta = '#ff00ff';
const cyan = '#00ffff';
const orange = '#ffa000';
const white = '#ffffff';

export const SERVICE_COLOURS = [red, ocean, green, blue, yellow, magenta, cyan, orange, white];

/**
 * Where a file has two colours, each takes half of its time: `film.mp4` is green for 2.5 seconds,
 * then blue for 2.5.
 */
const media = {
  'picture.png': { colours: [red] },
  'film.mp4': { colours: [green, blue], hertz: 400, seconds: 5 },
  'loop.mp4': { colours: [yellow, magenta], hertz: 1000, seconds: 2 },
  'bed.m4a': { hertz: 550, seconds: 20 },
  'first.png': { colours: [cyan] },
  'second.png': { colours: [orange] },
  'slideshow.mp3': { hertz: 700, seconds: 20 },
  'music.mp3': { hertz: 850, seconds: 4 },
  'encore.mp4': { colours: [cyan], hertz: 250, seconds: 3 },
} as const;
type MediaName = keyof typeof media;

/**
 * Every `hertz` of the table above, so a sound from the wrong file is recognised as such.
 */
export const SERVICE_TONES = [250, 400, 550, 700, 850, 1000];

/** A slide, or a whole slideshow, with what is to be seen and heard of it while it has the stage to itself. */
export interface ServicePart {
  /**
   * For a slideshow this is the id of the group, not of one of its pictures.
   */
  readonly slideId: string;
  readonly colours: readonly string[];
  /**
   * Null for a part that is silent.
   */
  readonly hertz: number | null;
}

/**
 * A file that `readOwnMedia` gives nothing for is left out of the map; `storeService` then stores
 * null as its id.
 */
export async function makeServiceMedia(folder: string): Promise<ReadonlyMap<string, OwnMedia>> {
  const made = new Map<string, OwnMedia>();
  for (const [name, what] of Object.entries(media)) {
    const path = join(folder, name);
    await makeRoadMedia(path, what);
    const file = await readOwnMedia(path);
    if (file) made.set(name, file);
  }
  return made;
}

/** Each sound crosses into the next; to the last one, the service cuts. */
export function storeService(
  repositories: Repositories,
  files: ReadonlyMap<string, OwnMedia>,
): { playlistId: string; parts: readonly ServicePart[] } {
  const { playlists } = repositories;
  const { id: playlistId } = playlists.create({ title: 'Sunday' });
  const idOf = (name: MediaName) => {
    const file = files.get(name);
    return file ? addOwnMedia(repositories, file) : null;
  };
  const sound = (name: MediaName) => ({ source: 'file', file_id: idOf(name) });
  const picture = (name: MediaName) => ({ kind: 'image', file_id: idOf(name) });
  const add = (layers: object) => playlists.addSlide({ playlistId, layers: { v: 1, ...layers } }).id;

  // Two seconds are enough for a test that leaves out 800 ms at both ends: 400 ms remain to be
  // looked at.
  const timing = { policy: 'fixed', seconds: 2 };
  const text = { text_content: 'Welcome', text_font_size: 200, text_font_color: white };
  const still = add({ visual: picture('picture.png'), timing });
  const words = add({ visual: { kind: 'color', color: ocean }, text, timing });
  const film = playlists.addSlide({ playlistId, fileId: idOf('film.mp4') }).id;
  // The two-second film has to repeat to fill five seconds. Its own tone is 1000 Hz, but the part
  // is expected to sound mainly of the bed's 550.
  const loop = add({
    visual: { kind: 'video', file_id: idOf('loop.mp4') },
    audio: { primary: { source: 'visual' }, background: sound('bed.m4a') },
    timing: { policy: 'loop', seconds: 5 },
  });
  // Two pictures of three seconds make about six, so the 20 seconds of `slideshow.mp3` don't run
  // out before them.
  const rotation = { each_seconds: 3, crossfade_seconds: 0.5, end_mode: 'once', total_seconds: null };
  const slideshow = playlists.addGroupSlide({ playlistId, rotation, bed: sound('slideshow.mp3') }).id;
  for (const name of ['first.png', 'second.png'] as const) {
    playlists.addSlide({ playlistId, groupId: slideshow, fileId: idOf(name) });
  }
  const music = add({ visual: { kind: 'color', color: white }, audio: { primary: sound('music.mp3') } });
  const encore = playlists.addSlide({ playlistId, fileId: idOf('encore.mp4') }).id;
  // The music slide isn't in this list, which is what makes the change to the encore a cut.
  for (const fromSlideId of [film, loop, slideshow]) {
    playlists.setTransition({ playlistId, fromSlideId, type: 'crossfade', overlapDurationSeconds: 1 });
  }
  // In the order of playing; the whole-road test takes the slide with the words by its index, 1.
  // Its white letters aren't listed, as colours are looked for at the upper edge.
  return {
    playlistId,
    parts: [
      { slideId: still, colours: [red], hertz: null },
      { slideId: words, colours: [ocean], hertz: null },
      { slideId: film, colours: [green, blue], hertz: 400 },
      { slideId: loop, colours: [yellow, magenta], hertz: 550 },
      { slideId: slideshow, colours: [cyan, orange], hertz: 700 },
      { slideId: music, colours: [white], hertz: 850 },
      { slideId: encore, colours: [cyan], hertz: 250 },
    ],
  };
}
