import { isObject } from '../../../../shared/values/json';

/** What a view was handed when it can do what is asked, else the page's own bridge when that can, else the stand-in. */
export function chooseBridge<Bridge>(
  handed: unknown,
  canServe: (bridge: unknown) => bridge is Bridge,
  otherwise: Bridge,
): Bridge {
  return [handed, Reflect.get(globalThis, 'corvaneAPI')].find(canServe) ?? otherwise;
}

/** Whether a record has all these operations, each named with its group: "downloadManager.pause". */
export const hasOperations = (bridge: unknown, ...names: readonly string[]): boolean =>
  names.every((name) => typeof name.split('.').reduce(memberOf, bridge) === 'function');

const memberOf = (value: unknown, name: string): unknown => (isObject(value) ? value[name] : undefined);
