/*
 * Puts the upload of the logs together and opens two ways to it: the diagnostics channels, and the
 * support requests that are returned to the caller. Both share one upload, so they send the same
 * facts with the same headers. The system diagnostics stand apart and are started later, when the
 * modules have been built.
 */
import { randomUUID } from 'node:crypto';
import os from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import { registerDiagnostics } from '../../../diagnostics/register-diagnostics';
import { logStartupLine } from '../../../diagnostics/system/startup-line';
import { logSystemEvents } from '../../../diagnostics/system/system-events';
import { createSupportRequests, type SupportRequests } from '../../../diagnostics/upload/support-requests';
import { createDiagnosticsUpload } from '../../../diagnostics/upload/upload-diagnostics';
import { createGatheringDisk } from '../../../host/disk/forgiving-ports';
import type { UpdateManager } from '../../../updates/update-manager';
import type { HttpRequest } from '../../../utils/http';
import type { Launch } from './launch';
import type { Online } from './online';

/** The logs on their way to support, when the customer writes or support asks. */
export function composeDiagnostics(
  { host, channels, controller, logWriter, tenant, appVersion, log }: Launch,
  { session, authManager, apiBase, account }: Online,
  request: HttpRequest,
  updates: Pick<UpdateManager, 'isUpdateRequired'>,
): SupportRequests {
  const upload = createDiagnosticsUpload({
    folder: logWriter.getLogsPath(),
    now: Date.now,
    disk: createGatheringDisk(),
    request,
    // The base is asked for at each upload. One trailing slash is cut, so a base ending in api/
    // gives api/v2/me/player/diagnostics; of two slashes, one would stay.
    address: () => `${apiBase().replace(/\/$/, '')}/v2/me/player/diagnostics`,
    async headers() {
      // What can't be renewed is sent as it is: support wants the logs of a broken session above all.
      await authManager.ensureValidToken().catch(() => undefined);
      // Read after the attempt to renew, so a renewed token is the one that goes out. With null,
      // the condition is false and spreading it adds nothing: the device id is sent alone.
      const token = authManager.storedAccessToken();
      return { 'X-Device-Id': session.getDeviceId(), ...(token !== null && { Authorization: `Bearer ${token}` }) };
    },
    brand: tenant.auth.urlScheme,
    facts: { app_version: appVersion(), platform: host.process.platform, arch: process.arch },
    newId: randomUUID,
    log,
  });
  registerDiagnostics(channels.ipc, upload, controller.push);

  return createSupportRequests({
    // Checked at each call, since a sign-out or a required update can come at any time while the
    // application runs.
    maySend: () => authManager.isAuthenticated() && !updates.isUpdateRequired(),
    upload,
    // The path is the same for every request, so the id in the body tells which one is to be
    // cleared.
    clear: (requestId) =>
      account.request('/diagnostics/request', { method: 'DELETE', body: { request_id: requestId } }),
    now: Date.now,
    log,
  });
}

/** Tells the field log which computer this is, and what it does under the application. */
export function startSystemDiagnostics({ shell, host, gpuGuard, appVersion, log }: Launch): void {
  const { app, power } = shell;
  logSystemEvents({ platform: host.process.platform, power, app, process: host.process, log });
  void logStartupLine({
    system: os,
    appVersion: appVersion(),
    isAccelerationOff: gpuGuard.isAccelerationOff,
    onBattery: power.onBattery,
    graphics: app,
    now: () => performance.now(),
    // With ref false the timer doesn't hold the process open, so a wait that is still pending
    // can't delay the exit.
    wait: (ms) => wait(ms, undefined, { ref: false }),
    log,
  });
}
