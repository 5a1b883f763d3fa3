import { contract } from '../../shared/ipc';
import { type ChannelRegistry, register } from '../utils/register';
import type { UpdateManager } from './update-manager';

/** What the controller asks of the updates; it follows their pushes once it has asked where they stand. */
export function registerUpdateNamespaces(
  ipc: ChannelRegistry,
  { check, state, tellWindow, restartAndUpdate }: UpdateManager,
): void {
  register(ipc, contract.update, {
    async checkNow() {
      await check({ isAwaited: true });
      return state();
    },
    getState: tellWindow,
    restartAndUpdate,
  });
}
