/*
 * Builds the HTTP transport, and on top of it the stored session, the sign-in, the API requests,
 * the transfers and the readers of site files. The transport is made apart from the rest, because
 * composeOnline receives it together with an update manager that needed it first. Inside
 * composeOnline the auth manager comes next, since both the API address and the tokens go through
 * it. What can change while the application runs is handed on as a function and asked for at each
 * use, not copied at the start.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { reasonOf } from '../../../../shared/log';
import { activeEnvironment, siteSpaces } from '../../../../shared/tenant/config';
import { createActivityTracker } from '../../../auth/api/activity-tracker';
import { createApiRequest } from '../../../auth/api/api-client';
import { sameApiEndpoint } from '../../../auth/api/api-url';
import { createBearerRequest } from '../../../auth/api/send';
import { type AuthManager, createAuthManager } from '../../../auth/session/auth-manager';
import { armDevExpireLever } from '../../../auth/session/dev-expire-lever';
import { createSessionRepository, type SessionRepository } from '../../../auth/session/session-repository';
import { createSignInFlow, type SignInFlow } from '../../../auth/sign-in/sign-in-flow';
import { uploadSource } from '../../../host/disk/one-file/file-bytes';
import { createTransferDisk } from '../../../host/disk/transfer-disk';
import { timers } from '../../../host/timers';
import { type ApiPort, createApiPort } from '../../../network/api-port';
import { createDownloadHttpPort, type DownloadHttpPort } from '../../../network/download-port';
import { createFileTransfers } from '../../../network/file-transfers';
import { createObjectStorage, type ObjectStorage } from '../../../network/object-storage';
import { createSiteFileReader, type ReadSiteFile } from '../../../network/site-files';
import { createTransport } from '../../../network/transport';
import type { UpdateManager } from '../../../updates/update-manager';
import type { ApiRequest, HttpRequest } from '../../../utils/http';
import type { Launch } from './launch';

/** The brand's online service, and who is signed in to it. */
export interface Online {
  readonly session: SessionRepository;
  readonly authManager: AuthManager;
  readonly signInFlow: SignInFlow;
  /** Any request to the API, or to another server without the session's token. */
  readonly apiRequest: ApiRequest;
  /**
   * Asked for at each use: the answer follows the auth manager's environment, so a stored copy
   * could go stale.
   */
  apiBase(): string;
  sameEndpoint(a: string, b: string): boolean;
  /** For the downloads. */
  readonly downloads: DownloadHttpPort;
  /** For the operator's account: their playlists and files. */
  readonly account: ApiPort;
  readonly storage: ObjectStorage;
  readonly readSiteFile: ReadSiteFile;
  /** The feed of the stock library; null where the brand has none. */
  loadStock(): Promise<unknown>;
}

/** The way to the web, which the updates need before all else here. */
export function composeTransport({ shell, host, product, appVersion, log }: Launch): HttpRequest {
  const { platform } = host.process;
  return createTransport({
    client: shell.network,
    // With version 2.1.0 on Linux the text ends in "/2.1.0 (linux)".
    userAgent: () => `${product.userAgentName}/${appVersion()} (${platform})`,
    timers,
    log,
  });
}

/**
 * The session has to exist before the auth manager, which keeps its tokens there, and the auth
 * manager before the requests that carry them.
 */
export function composeOnline(
  launch: Launch,
  request: HttpRequest,
  updates: Pick<UpdateManager, 'isUpdateRequired' | 'check'>,
): Online {
  const { shell, product, tenant, controller, settingsFile, appVersion, openExternal, log } = launch;
  const { secrets } = shell;
  const session = createSessionRepository({
    settings: settingsFile,
    sealer: secrets,
    now: Date.now,
    randomId: randomUUID,
    log,
  });
  const authManager = composeAuthManager(launch, request, session);
  const apiBaseUrl = () => authManager.environment().apiBaseUrl;
  // The auth manager's environment wins; the brand's configured address stands in while that
  // environment names none.
  const apiBase = () => apiBaseUrl() ?? activeEnvironment(tenant).apiBaseUrl;

  const activity = createActivityTracker({ publish: (state) => controller.push('network:activity', state), log });
  // A page that loads anew has missed the states pushed before, so the tracker is called at each
  // load.
  controller.onPageLoaded(activity.resync);

  // Shared by the API requests and the bearer requests of the sign-in, so that both go out with
  // the same version, platform and device id and ask the same question about a required update.
  const sending = {
    http: request,
    appVersion,
    platform: product.servicePlatform,
    getDeviceId: session.getDeviceId,
    isUpdateRequired: updates.isUpdateRequired,
  };
  const apiRequest = createApiRequest({
    ...sending,
    authManager,
    notifyActivity: (active) => (active ? activity.begin() : activity.end()),
    log,
  });
  const signInFlow = createSignInFlow({
    // The client id and the redirect address stand after the spread, so they win over fields of
    // the same name in the brand's OAuth settings.
    endpoints: () => ({ ...tenant.oauth, clientId: tenant.auth.clientId, redirectUri: tenant.app.redirectUri }),
    randomBytes,
    now: Date.now,
    openExternal,
    request,
    bearerRequest: createBearerRequest({ ...sending, apiBaseUrl }),
    setTokens: authManager.setTokens,
    // A failed sign-in also starts a check for updates. Nobody waits for it, so the sign-in flow
    // is not held up.
    onFailure: () => void updates.check(),
    log,
  });
  const transfers = createFileTransfers({
    client: shell.network,
    disk: createTransferDisk(),
    after: timers.after,
    // A clock that runs evenly: setting the computer's time does not distort a measured duration,
    // as it would with Date.now.
    now: () => performance.now(),
  });

  const readSiteFile = createSiteFileReader({ request, contentSpace: siteSpaces(tenant).content, now: Date.now });

  return {
    session,
    authManager,
    signInFlow,
    apiRequest,
    apiBase,
    // The base is read at each comparison, so a change of environment counts from the next call.
    sameEndpoint: (a, b) => sameApiEndpoint(a, b, apiBase()),
    downloads: createDownloadHttpPort({ apiRequest, apiBase, transfers }),
    account: createApiPort(apiRequest, '/v2/me/player'),
    storage: createObjectStorage({ request, uploadSource, downloadFile: transfers.downloadFile }),
    readSiteFile,
    loadStock: () => readSiteFile('v3/stock-media.json'),
  };
}

/**
 * Runs in two parts. The manager is initialised and given its environment at once, so callers can
 * use it straight away; the stored sign-in is taken up later, when the keychain is ready.
 */
function composeAuthManager(
  { shell, host, tenant, controller, log }: Launch,
  request: HttpRequest,
  session: SessionRepository,
): AuthManager {
  const authManager = createAuthManager({
    repository: session,
    request,
    push: controller.push,
    now: Date.now,
    // Passes the milliseconds alone, because Node's promised timeout would read a second and third
    // argument as its value and options.
    delay: (ms) => delay(ms),
    log,
  });
  authManager.init();
  authManager.setEnvironment({
    apiBaseUrl: activeEnvironment(tenant).apiBaseUrl,
    tokenUrl: tenant.oauth.tokenUrl,
    clientId: tenant.auth.clientId,
  });
  armDevExpireLever({
    isPackaged: shell.app.isPackaged,
    delay: host.process.env.QX_DEV_EXPIRE_SESSION_AFTER_MS,
    after: timers.after,
    emitSessionExpired: authManager.emitSessionExpired,
    log,
  });
  // Nothing sealed can be read before the keychain has answered.
  void shell.secrets
    .ready()
    .then(() => {
      // Sealing goes before rehydrating. A throw in either ends in the catch below, which logs it,
      // and the launch is not stopped.
      session.sealStoredTokens();
      authManager.rehydrate();
    })
    .catch((failure) => log.error('shell.after-ready.failed', { reason: reasonOf(failure) }));
  // Runs whenever a window of the application gains focus, a likely moment for a token to have
  // aged during a pause. The focus handler does not wait for the outcome.
  shell.app.on('browser-window-focus', () => void authManager.refreshIfNearlyStale());
  return authManager;
}
