import type { Log } from '../../../shared/log';
import type { GraphicsCard } from '../../../shared/log/application/shell';
import { attempt } from '../../../shared/values/attempt';
import { isObject, nonEmptyString, num } from '../../../shared/values/json';

export interface StartupLinePorts {
  readonly system: {
    cpus(): readonly { readonly model: string }[];
    totalmem(): number;
    freemem(): number;
    release(): string;
    uptime(): number;
  };
  readonly appVersion: string;
  isAccelerationOff(): boolean;
  onBattery(): boolean;
  readonly graphics: Graphics;
  now(): number;
  wait(ms: number): Promise<unknown>;
  readonly log: Log;
}

interface Graphics {
  /** Reads anew what the status then answers; rejects while the browser isn't there. */
  getGPUInfo(level: 'basic'): Promise<unknown>;
  getGPUFeatureStatus(): Readonly<Record<string, string>>;
}

const READ_EVERY_MS = 1000;
const GIVE_UP_AFTER_MS = 10_000;
const UNAVAILABLE = 'unavailable';

/** Tells the field log once a launch which computer this is, when it is known whether its graphics card draws. */
export async function logStartupLine(ports: StartupLinePorts): Promise<void> {
  const { system, appVersion, isAccelerationOff, onBattery, log } = ports;
  const graphics = await settledGraphics(ports);
  const cpus = system.cpus();
  log.event('shell.system.diagnostics', {
    cpuModel: cpus[0]?.model.replace(/\s+/g, ' ').trim() ?? 'unknown',
    cpuCores: cpus.length,
    totalMemGB: inGiB(system.totalmem()),
    freeMemGB: inGiB(system.freemem()),
    osVersion: system.release(),
    uptimeMin: Math.round(system.uptime() / 60),
    appVersion,
    hwAccelDisabled: isAccelerationOff(),
    onBattery: attempt(onBattery, UNAVAILABLE),
    ...graphics,
  });
}

/** The browser begins with what it can do without a card, and corrects itself within seconds. */
async function settledGraphics({ graphics, isAccelerationOff, now, wait }: StartupLinePorts) {
  const startedMs = now();
  for (;;) {
    // Also before the first time: the browser is busy with the first window.
    await wait(READ_EVERY_MS);
    const info = await graphics.getGPUInfo('basic').catch(() => null);
    const status = graphics.getGPUFeatureStatus();
    const gpuStatusAfterMs = Math.round(now() - startedMs);
    const isSettled = status.gpu_compositing?.startsWith('enabled') || (info !== null && isAccelerationOff());
    if (isSettled || gpuStatusAfterMs >= GIVE_UP_AFTER_MS) {
      return info === null
        ? ({ gpuFeatureStatus: UNAVAILABLE, gpuDevices: UNAVAILABLE } as const)
        : { gpuFeatureStatus: status, gpuStatusAfterMs, gpuDevices: devicesOf(info) };
    }
  }
}

function devicesOf(info: unknown): readonly GraphicsCard[] {
  const devices = isObject(info) && Array.isArray(info.devices) ? info.devices.filter(isObject) : [];
  return devices.map(({ vendorId, deviceId, active, driverVendor, driverVersion }) => ({
    vendorId: num(vendorId),
    deviceId: num(deviceId),
    active: active === true,
    ...(nonEmptyString(driverVendor) && { driverVendor }),
    ...(nonEmptyString(driverVersion) && { driverVersion }),
  }));
}

const inGiB = (bytes: number) => Math.round((bytes / 2 ** 30) * 10) / 10;
