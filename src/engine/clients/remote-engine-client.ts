import type { PlaybackApiOf } from '../../shared/ipc/surfaces';
import { createEngineClient, type EngineClient, type EngineClientOptions } from './engine-client';
import { createSubscriptions } from './subscriptions';

export interface RemoteEngineClientOptions extends Omit<EngineClientOptions, 'role'> {
  readonly api: PlaybackApiOf<'output'>;
}

/** Binds the output window's engine to the session. While that window exists, it is what the room hears. */
export function createRemoteEngineClient(options: RemoteEngineClientOptions): EngineClient {
  const { engine, api, log } = options;
  const client = createEngineClient({ ...options, role: 'reporter' });
  const { on, end } = createSubscriptions(api, 'reporter', log);
  // Ahead of the state: a stop silences the room first.
  on('playback:volume-change', ({ volume }) => client.setVolume(volume));
  on('playback:key-tempo-change', ({ keyOffset, playbackRate }) => engine.applyKeyTempo(keyOffset, playbackRate));

  return {
    ...client,
    dispose() {
      end();
      client.dispose();
    },
  };
}
