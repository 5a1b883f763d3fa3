import type { UpdateState } from '../../shared/ipc/update';
import { type Log, reasonOf } from '../../shared/log';
import { createPendingInstall, type PendingInstallPorts } from './pending-install';
import { judgeVersion, type RunningSystem, type Verdict } from './verdict';
import type { VersionList } from './version-list';
import { createWhatsNew, type WhatsNewPorts } from './whats-new';

/** Keeps the application up to date: finds newer versions, fetches them beside all else, and installs them when it is asked. */
export interface UpdateManager {
  /** Tells how the last update ended, looks for a newer version, and goes on looking. */
  start(): Promise<void>;
  stop(): void;
  /**
   * Does nothing before the start, or while it looks already. Only for whoever waits for an update does it look during a
   * service, and tell that none can be reached.
   */
  check(options?: { readonly isAwaited?: boolean }): Promise<void>;
  /** Calls back when the service has said just now that this version is too old for it. */
  onRequired(lockOut: () => void): void;
  state(): UpdateState;
  /** The same for a window that follows the pushes from now on. */
  tellWindow(): UpdateState;
  restartAndUpdate(): void;
  /** Whether the service still talks to this version, by the last it said, in an earlier launch too. */
  isUpdateRequired(): boolean;
}

export interface UpdateManagerPorts extends RunningSystem {
  readonly versions: VersionList;
  /** Null where this build can't update itself. */
  readonly releases: ReleaseClient | null;
  readonly feedUrl: string;
  /** Whether an update can replace the application where it lies. */
  canUpdateInPlace(): boolean;
  readonly settings: WhatsNewPorts['settings'] & PendingInstallPorts['settings'];
  isServiceActive(): boolean;
  push(state: UpdateState): void;
  now(): number;
  every(ms: number, run: () => void): () => void;
  readonly log: Log;
}

/** Fetches and installs releases of the feed. It tells each failure by its event, whatever its promises say. */
export interface ReleaseClient {
  configure(options: { feedUrl: string; autoDownload: boolean; installOnQuit: boolean; allowDowngrade: boolean }): void;
  on(event: 'available' | 'downloaded', listener: (version: string) => void): unknown;
  on(event: 'progress', listener: (percent: number) => void): unknown;
  on(event: 'error', listener: (failure: Error) => void): unknown;
  check(): Promise<void>;
  download(): Promise<void>;
  quitAndInstall(): void;
}

type Stage = 'check' | 'download-start' | 'pipeline' | 'install';

const CHECK_EVERY_MS = 4 * 3600_000;
const NOT_RESTARTED = 'Could not restart to apply update';

const NOTHING_PUBLISHED: Omit<Verdict, 'warnings'> = {
  state: 'unknown',
  latestVersion: null,
  minimumVersion: null,
  releaseNotes: null,
  releaseDate: null,
  downloadUrl: null,
  osFloor: null,
};

export function createUpdateManager(ports: UpdateManagerPorts): UpdateManager {
  const { versions, releases, settings, currentVersion, platform, now, log } = ports;
  const pendingInstall = createPendingInstall(ports);
  const whatsNew = createWhatsNew({ currentVersion, settings });
  let verdict = NOTHING_PUBLISHED;
  /** A version that only the cache calls too old: the service may have changed its mind, so no window is told. */
  let isUnconfirmed = false;
  let isRequiredTold = false;
  let cannotUpdateInPlace = false;
  let lastError: UpdateState['lastError'] = null;
  /** The next check leaves what the launch has to tell. */
  let keepsError = false;
  let downloadProgress: number | null = null;
  /** The version that is on its way; without a progress, not a byte of it has come. */
  let arriving: string | null = null;
  /** The version that waits for a restart. */
  let downloaded: string | null = null;
  let isStarted = false;
  let isChecking = false;
  let hasListener = false;
  let lockOut = (): void => undefined;
  let stopChecks = (): void => undefined;

  function state(): UpdateState {
    const isReady = downloaded !== null && verdict.state !== 'update-required';
    const { state: judged, ...published } = verdict;
    return {
      state: isUnconfirmed ? 'unknown' : isReady ? 'downloaded' : judged,
      currentVersion,
      ...published,
      downloadProgress,
      updateDownloaded: downloaded !== null,
      lastError,
      cannotUpdateInPlace,
      whatsNew: whatsNew.untold(),
    };
  }

  function tell(): void {
    if (isUnconfirmed) return;
    ports.push(state());
    if (hasListener) whatsNew.told();
  }

  function tellError(message: string, detail: string): void {
    lastError = { message, detail, timestamp: now() };
    tell();
  }

  function fail(stage: Stage, message: string, failure: unknown): void {
    const detail = reasonOf(failure) || 'unknown error';
    const stack = failure instanceof Error ? failure.stack : null;
    log.error('update.pipeline.failed', { stage, message, detail, stack });
    tellError(message, detail);
  }

  function take(list: unknown, { isCached }: { isCached: boolean }): void {
    const { warnings, ...next } = judgeVersion(list, ports);
    for (const warning of warnings) log.warn('update.manifest.invalid-version', warning);
    if (next.osFloor && !verdict.osFloor) {
      log.warn('update.os.below-floor', { ...next.osFloor, latestVersion: next.latestVersion });
    }
    verdict = next;
    whatsNew.settle(next.releaseNotes);
    isUnconfirmed = isCached && next.state === 'update-required';
    tell();
    if (isUnconfirmed) return;
    const isRequired = next.state === 'update-required';
    const isNews = isRequired && !isRequiredTold;
    isRequiredTold = isRequired;
    if (isNews) lockOut();
  }

  async function check({ isAwaited = false } = {}): Promise<void> {
    if (!isStarted || isChecking || (!isAwaited && ports.isServiceActive())) return;
    isChecking = true;
    try {
      if (lastError && !keepsError) {
        lastError = null;
        tell();
      }
      keepsError = false;
      const list = await versions.fetch();
      if (list === null) tell();
      else take(list, { isCached: false });
      const isOffered = ['update-available', 'update-required'].includes(verdict.state) && verdict.osFloor === null;
      // Not waited for: a feed that stalls would end all checks.
      if (isOffered && (list !== null || isAwaited)) void releases?.check().catch(toldByEvent);
    } catch (failure) {
      fail('check', 'Update check failed', failure);
    }
    isChecking = false;
  }

  function followReleases(client: ReleaseClient): void {
    client.configure({ feedUrl: ports.feedUrl, autoDownload: false, installOnQuit: false, allowDowngrade: false });
    client.on('available', (version) => {
      if (version === downloaded || version === arriving) return;
      // Its file takes the place of the one that waits.
      downloaded = null;
      downloadProgress = null;
      arriving = version;
      client.download().catch(toldByEvent);
    });
    client.on('progress', (percent) => {
      downloadProgress = Math.round(percent);
      tell();
    });
    client.on('downloaded', (version) => {
      log.warn('update.downloaded', { version });
      arriving = null;
      downloaded = version;
      downloadProgress = 100;
      lastError = null;
      tell();
    });
    client.on('error', (failure) => {
      const hasBegun = arriving === null || downloadProgress !== null;
      arriving = null;
      if (hasBegun) fail('pipeline', 'Update download/install failed', failure);
      else fail('download-start', 'Download could not start', failure);
    });
    cannotUpdateInPlace = !ports.canUpdateInPlace();
    if (cannotUpdateInPlace) log.warn('update.location.not-installed', { platform });
  }

  function concludeLastInstall(): void {
    const missed = pendingInstall.conclude();
    if (missed === undefined) return;
    lastError = {
      message: missed === null ? 'Update did not complete' : `Update to ${missed} did not complete`,
      detail:
        'The app restarted on the same version. Try updating again, or download the latest version manually if the problem persists.',
      timestamp: now(),
    };
    keepsError = true;
  }

  return {
    async start() {
      concludeLastInstall();
      if (releases) followReleases(releases);
      isStarted = true;
      const cached = versions.cached();
      if (cached !== null) take(cached, { isCached: true });
      stopChecks = ports.every(CHECK_EVERY_MS, () => void check());
      await check();
    },
    stop: () => stopChecks(),
    check,
    onRequired(callback) {
      lockOut = callback;
    },
    state,
    tellWindow() {
      const told = state();
      hasListener = true;
      whatsNew.told();
      return told;
    },
    restartAndUpdate() {
      if (downloaded === null || !releases) {
        log.warn('update.restart.ignored', { reason: releases ? 'not-downloaded' : 'no-updater' });
        return;
      }
      if (ports.isServiceActive()) {
        log.warn('update.restart.ignored', { reason: 'service-active' });
        tellError(NOT_RESTARTED, 'A playlist is open.');
        return;
      }
      pendingInstall.begin(downloaded);
      log.warn('update.restart.requested', { from: currentVersion, to: downloaded, platform });
      try {
        releases.quitAndInstall();
      } catch (failure) {
        fail('install', NOT_RESTARTED, failure);
      }
    },
    isUpdateRequired: () => verdict.state === 'update-required',
  };
}

/** The client's event has told the same failure. */
const toldByEvent = () => undefined;
