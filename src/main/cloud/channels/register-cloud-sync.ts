/*
 * Connects the windows' cloud channels to the account's playlists. What a window sends is
 * unchecked, so each handler first reads the fields it needs and turns away an id it can't use
 * before `cloudSync` hears of it. Requests to the account run through `answered`, which makes a
 * rejection into a failure with a sentence for the customer and, for two causes, a code. Progress
 * takes another way: it is pushed to the windows while the request is still open.
 */
import { SESSION_EXPIRED_COPY } from '../../../shared/customer-copy/account';
import { networkSentence } from '../../../shared/customer-copy/network';
import { notSavedSentence } from '../../../shared/customer-copy/not-saved';
import { CLOUD_PLAYLISTS_COPY } from '../../../shared/customer-copy/playlists';
import { isDiskFull } from '../../../shared/files/disk-full';
import { contract } from '../../../shared/ipc';
import type { CloudFailure } from '../../../shared/ipc/cloud-sync';
import { type Log, reasonOf } from '../../../shared/log';
import { isConnectionCode, SERVICE_DOWN } from '../../../shared/network/failure-codes';
import { statusOfRejection } from '../../../shared/network/problem-detail';
import { choiceOf } from '../../../shared/values/choice';
import { recordOf, textOrNull } from '../../../shared/values/json';
import type { Push } from '../../utils/push-service';
import { idOf } from '../../utils/read-id';
import { type ChannelRegistry, register } from '../../utils/register';
import { lacksPermission } from '../account/describe-failure';
import type { TellProgress } from '../account/progress';
import type { CloudSync } from '../cloud-sync';

export interface CloudChannelPorts {
  readonly ipc: ChannelRegistry;
  readonly cloudSync: CloudSync;
  readonly push: Push;
  readonly log: Log;
}

/** The windows' way to the account's playlists. Every failure is an answer: thrown, it would lose what a new sign-in cures. */
export function registerCloudSyncNamespaces({ ipc, cloudSync, push, log }: CloudChannelPorts): void {
  register(ipc, contract.cloudSync, {
    async push(asked) {
      const { playlistId: id, replaces } = recordOf(asked);
      const playlistId = idOf(id);
      if (playlistId === '') return NO_PLAYLIST;
      const tell: TellProgress = (progress) => push('cloud:push-progress', progress);
      // Only a literal true replaces; any other value, such as 'true' or 1, counts as no.
      return answered(cloudSync.push(playlistId, tell, replaces === true));
    },
    async pull(asked) {
      const { mode, title, description } = recordOf(asked);
      const serverPlaylistId = serverIdIn(asked);
      if (serverPlaylistId === '') return NO_PLAYLIST;
      const wanted = {
        serverPlaylistId,
        mode: modeIn(mode),
        title: textOrNull(title),
        description: textOrNull(description),
      };
      return answered(cloudSync.pull(wanted, (progress) => push('cloud:pull-progress', progress)));
    },
    async list() {
      const answer = await answered(cloudSync.list());
      // Playlists come as an array, which has no `success` member, so its presence marks a
      // failure. That one gets an empty list, and the window finds `playlists` either way.
      return 'success' in answer ? { ...answer, playlists: [] } : { success: true, playlists: answer };
    },
    async delete(asked) {
      const serverId = serverIdIn(asked);
      if (serverId === '') return NO_PLAYLIST;
      // Whatever the removal resolves with is dropped; the window learns only that it went
      // through.
      return answered(cloudSync.remove(serverId).then(() => ({ success: true }) as const));
    },
    findLocal(asked) {
      const serverId = serverIdIn(asked);
      return serverId === '' ? null : cloudSync.findLocal(serverId);
    },
    listStubs() {
      try {
        return cloudSync.listStubs();
      } catch (failure) {
        // Here a failure is told to the log alone, and the window gets an empty list.
        log.warn('cloud.stubs.list-failed', { error: reasonOf(failure) });
        return [];
      }
    },
    removeStub(asked) {
      // Only a missing id is refused here. An empty one, or one of dots alone, goes on as '' and
      // gets its reason from `removeStub`.
      if (recordOf(asked).serverPlaylistId === undefined) return NO_PLAYLIST;
      try {
        const reason = cloudSync.removeStub(serverIdIn(asked));
        return reason ? { success: false, reason } : { success: true };
      } catch (failure) {
        const error = reasonOf(failure);
        log.warn('cloud.stubs.remove-failed', { error });
        return { success: false, error };
      }
    },
  });
}

const NO_PLAYLIST = { success: false, error: 'No playlist' } as const;

/** It becomes a part of an address, where dots alone would lead elsewhere. */
function serverIdIn(asked: unknown): string {
  const serverId = idOf(recordOf(asked).serverPlaylistId);
  // Encoding an id for a path escapes slashes but leaves dots as they are, so '..' would still
  // mean the folder above. '../files' passes, since its slash is escaped later.
  return /^\.+$/.test(serverId) ? '' : serverId;
}

const modeIn = choiceOf(['new', 'replace', 'duplicate'], 'new');

async function answered<Answer>(work: Promise<Answer>): Promise<Answer | CloudFailure> {
  try {
    // The await has to stay inside the try: were the promise returned as it is, its rejection
    // would pass by the catch.
    return await work;
  } catch (failure) {
    const refused = { success: false, error: wordsFor(failure) } as const;
    // The code tells a window that a new sign-in can help, so it depends on the status 403 and not
    // on the wording.
    if (lacksPermission(failure)) return { ...refused, code: 'insufficient_scope' };
    return isDiskFull(failure) ? { ...refused, code: 'disk-full' } : refused;
  }
}

/**
 * The order decides: a lost connection is known by its code, and an expired session must be caught
 * before the status is read, since it may carry 401 as well and would then pass for a service that
 * is down.
 */
function wordsFor(failure: unknown): string {
  const { code } = recordOf(failure);
  if (isConnectionCode(code)) return CLOUD_PLAYLISTS_COPY.noConnection;
  if (code === 'session-expired') return SESSION_EXPIRED_COPY.prompt;
  // Without a status this is 0, which keeps the failure's own reason. So 503 becomes
  // `SERVICE_DOWN`, while 409 keeps its message.
  const status = statusOfRejection(failure) ?? 0;
  // A token that is refused has been renewed, unless the service couldn't.
  const reason = status === 401 || status >= 500 ? SERVICE_DOWN : reasonOf(failure);
  // A reason for which there is no network sentence falls through to the second wording, which is
  // also where a full disk gets its words.
  return networkSentence(reason) ?? notSavedSentence(failure, reason);
}
