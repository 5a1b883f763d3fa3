import { rm } from 'node:fs/promises';
import type { StockItem } from '../../catalogue/content';
import { PUBLISHED_AT, poster } from '../pictures/assets';
import { ffmpeg } from '../programs';
import { BAND } from '../songs/playing/band';
import { limit, record } from '../songs/recording/record-part';
import { AAC } from '../songs/recording/record-song';
import { PAD_KEYS } from './keys';

const SECONDS = 64;
/** The sound needs some time to open, and isn't faded before it is cut. */
const LEAD_IN_SEC = 6;

/** A chord without a third that stands for a minute and comes round, in each key. */
export const pads: readonly StockItem[] = PAD_KEYS.map((key, at) => ({
  id: `pad-${key.toLowerCase().replace('#', '-sharp')}`,
  title: `Warm Pad in ${key}`,
  filename: `warm-pad-${key.toLowerCase().replace('#', '-sharp')}.m4a`,
  type: 'audio',
  seconds: SECONDS,
  key,
  poster: poster('arches'),
  updatedAt: PUBLISHED_AT,
  make: (path, _, signal) => recordPad(at, path, signal),
}));

async function recordPad(pitchClass: number, path: string, signal: AbortSignal): Promise<void> {
  const seconds = LEAD_IN_SEC + SECONDS + 2;
  const low = 36 + (pitchClass > 7 ? pitchClass - 12 : pitchClass);
  const notes = [0, 12, 19, 24, 31].map((step) => ({ pitch: low + step, start: 0, end: seconds, velocity: 90 }));
  const player = {
    ...BAND.pad,
    sound: [
      [89, 110],
      [48, 60],
    ],
  };
  const open = `${path}.wav`;
  await record({ player, notes, moves: [] }, { level: 14, seconds }, open, signal);
  await ffmpeg(['-ss', LEAD_IN_SEC, '-t', SECONDS, '-i', open, '-af', limit(0.7), ...AAC, path], signal);
  await rm(open);
}
