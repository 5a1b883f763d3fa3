import type { Log } from '../../shared/log';
import type { Emitter } from '../players/emitter';
import type { EngineEvents } from './engine-events';
import type { SongUpNow } from './operator/song-up-now';
import type { StagedPlayer, StageState } from './stage-state';
import type { Transport } from './transport';
import type { BuiltPlayer } from './upcoming-players';

/** Passes on what the players on stage say. */
export interface PlayerReports {
  /** From now on the player is heard, under the occupancy that it is shown for. */
  follow(built: BuiltPlayer, occupancyId: string): StagedPlayer;
}

export interface PlayerReportsOptions {
  readonly state: StageState;
  readonly transport: Pick<Transport, 'playOut'>;
  readonly emit: Emitter<EngineEvents>['emit'];
  readonly song: Pick<SongUpNow, 'say'>;
  readonly log: Log;
}

export function createPlayerReports({ state, transport, emit, song, log }: PlayerReportsOptions): PlayerReports {
  return {
    follow(built, occupancyId) {
      const { player } = built;
      const slideId = built.slide.id;
      const stamp = { occupancyId, slideId };
      const unsubscribers = [
        player.on('ended', () => {
          // The leaving slide of a crossfade may end while the transport plays on with the next one.
          if (!state.incoming || state.incoming.player === player) {
            transport.playOut();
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
  };
}
