import type { DesktopPower } from '../../types';
import type { Bus } from '../d-bus/bus';

/** Asks one keeper of the displays to leave them on; the answer takes the wish back. */
export type KeepAwake = () => Promise<() => Promise<unknown>>;

/** Asks each keeper while at least one wish is open. */
export function createSleepBlocker(
  keepers: readonly KeepAwake[],
  report: (error: unknown) => void,
): DesktopPower['sleepBlocker'] {
  const open = new Set<number>();
  let latest = 0;
  let releases: (() => Promise<unknown>)[] = [];
  let isAwake = false;
  // One change at a time, in order: a wish may end before the keepers have answered to it.
  let change = Promise.resolve();

  async function settle(): Promise<void> {
    if (isAwake === open.size > 0) return;
    isAwake = !isAwake;
    if (isAwake) releases = await succeeded(keepers.map((keep) => keep()));
    else await succeeded(releases.map((release) => release()));
  }

  async function succeeded<Value>(asked: readonly Promise<Value>[]): Promise<Value[]> {
    const answers = await Promise.allSettled(asked);
    return answers.flatMap((answer) => {
      if (answer.status === 'fulfilled') return [answer.value];
      report(answer.reason);
      return [];
    });
  }

  const update = () => {
    change = change.then(settle);
  };

  return {
    start() {
      latest += 1;
      open.add(latest);
      update();
      return latest;
    },
    isStarted: (id) => open.has(id),
    stop(id) {
      open.delete(id);
      update();
    },
  };
}

/**
 * The desktop's screen saver service, which every larger desktop has; elsewhere there is nobody to ask. It forgets the wish
 * when the bus connection ends.
 */
export function askScreenSaver(sessionBus: () => Promise<Bus | null>, application: () => string): KeepAwake {
  const service = {
    destination: 'org.freedesktop.ScreenSaver',
    path: '/org/freedesktop/ScreenSaver',
    interface: 'org.freedesktop.ScreenSaver',
  };
  const nothingAsked = async () => undefined;
  return async () => {
    const bus = await sessionBus();
    if (!bus) return nothingAsked;
    try {
      const args = [application(), 'Something is being shown'];
      const [cookie] = await bus.call({ ...service, member: 'Inhibit', args });
      return () => bus.call({ ...service, member: 'UnInhibit', args: [Number(cookie)] });
    } catch (failure) {
      if (String(failure).includes('org.freedesktop.DBus.Error.ServiceUnknown')) return nothingAsked;
      throw failure;
    }
  };
}
