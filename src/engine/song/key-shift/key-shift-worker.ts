import { reasonOf } from '../../../shared/log';
import { rubberBandStretcher, type Stretcher } from '../../pitch/rubber-band/stretcher';
import type { StretcherAnswer } from '../../pitch/rubber-band/watch-stretcher';
import { silence } from '../planes';
import { BLOCK, openRings, type SharedRings, WRITTEN } from './shared-rings';
import { createVoice } from './voice';

/** What a worker of the key stage is sent. It answers when it is ready, or why it can't go on. */
export interface KeyShiftWork {
  readonly library: WebAssembly.Module;
  readonly rings: SharedRings;
  readonly sampleRate: number;
  /** The voices that are this worker's. */
  readonly voices: readonly number[];
}

/** About half a second of sound: until the browser has compiled it for speed, the library takes four times as long. */
const WARM_UP_BLOCKS = 50;

const answer = (told: StretcherAnswer) => self.postMessage(told);

self.onmessage = ({ data }: MessageEvent<KeyShiftWork>) =>
  work(data).catch((failure: unknown) => answer({ type: 'failed', reason: reasonOf(failure) }));

/** Never returns: the page ends the worker. */
async function work({ library, rings: shared, sampleRate, voices }: KeyShiftWork): Promise<never> {
  const rings = openRings(shared);
  const stretcherOf = (voice: number) => rubberBandStretcher(library, sampleRate, rings.voices[voice]?.length ?? 1);
  const stretchers = await Promise.all(voices.map(stretcherOf));
  const mine = stretchers.map((stretcher, index) => createVoice(rings, voices[index] ?? 0, stretcher));
  answer({ type: 'ready' });
  // Nobody waits for this: the song is still being opened.
  if (stretchers[0]) warmUp(stretchers[0]);

  for (;;) {
    const written = Atomics.load(rings.head, WRITTEN);
    let busy = false;
    for (const voice of mine) busy = voice.step() || busy;
    if (!busy) Atomics.wait(rings.head, WRITTEN, written);
  }
}

function warmUp({ setPitchScale, process, retrieve }: Stretcher) {
  const noise = silence(2, BLOCK).map((plane) => plane.map(() => Math.random() - 0.5));
  setPitchScale(1.06);
  for (let block = 0; block < WARM_UP_BLOCKS; block += 1) {
    process(noise, BLOCK);
    retrieve(noise, BLOCK);
  }
}
