import type { EachFrame } from '../media/each-frame';
import type { Emitter } from '../players/emitter';
import type { EngineEvents } from './engine-events';
import type { SongUpNow } from './operator/song-up-now';
import type { StageState } from './stage-state';

/** Whether the engine plays; while it does, the time of the current slide is told on every display frame. */
export interface Transport {
  readonly isPlaying: boolean;
  /** It stopped because a slide had ended, not because anybody stopped it. */
  readonly hasPlayedOut: boolean;
  play(): void;
  rest(): void;
  /** The slide that it played has ended. */
  playOut(): void;
  /** No time is told until the next `play`. */
  stopClock(): void;
}

export interface TransportOptions {
  readonly state: StageState;
  readonly eachFrame: EachFrame;
  readonly emit: Emitter<EngineEvents>['emit'];
  readonly song: Pick<SongUpNow, 'say'>;
}

export function createTransport({ state, eachFrame, emit, song }: TransportOptions): Transport {
  let phase: 'resting' | 'playing' | 'played-out' = 'resting';
  let stopFrames: (() => void) | null = null;

  function tellTime() {
    if (state.current) {
      const { player, occupancyId, slideId } = state.current;
      emit('media-time', { occupancyId, slideId, ...player.time() });
      song.say();
    }
    return true;
  }

  function stopClock() {
    stopFrames?.();
    stopFrames = null;
  }

  return {
    get isPlaying() {
      return phase === 'playing';
    },
    get hasPlayedOut() {
      return phase === 'played-out';
    },
    play() {
      phase = 'playing';
      stopFrames ??= eachFrame(tellTime);
    },
    rest() {
      phase = 'resting';
      stopClock();
    },
    playOut() {
      phase = phase === 'playing' ? 'played-out' : 'resting';
      stopClock();
    },
    stopClock,
  };
}
