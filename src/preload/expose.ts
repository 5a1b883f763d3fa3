/** Gives the page a global that it can neither change nor replace. */
export function expose<Name extends 'corvaneAPI' | 'playbackApi' | 'outputAPI'>(name: Name, api: Window[Name]): void {
  Object.defineProperty(window, name, { value: frozen(api), enumerable: true });
}

function frozen<Value extends object>(value: Value): Value {
  for (const member of Object.values(value)) if (typeof member === 'object' && member !== null) frozen(member);
  return Object.freeze(value);
}
