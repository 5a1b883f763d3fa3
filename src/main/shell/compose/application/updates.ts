/*
 * Creates the update manager, claims its channels for the windows and returns it for the other
 * modules. The list of versions and the feed of releases both lie under the brand's update space.
 */
import { release } from 'node:os';
import { siteSpaces } from '../../../../shared/tenant/config';
import { timers } from '../../../host/timers';
import { registerUpdateNamespaces } from '../../../updates/register-updates';
import { createUpdateManager, type UpdateManager } from '../../../updates/update-manager';
import { createVersionList } from '../../../updates/version-list';
import type { HttpRequest } from '../../../utils/http';
import type { Launch } from './launch';

/** Newer versions of this application: whether there are any, and whether the service still talks to this one. */
export function composeUpdates(launch: Launch, request: HttpRequest, isServiceActive: () => boolean): UpdateManager {
  const { shell, host, tenant, controller, channels, settings, isMac, appVersion, log } = launch;
  const space = siteSpaces(tenant).update;
  // The system's version keeps its leading numbers: a release of "6.8.0-45-generic" becomes
  // "6.8.0", and one without leading digits is passed on whole. An unpackaged run gets no updater.
  const updates = createUpdateManager({
    currentVersion: appVersion(),
    platform: host.process.platform,
    // A distribution's own suffix is no part of the version.
    osVersion: /^\d+(\.\d+)*/.exec(release())?.[0] ?? release(),
    versions: createVersionList({ request, address: `${space}/updates.json`, settings, log }),
    releases: shell.app.isPackaged ? shell.updater : null,
    feedUrl: `${space}/releases`,
    // On a Mac the path decides: "/Applications/Player.app" passes, a copy started from
    // "/Volumes/Player" does not. Other platforms pass regardless.
    canUpdateInPlace: () => !isMac || shell.app.appPath.includes('/Applications/'),
    settings,
    isServiceActive,
    push: (state) => controller.push('update:state-changed', state),
    now: Date.now,
    every: timers.every,
    log,
  });
  registerUpdateNamespaces(channels.ipc, updates);
  return updates;
}
