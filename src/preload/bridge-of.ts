/*
 * Builds an object in the shape of a tree of rows: `bridgeOf` calls itself for each group, and
 * `methodFor` makes a function bound to one channel at each leaf.
 */
import { type CallRow, isCallRow, type MethodOf, type Surface, type SurfaceOf } from '../shared/ipc/define';
import type { WindowMessages } from './desktop-bridge';

/** The members that a surface names: one method a row, and nothing else. */
export function bridgeOf<Tree extends Surface>(surface: Tree, messages: WindowMessages): SurfaceOf<Tree>;
export function bridgeOf(surface: Surface, messages: WindowMessages): object {
  return Object.fromEntries(
    Object.entries(surface).map(([member, entry]) => [
      member,
      isCallRow(entry) ? methodFor(entry, messages) : bridgeOf(entry, messages),
    ]),
  );
}

function methodFor<Row extends CallRow>(row: Row, messages: WindowMessages): MethodOf<Row>;
function methodFor({ kind, channel }: CallRow, messages: WindowMessages): (...args: unknown[]) => unknown {
  if (kind === 'invoke') return (...args) => messages.invoke(channel, ...args);
  if (kind === 'sendSync') return () => messages.sendSync(channel);
  return (...args) => {
    // An argument that can't be copied may make `send` throw; the caller expects no answer, so the
    // failure goes to the console.
    try {
      messages.send(channel, ...args);
    } catch (failure) {
      console.error(`send on ${channel} failed:`, failure);
    }
  };
}
