import { BLANKED_PATH, type FieldEvents, type Log, reasonOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import { isObject, numberOrNull, parseJson, textOrNull } from '../../../shared/values/json';

/**
 * Keeps a broken graphics driver from ending the application before its window is there. On Windows, launches that fail so
 * make the later ones draw without the graphics card. Elsewhere the browser looks after itself, and only the operator's
 * own switch counts.
 */
export interface GpuGuard {
  /** Before the application is ready, when the card can still be turned off. */
  begin(): void;
  /** This launch counts as failed until its window is seen. */
  armSentinel(): void;
  windowShown(): void;
  /** The launch tells the operator why it ends, so nothing is wrong with the card. */
  endsWithoutWindow(): void;
  /** What ended the launches was an import, which has worked now. */
  forgiveCrashLoop(): void;
  isAccelerationOff(): boolean;
}

export interface GpuGuardPorts {
  readonly platform: string;
  readonly env: Readonly<Record<string, string | undefined>>;
  readonly argv: readonly string[];
  readonly appVersion: string;
  /** Kept on customers' disks under these names. */
  readonly files: { readonly state: string; readonly sentinel: string };
  /** Synchronous: the application may end right after. */
  readonly disk: {
    readFile(path: string): string | null;
    writeFile(path: string, text: string): void;
    deleteFile(path: string): void;
  };
  /** The brand has turned the card off for everybody. */
  isOffForAll(): boolean;
  readonly app: {
    disableHardwareAcceleration(): void;
    appendSwitch(name: string): void;
    relaunch(options: { args: readonly string[] }): void;
    quit(): void;
    on(event: 'child-process-gone', listener: (details: ProcessExit) => void): unknown;
  };
  now(): number;
  readonly log: Log;
}

export interface ProcessExit {
  readonly type: string;
  readonly reason: string;
  readonly exitCode: number | null;
}

type Trip = 'gpu-process-gone-startup' | 'gpu-process-unstable' | 'startup-crash-loop';

const FAILED = ['crashed', 'launch-failed', 'abnormal-exit'];
/** Starts it once more, never again and again. */
const RELAUNCHED = '--gpu-guard-relaunched';
const FAILED_LAUNCHES = 2;
const FAILURES_IN_SERVICE = 3;

export function createGpuGuard(ports: GpuGuardPorts): GpuGuard {
  const { env, argv, appVersion, files, disk, app, log } = ports;
  const isWatching = ports.platform === 'win32';
  let isOff = false;
  let hasTripped = false;
  let isWindowShown = false;
  let failures = 0;

  const read = (path: string) => {
    const stored = parseJson(disk.readFile(path) ?? '');
    return isObject(stored) ? stored : null;
  };
  const timestamp = () => new Date(ports.now()).toISOString();

  function write(path: string, content: object): void {
    try {
      disk.writeFile(path, JSON.stringify(content, null, 2));
    } catch (failure) {
      log.warn('playback.gpu-guard.mode', { failedWrite: BLANKED_PATH, reason: reasonOf(failure) });
    }
  }

  function turnOff(reason: string): void {
    app.disableHardwareAcceleration();
    isOff = true;
    log.event('playback.gpu-guard.mode', { hwAccel: 'disabled', reason });
  }

  /** For the later launches: this one goes on as it is. */
  function trip(reason: Trip, details: Partial<FieldEvents['playback.gpu-guard.tripped']>): void {
    if (hasTripped) return;
    hasTripped = true;
    write(files.state, { hwAccelDisabled: true, reason, details, trippedAt: timestamp(), appVersion });
    log.warn('playback.gpu-guard.tripped', { reason, ...details });
  }

  /** Null when this launch uses the card. */
  function whyOff(): string | null {
    if (env.CORVANE_DISABLE_HWACCEL === '1') {
      return 'CORVANE_DISABLE_HWACCEL=1 (dev repro of the software-decode path)';
    }
    if (!isWatching) return null;
    if (env.CORVANE_FORCE_HWACCEL === '1') {
      disk.deleteFile(files.state);
      disk.deleteFile(files.sentinel);
      log.warn('playback.gpu-guard.mode', { hwAccel: 'forced-on', reason: 'CORVANE_FORCE_HWACCEL=1' });
      return null;
    }
    if (attempt(ports.isOffForAll, false)) return 'remote flag platforms.electron.flags.disableHwAccelWin';
    const stored = read(files.state);
    if (stored?.hwAccelDisabled !== true) return null;
    return `sticky flag (reason: ${stored.reason}, tripped: ${stored.trippedAt}, v${stored.appVersion})`;
  }

  function onProcessGone({ type, reason, exitCode }: ProcessExit): void {
    if (type !== 'GPU' || !FAILED.includes(reason)) return;
    log.warn('playback.gpu-guard.process-gone', { reason, exitCode, softwareRenderingAlready: isOff });
    if (isOff) return;
    if (isWindowShown) {
      failures += 1;
      if (failures === FAILURES_IN_SERVICE) trip('gpu-process-unstable', { crashesThisSession: failures });
      return;
    }
    trip('gpu-process-gone-startup', { reason, exitCode });
    if (!argv.includes(RELAUNCHED)) app.relaunch({ args: [...argv.slice(1), RELAUNCHED] });
    app.quit();
  }

  return {
    begin() {
      const reason = whyOff();
      if (reason !== null) turnOff(reason);
      if (!isWatching) return;
      app.on('child-process-gone', onProcessGone);
      if (isOff) return;
      app.appendSwitch('disable-gpu-shader-disk-cache');
      log.event('playback.gpu-guard.mode', { hwAccel: 'enabled', shaderDiskCache: false });
    },
    armSentinel() {
      if (!isWatching || argv.some((argument) => argument.startsWith('--squirrel'))) return;
      const before = read(files.sentinel);
      const dirtyCount = before ? (numberOrNull(before.dirtyCount) ?? 0) + 1 : 0;
      if (dirtyCount > 0) log.warn('playback.gpu-guard.dirty-launch', { dirtyCount });
      if (!isOff && dirtyCount >= FAILED_LAUNCHES) {
        trip('startup-crash-loop', { dirtyCount });
        turnOff('startup crash loop detected via launch sentinel');
      }
      write(files.sentinel, { dirtyCount, startedAt: timestamp(), appVersion });
    },
    windowShown() {
      isWindowShown = true;
      if (isWatching) disk.deleteFile(files.sentinel);
    },
    endsWithoutWindow() {
      if (isWatching) disk.deleteFile(files.sentinel);
    },
    forgiveCrashLoop() {
      const stored = isWatching ? read(files.state) : null;
      if (stored?.hwAccelDisabled !== true || stored.reason !== 'startup-crash-loop') return;
      disk.deleteFile(files.state);
      const { reason, trippedAt, appVersion: trippedBy } = stored;
      log.event('playback.gpu-guard.forgiven', {
        reason,
        trippedAt: textOrNull(trippedAt),
        trippedBy: textOrNull(trippedBy),
      });
    },
    isAccelerationOff: () => isOff,
  };
}
