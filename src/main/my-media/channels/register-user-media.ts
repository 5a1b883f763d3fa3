/*
 * Binds each channel of the user media contract to the service or to the keeping of copies.
 * Arguments come from a window as unknown values, so the handlers here bring them into shape
 * first, and the work itself is done behind them.
 */
import { contract } from '../../../shared/ipc';
import { recordOf } from '../../../shared/values/json';
import { idOf } from '../../utils/read-id';
import { type ChannelRegistry, register } from '../../utils/register';
import type { KeepCopy } from '../keep-copy/keep-copy';
import type { UserMediaService } from '../user-media-service';

/** The windows' way to the operator's own media. */
export function registerUserMediaNamespace(
  ipc: ChannelRegistry,
  { service, keepCopy }: { readonly service: UserMediaService; readonly keepCopy: KeepCopy },
): void {
  // Members such as `service.importFiles` are handed over as bare functions, so they must work
  // without `this`.
  register(ipc, contract.userMedia, {
    import: service.importFiles,
    // Anything but a list with entries is answered with an empty result, and the service isn't
    // called.
    register: async (paths) =>
      Array.isArray(paths) && paths.length > 0 ? service.registerFiles(paths) : { registered: [], errors: [] },
    list: service.list,
    remove: (fileId) => service.remove(idOf(fileId)),
    relocate: (fileId) => service.relocate(idOf(fileId)),
    // Only a literal true counts as consent to a different file; 1 or "true" is read as false.
    relink: (fileId, path, useDifferent) => service.relink(idOf(fileId), idOf(path), useDifferent === true),
    // Both must be strings, or the answer is null and no title changes.
    setTitle: (fileId, title) =>
      typeof fileId === 'string' && typeof title === 'string' ? service.setTitle(fileId, title) : null,
    allowedExtensions: service.allowedExtensions,
    extensionsByType: service.extensionsByType,
    savePoster(poster) {
      // Picks out these four members, so nothing else that the window sent reaches the service.
      const { fileId, dataUrl, duration, played } = recordOf(poster);
      return service.savePoster(idOf(fileId), { dataUrl, duration, played });
    },
    keepCopyState: keepCopy.state,
    planKeepCopyOn: keepCopy.planTurnOn,
    keepCopyOn: (copyExisting) => keepCopy.turnOn(copyExisting === true),
    planKeepCopyOff: keepCopy.planTurnOff,
    // As with the other flags, a missing answer means false, so copies are deleted only on an
    // explicit true.
    keepCopyOff: (deleteCopies) => keepCopy.turnOff(deleteCopies === true),
    cancelCopying: keepCopy.cancelCopying,
    saveInApp: (fileId) => keepCopy.saveInApp(idOf(fileId)),
    unsavedCount: keepCopy.unsavedCount,
    saveAll: keepCopy.saveAll,
    held: keepCopy.held,
    originalsGone: keepCopy.originalsGone,
    isOnlyCopy: (fileId) => keepCopy.isOnlyCopy(idOf(fileId)),
    deleteCopy: (fileId) => keepCopy.deleteCopy(idOf(fileId)),
  });
}
