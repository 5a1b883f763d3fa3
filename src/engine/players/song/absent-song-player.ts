import { createPlayerEmitter } from '../emitter';
import type { SlidePlayer } from '../protocol';
import { NOT_DOWNLOADED } from './sentences';

/** Takes the place of a song that isn't on this computer, and tells the operator at every Play. */
export function createAbsentSongPlayer(durationSec: number | undefined): SlidePlayer {
  const emitter = createPlayerEmitter();
  const nothing = () => undefined;
  return {
    prepare: async () => undefined,
    preload: async () => undefined,
    async start() {
      emitter.emit('error', NOT_DOWNLOADED);
    },
    pause: nothing,
    resume: nothing,
    seek: async () => undefined,
    stop: nothing,
    teardown: emitter.clear,
    time: () => ({ kind: 'plan', currentSec: 0, durationSec: durationSec || Number.POSITIVE_INFINITY }),
    on: emitter.on,
  };
}
