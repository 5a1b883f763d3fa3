import { blendSeam, padLoop } from '../pads/voice/pad-loop';
import { createPadVoice } from '../pads/voice/pad-voice';
import { decodedFile } from '../pads/voice/sound-file';
import { swellIn } from '../pads/voice/swell';

const RATE = 48_000;

/** Plays a pad for longer than its file lasts; answers the first frame that isn't as the looped file has it. */
export async function loopPad(url: string, seconds: number) {
  const context = new OfflineAudioContext(1, seconds * RATE, RATE);
  const voice = createPadVoice(context, context.destination, null);
  const early = voice.begin(url, 1, 0.3);
  const unread = [await voice.load('/none.wav'), await voice.load(url)];
  // In a graph that stands still, the pad is at its full level at once.
  const begun = voice.begin(url, 1, 0.3);
  const heard = (await context.startRendering()).getChannelData(0);

  const file = (await decodedFile(context, url)).getChannelData(0);
  const { start, end, fade } = padLoop(file.length, RATE);
  blendSeam(file, { start, end, fade });
  const expected = (frame: number) => file[frame < end ? frame : start + ((frame - end) % (end - start))];
  return {
    early,
    unread,
    begun,
    laps: heard.length / end,
    wrongAt: heard.findIndex((sample, at) => sample !== expected(at)),
  };
}

/** Plays a pad an octave higher; answers the first frame that isn't every other one of the file. */
export async function octavePad(url: string) {
  const context = new OfflineAudioContext(1, RATE, RATE);
  const voice = createPadVoice(context, context.destination, null);
  await voice.load(url);
  voice.transpose(12);
  voice.begin(url, 1, 0.3);
  const heard = (await context.startRendering()).getChannelData(0);
  const file = (await decodedFile(context, url)).getChannelData(0);
  return heard.findIndex((sample, at) => sample !== file[2 * at]);
}

/** A pad that comes in, goes and comes back before it is gone, and then ends; with a swell that is already under way. */
export async function playPad(url: string) {
  const context = new AudioContext({ sampleRate: RATE });
  const voice = createPadVoice(context, context.destination, swellIn(context, url));
  const reading = voice.swell.start(0);
  await voice.load(url);
  await swellIn(context, url);
  const swells = [reading, voice.swell.start(-1), voice.swell.start(-1000)];
  voice.begin(url, 1, 0.1);
  voice.fall(0.1);
  voice.rise(0.1);
  const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  await wait(300);
  const sounding = [voice.isSounding];
  voice.fall(0.1);
  await wait(300);
  sounding.push(voice.isSounding);
  voice.close();
  await context.close();
  return { swells, sounding };
}
