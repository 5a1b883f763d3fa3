/*
 * Wires sign-in, sign-out and the default playlists together and claims three groups of channels
 * for them. The session end gets two sets of ports: teardown stops playback and its reporting, and
 * wipe drops what the account left in playlists, downloads, caches and tables. The auth handlers
 * receive that session end and the default playlists beside the online module, so a window's call
 * reaches them through the registered contract.
 */
import { contract } from '../../../shared/ipc';
import { createAuthHandlers } from '../../auth/channels/auth-handlers';
import { createDefaultPlaylists } from '../../auth/included/default-playlists';
import { createSessionEnd } from '../../auth/sign-out/session-end';
import { clearAccountData } from '../../db/clear-account-data';
import { register } from '../../utils/register';
import type { Launch } from './application/launch';
import type { HeldLibrary } from './library/downloads';
import type { ComposedPlayback } from './playback/playback';
import type { ComposedCloud } from './playlists/cloud';

/** Signing in and out, as the windows ask for it, with all that goes when a customer leaves. */
export function composeAccount(
  { channels, controller, settingsFile, appVersion, openExternal, log }: Launch,
  areas: HeldLibrary & { readonly playback: ComposedPlayback; readonly cloud: ComposedCloud },
): void {
  const { online, downloads, playback, cloud } = areas;
  const { playlists } = areas.repositories;
  const { session } = online;

  const defaultPlaylists = createDefaultPlaylists({
    fetchDocument: () => online.readSiteFile('included-playlists.json'),
    installedIds: playlists.getInstalledDefaultIds,
    add: ({ defaultId, name, data }, title) =>
      cloud.applyPayload({ name, data }, { mode: 'duplicate', title, defaultId }),
    appVersion,
    fillDetails: cloud.included.fill,
    detailsLanded: (playlistId) => controller.push('defaults:details-landed', { playlistId }),
    log,
  });

  const sessionEnd = createSessionEnd({
    teardown: {
      stopPlayback: playback.stop,
      flushReports: playback.flushReports,
      stopReportTimer: playback.stopReporting,
    },
    wipe: {
      // Both start at once and are awaited together. If one rejects, the whole rejects, while the
      // other still runs on.
      endIncludedPlaylists: () => Promise.all([cloud.leave(), defaultPlaylists.end()]),
      deleteAllDownloads: downloads.manager.deleteAllDownloads,
      clearServiceMusicCache: areas.serviceMusic.clear,
      clearImageCaches: areas.pictures.clearAll,
      // Two memories go in one step, so that neither keeps answers that were given for the account
      // that has ended.
      forgetItemChecks() {
        downloads.forgetItemChecks();
        downloads.access.clearAccessCache();
      },
      clearTables: () => clearAccountData(areas.database.db),
    },
    session,
    settings: settingsFile,
    log,
  });

  // The spread comes first, so the entries named below win where online carries one of the same
  // name.
  const handlers = createAuthHandlers({
    ...online,
    sessionEnd,
    defaultPlaylists,
    getDeviceId: session.getDeviceId,
    openExternal,
    log,
  });
  register(channels.ipc, contract.auth, handlers.auth);
  register(channels.ipc, contract.api, handlers.api);
  register(channels.ipc, contract.defaults, handlers.defaults);
}
