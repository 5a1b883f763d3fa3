import type { Log } from '../../../../shared/log';
import type { Emitter } from '../players/emitter';
import type { EachFrame } from '../stack/each-frame';
import type { EngineEvents } from './engine-events';
import type { SongUpNow } from './song-up-now';
import type { StagedPlayer, StageState } from './stage-state';
import type { BuiltPlayer } from './upcoming-players';

/** Passes on what the players on stage say, and the clock of the current one. */
export interface PlayerReports {
  /** From now on the player is heard, under the occupancy that it is shown for. */
  follow(built: BuiltPlayer, occupancyId: string): StagedPlayer;
  /** The transport plays: the clock is told on every display frame. */
  startClock(): void;
  stopClock(): void;
}

export interface PlayerReportsOptions {
  readonly state: StageState;
  readonly eachFrame: EachFrame;
  readonly emit: Emitter<EngineEvents>['emit'];
  readonly song: Pick<SongUpNow, 'say'>;
  readonly log: Log;
}

export function createPlayerReports({ state, eachFrame, emit, song, log }: PlayerReportsOptions): PlayerReports {
  let stopFrames: (() => void) | null = null;

  function stopClock() {
    stopFrames?.();
    stopFrames = null;
  }

  return {
    follow(built, occupancyId) {
      const { player } = built;
      const slideId = built.slide.id;
      const stamp = { occupancyId, slideId };
      const unsubscribers = [
        player.on('ended', () => {
          // The leaving slide of a crossfade may end while the transport plays on with the next one.
          if (!state.incoming || state.incoming.player === player) {
            state.playedOut = state.playing;
            state.playing = false;
            stopClock();
            song.say();
          }
          emit('media-ended', stamp);
        }),
        player.on('error', (message) => {
          log.error('engine.media.error', { ...stamp, message, ...player.describeFailure?.() });
          emit('media-error', { ...stamp, message });
        }),
        player.on('stalled', (buffering) => emit('media-stall', { ...stamp, buffering })),
      ];
      return {
        ...built,
        ...stamp,
        leave() {
          for (const unsubscribe of unsubscribers) unsubscribe();
        },
      };
    },
    startClock() {
      stopFrames ??= eachFrame(() => {
        if (state.current) {
          const { player, occupancyId, slideId } = state.current;
          emit('media-time', { occupancyId, slideId, ...player.time() });
          song.say();
        }
        return true;
      });
    },
    stopClock,
  };
}
