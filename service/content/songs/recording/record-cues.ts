/*
 * Builds the cue track in memory as 16-bit samples, as long as the song, and writes it out without
 * a header. Clicks are computed here, calls are synthesised by ffmpeg, and both are added into the
 * same array at the sample where their beat falls.
 */
import { readFile, rm, writeFile } from 'node:fs/promises';
import { ffmpeg } from '../../programs';
import { CALL_SEC, CLICK_HERTZ, callsOf, clicksOf } from '../cues';
import type { Song } from '../score';
import { RATE } from './record-part';

const CLICK_SEC = 0.025;

/** The click and the spoken calls of a song, as raw sound of one channel. */
export async function recordCues(song: Song, path: string, signal: AbortSignal): Promise<void> {
  const track = new Int16Array(Math.round(song.seconds * RATE));
  const lay = (sound: Int16Array, beat: number) => {
    const from = Math.round(song.secondOf(beat) * RATE);
    // A sound that would run past the end of the track is cut there.
    for (const [at, value] of sound.subarray(0, track.length - from).entries())
      track[from + at] = (track[from + at] ?? 0) + value;
  };
  const tones = { low: clickOf(CLICK_HERTZ.low), high: clickOf(CLICK_HERTZ.high) };
  for (const { beat, tone } of clicksOf(song)) lay(tones[tone], beat);

  const calls = callsOf(song);
  // Each distinct word is spoken once, so no two parallel jobs write to the same temporary file.
  const words = [...new Set(calls.map(({ word }) => word))];
  const spoken = new Map(
    await Promise.all(words.map(async (word) => [word, await speak(word, `${path}.${word}`, signal)] as const)),
  );
  for (const { word, beat } of calls) lay(spoken.get(word) ?? new Int16Array(), beat);
  await writeFile(path, track);
}

function clickOf(hertz: number): Int16Array {
  const length = Math.round(CLICK_SEC * RATE);
  // At 48,000 samples a second the click has 1,200 samples; halfway through, its peak has fallen
  // from 9000 to 2250.
  return Int16Array.from(
    { length },
    (_, at) => 9000 * (1 - at / length) ** 2 * Math.sin((2 * Math.PI * hertz * at) / RATE),
  );
}

async function speak(word: string, path: string, signal: AbortSignal): Promise<Int16Array> {
  const voice = `flite=text='${word.replaceAll('-', ' ')}':voice=slt,atempo=1.2,volume=0.5,atrim=end=${CALL_SEC}`;
  await ffmpeg(['-f', 'lavfi', '-i', voice, '-ar', RATE, '-ac', 1, '-f', 's16le', path], signal);
  const bytes = await readFile(path);
  await rm(path);
  // Two bytes make one sample, hence half the length.
  return new Int16Array(bytes.buffer, bytes.byteOffset, bytes.length >> 1);
}
