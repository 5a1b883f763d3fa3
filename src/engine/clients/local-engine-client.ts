import { createEngineClient, type EngineClient, type EngineClientOptions } from './engine-client';
import { followOutput } from './mirror/follow-output';
import { createSubscriptions } from './subscriptions';

/**
 * Binds the controller's engine to the session. It is what the room hears while no output window is open, and a muted copy
 * of the output otherwise.
 */
export interface LocalEngineClient extends EngineClient {
  /** While the window is hidden, its copy is left alone. */
  suspendFollow(): void;
  resumeFollow(): void;
}

export interface LocalEngineClientOptions extends EngineClientOptions {
  /** A stage on which nothing moves has nothing to keep in step. */
  readonly followOutput?: boolean;
  readonly now?: () => number;
}

export function createLocalEngineClient(options: LocalEngineClientOptions): LocalEngineClient {
  const { engine, api, role, log, now = () => performance.now() } = options;
  const client = createEngineClient(options);
  const subscriptions = createSubscriptions(api, role, log);
  const follows = role === 'mirror' && (options.followOutput ?? true);
  const follower = follows ? followOutput(subscriptions, engine, log, now) : null;

  subscriptions.on('playback:key-tempo-change', ({ keyOffset, playbackRate }) => {
    if (role === 'reporter') {
      engine.applyKeyTempo(keyOffset, playbackRate);
    } else {
      // Nobody hears it: the chords take the key, and the sound is spared the work.
      engine.setPlaybackRate(playbackRate);
      engine.setLyricKey(keyOffset);
    }
  });

  return {
    ...client,
    suspendFollow: () => follower?.suspend(now()),
    resumeFollow: () => follower?.resume(now()),
    dispose() {
      follower?.dispose();
      subscriptions.end();
      client.dispose();
    },
  };
}
