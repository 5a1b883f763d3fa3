import { rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { ffmpeg } from '../../programs';
import type { Song } from '../score';
import { type Card, cardsOf } from './cards';
import { cardFile, EMPTY_CARD } from './draw-cards';

export interface SongFilm {
  readonly song: Song;
  /** The folder of its drawn words. */
  readonly cards: string;
  readonly sound: string;
  /** A film that comes round, or a colour. */
  readonly behind: { readonly film: string } | { readonly colour: string };
  /** Seconds of the recording. */
  readonly from: number;
  readonly seconds: number;
  readonly height: number;
}

/** Shows a song's words in time over a background. */
export async function makeSongFilm(film: SongFilm, path: string, signal: AbortSignal): Promise<void> {
  const { song, cards, sound, behind, from, seconds, height } = film;
  const list = `${path}.txt`;
  const size = `${(height * 16) / 9}:${height}`;
  const background =
    'film' in behind
      ? ['-stream_loop', -1, '-i', behind.film]
      : ['-f', 'lavfi', '-i', `color=${behind.colour}:s=${size.replace(':', 'x')}:r=30`];
  const picture = `[0]scale=${size}[back];[1]scale=${size}[words];[back][words]overlay[shown]`;
  const h264 = ['-c:v', 'libx264', '-preset', 'veryfast', '-crf', 24, '-pix_fmt', 'yuv420p'];
  const aac = ['-c:a', 'aac', '-b:a', '160k', '-movflags', '+faststart', '-f', 'mp4'];
  await writeFile(list, cardList(cardsOf(song), resolve(cards), from, seconds));
  await ffmpeg(
    [
      ...background,
      ...['-f', 'concat', '-safe', 0, '-i', list],
      ...['-ss', from, '-i', sound],
      ...['-filter_complex', picture, '-map', '[shown]', '-map', '2:a', '-t', seconds],
      ...[...h264, ...aac, path],
    ],
    signal,
  );
  await rm(list);
}

/** Each card for its time, and the empty one in between. */
function cardList(cards: readonly Card[], folder: string, from: number, seconds: number): string {
  const entries: string[] = [];
  let now = from;
  const show = (file: string, until: number) => {
    if (until <= now) return;
    entries.push(`file '${join(folder, file)}'`, `duration ${(until - now).toFixed(3)}`);
    now = until;
  };
  for (const [at, card] of cards.entries()) {
    show(EMPTY_CARD, Math.min(card.from, from + seconds));
    show(cardFile(at), Math.min(card.to, from + seconds));
  }
  show(EMPTY_CARD, from + seconds);
  // The last picture of a list gets its time only when another follows.
  return ['ffconcat version 1.0', ...entries, `file '${join(folder, EMPTY_CARD)}'`].join('\n');
}
