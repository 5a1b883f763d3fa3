import { READY_TIMEOUT_MS, type StretcherAnswer } from '../../pitch/rubber-band/watch-stretcher';
import type { KeyShiftWork } from './key-shift-worker';
import workerUrl from './key-shift-worker?worker&url';

/** The threads that shift, for the audio thread has no time for it. */
export interface ShiftWorkers {
  end(): void;
}

/** Two could carry sixteen channels; four leave each of them time to be late in. */
const CHANNELS_PER_WORKER = 4;

/** Rejects with the reason when one of them can't shift; told later, that is a death, after which they are silent. */
export async function startShiftWorkers(
  work: Omit<KeyShiftWork, 'voices'>,
  died: (reason: string) => void,
): Promise<ShiftWorkers> {
  const { voices: channels } = work.rings;
  const workerOf = (voice: number) => Math.floor((channels[voice]?.[0] ?? 0) / CHANNELS_PER_WORKER);
  const workers = Array.from({ length: workerOf(channels.length - 1) + 1 }, (_, index) => ({
    worker: new Worker(workerUrl, { type: 'module' }),
    voices: [...channels.keys()].filter((voice) => workerOf(voice) === index),
  }));
  const end = () => {
    for (const { worker } of workers) worker.terminate();
  };

  try {
    await new Promise<void>((resolve, reject) => {
      let waiting = workers.length;
      let fail = (reason: string) => reject(new Error(reason));
      const timer = setTimeout(() => fail(`no ready within ${READY_TIMEOUT_MS} ms`), READY_TIMEOUT_MS);
      for (const { worker, voices } of workers) {
        worker.onerror = ({ message }) => fail(message || 'a worker failed');
        worker.onmessage = ({ data: answer }: MessageEvent<StretcherAnswer>) => {
          if (answer.type === 'failed') {
            fail(answer.reason);
            return;
          }
          waiting -= 1;
          if (waiting > 0) return;
          clearTimeout(timer);
          fail = died;
          resolve();
        };
        worker.postMessage({ ...work, voices } satisfies KeyShiftWork);
      }
    });
  } catch (failure) {
    end();
    throw failure;
  }
  return { end };
}
