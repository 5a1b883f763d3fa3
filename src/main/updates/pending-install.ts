/*
 * Leaves a record in the settings before the application quits to install, and compares it with
 * the running version at the next launch. `begin` therefore has to come before the quit, and
 * `conclude` takes the record away as it reads it. The outcome is logged; only a failed install is
 * handed back to the caller.
 */
import { type Log, reasonOf } from '../../shared/log';
import { attempt } from '../../shared/values/attempt';
import { isObject, numberOrNull, textOrNull } from '../../shared/values/json';

/** Follows an update over the restart that installs it: the next launch tells whether it took. */
export interface PendingInstall {
  begin(toVersion: string | null): void;
  /** Answers the version that didn't arrive, null when that isn't known; `undefined` when nothing has failed. */
  conclude(): string | null | undefined;
}

export interface PendingInstallPorts {
  readonly currentVersion: string;
  readonly platform: string;
  readonly settings: {
    get(key: 'update.pendingInstall'): unknown;
    set(key: 'update.pendingInstall', value: unknown): void;
    delete(key: 'update.pendingInstall'): void;
  };
  now(): number;
  readonly log: Log;
}

const MINUTE_MS = 60_000;

export function createPendingInstall(ports: PendingInstallPorts): PendingInstall {
  const { currentVersion, platform, settings, now, log } = ports;

  return {
    begin(toVersion) {
      try {
        settings.set('update.pendingInstall', { fromVersion: currentVersion, toVersion, startedAt: now() });
      } catch (failure) {
        // A record that can't be written doesn't hold up the install.
        log.warn('update.pending-install.write-failed', { detail: reasonOf(failure) });
      }
    },
    conclude() {
      const pending = settings.get('update.pendingInstall');
      if (!isObject(pending)) return undefined;
      // Goes before the verdict, so that no outcome below is reported again by a later launch.
      attempt(() => settings.delete('update.pendingInstall'), undefined);
      const [from, target] = [textOrNull(pending.fromVersion), textOrNull(pending.toVersion)];
      if (target === currentVersion) {
        log.warn('update.relaunch.succeeded', { from, to: currentVersion });
        return undefined;
      }
      // Neither end of the update runs now: 2.8.0 was to become 2.9.0, but 3.0.0 runs. That proves
      // no failure.
      if (from !== currentVersion) {
        log.warn('update.relaunch.unclear', { from, target, current: currentVersion });
        return undefined;
      }
      // Started at 0 and concluded at 600_000 makes 10 minutes.
      const elapsedMin = Math.round((now() - (numberOrNull(pending.startedAt) ?? 0)) / MINUTE_MS);
      log.error('update.relaunch.failed', { current: currentVersion, target, elapsedMin, platform });
      return target;
    },
  };
}
