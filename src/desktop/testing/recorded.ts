/** One call of a fake's method: the module's and the method's name, then the arguments. */
export type Call = readonly [name: string, ...args: unknown[]];

/** The same module, whose methods (event subscriptions aside) also write their calls down. */
export function recorded<Module extends object>(name: string, calls: Call[], module: Module): Module {
  for (const [key, { value }] of Object.entries(Object.getOwnPropertyDescriptors(module))) {
    if (typeof value !== 'function' || key === 'on' || key === 'emit') continue;
    const method = (...args: unknown[]) => {
      calls.push([`${name}.${key}`, ...args]);
      return Reflect.apply(value, module, args);
    };
    Object.defineProperty(module, key, { value: method, writable: true, enumerable: true, configurable: true });
  }
  return module;
}
