import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

/** Values by name, each put there by whoever is on screen. */
export type Registry<Value> = Readonly<Record<string, Value>>;

/**
 * Puts a value under its name, in the place of an earlier one. Who takes it away again removes only what it has put there:
 * a screen that leaves late doesn't undo what its successor has registered.
 */
export function register<Value>(
  name: string,
  value: Value,
  { get, set }: { get(): Registry<Value>; set(registry: Registry<Value>): void },
): Unsubscribe {
  set({ ...get(), [name]: value });
  return () => {
    const { [name]: standing, ...others } = get();
    if (standing === value) set(others);
  };
}
