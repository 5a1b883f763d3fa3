import { contract } from '../../../../shared/ipc';
import { recordOf } from '../../../../shared/values/json';
import { readId } from '../../../utils/read-id';
import type { ChannelRegistry } from '../../../utils/register';

/** The same channels, but that a playlist starts only once `ready` has settled for it. */
export function startingAfter(
  ipc: ChannelRegistry,
  ready: (playlistId: string | null) => Promise<void>,
): ChannelRegistry {
  return {
    ...ipc,
    handle(channel, answer) {
      if (channel !== contract.playback.start.channel) return ipc.handle(channel, answer);
      ipc.handle(channel, async (...args) => {
        await ready(readId(recordOf(args[0]).playlistId));
        return answer(...args);
      });
    },
  };
}
