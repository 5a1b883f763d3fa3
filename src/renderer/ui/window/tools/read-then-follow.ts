import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

/**
 * Follows a value that the main process pushes, and reads once where it stands now. A push that comes before the answer
 * wins, since it is newer. A failed read leaves what the pushes tell.
 */
export function readThenFollow<Value>(ports: {
  readonly read: () => Promise<Value>;
  readonly follow: (listener: (value: Value) => void) => Unsubscribe;
  readonly take: (value: Value) => void;
}): Unsubscribe {
  const { read, follow, take } = ports;
  let wanted = true;
  const unsubscribe = follow((value) => {
    wanted = false;
    take(value);
  });
  read().then(
    (value) => wanted && take(value),
    () => undefined,
  );
  return () => {
    wanted = false;
    unsubscribe();
  };
}
