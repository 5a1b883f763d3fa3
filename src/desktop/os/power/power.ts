import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createEvents } from '../../events';
import type { DesktopPower, PowerEvents } from '../../types';
import type { Bus } from '../d-bus/bus';
import { watchHeat } from './heat';
import { createSleepBlocker, type KeepAwake } from './sleep-blocker';

export interface PowerOptions {
  /** Where the kernel shows batteries and mains: `/sys/class/power_supply`. */
  readonly suppliesFolder: string;
  /** Where it shows how hot each part of the computer is: `/sys/class/thermal`. */
  readonly zonesFolder: string;
  readonly systemBus: () => Promise<Bus | null>;
  readonly keepAwake: readonly KeepAwake[];
  readonly report: (error: unknown) => void;
}

/** One source of power, as the kernel names its facts. */
export interface PowerSupply {
  readonly type: string;
  readonly online: string;
  readonly status: string;
  /** "Device" for the battery of a mouse or a headset. */
  readonly scope: string;
}

export function createPower({ suppliesFolder, zonesFolder, systemBus, keepAwake, report }: PowerOptions): DesktopPower {
  const events = createEvents<PowerEvents>(report);
  const onBattery = () => isOnBattery(readSupplies(suppliesFolder));
  let wasOnBattery = false;

  /** The kernel's files can't be watched; the services that hear of each change tell everybody. */
  async function listen(): Promise<void> {
    wasOnBattery = onBattery();
    const bus = await systemBus();
    // Nobody tells of changes.
    if (!bus) return;
    const supplies = {
      interface: 'org.freedesktop.DBus.Properties',
      member: 'PropertiesChanged',
      about: 'org.freedesktop.UPower',
    };
    await bus.onSignal(supplies, () => {
      const isNow = onBattery();
      if (isNow === wasOnBattery) return;
      wasOnBattery = isNow;
      events.emit(isNow ? 'battery' : 'mains');
    });
    await bus.onSignal({ interface: 'org.freedesktop.login1.Manager', member: 'PrepareForSleep' }, ([begins]) =>
      events.emit(begins ? 'suspend' : 'resume'),
    );
  }
  let isListening = false;
  let isWatchingHeat = false;

  return {
    on(name, listener) {
      const stop = events.on(name, listener);
      if (name === 'heat') {
        if (!isWatchingHeat) watchHeat(zonesFolder, (state) => events.emit('heat', state));
        isWatchingHeat = true;
        return stop;
      }
      if (!isListening) listen().catch(report);
      isListening = true;
      return stop;
    },
    onBattery,
    sleepBlocker: createSleepBlocker(keepAwake, report),
  };
}

export function isOnBattery(supplies: readonly PowerSupply[]): boolean {
  const isFed = supplies.some(({ type, online }) => type !== 'Battery' && online === '1');
  return (
    !isFed &&
    supplies.some(({ type, scope, status }) => type === 'Battery' && scope !== 'Device' && status === 'Discharging')
  );
}

function readSupplies(folder: string): PowerSupply[] {
  const read = (...path: string[]) => {
    try {
      return readFileSync(join(folder, ...path), 'utf8').trim();
    } catch {
      // Each kind of supply has only some of the files.
      return '';
    }
  };
  const fact = (supply: string) => ({
    type: read(supply, 'type'),
    online: read(supply, 'online'),
    status: read(supply, 'status'),
    scope: read(supply, 'scope'),
  });
  try {
    return readdirSync(folder).map(fact);
  } catch {
    // A computer without any has no folder for them.
    return [];
  }
}
