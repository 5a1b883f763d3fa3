import type {
  DeleteCopyResult,
  KeepCopyState,
  NamedFile,
  SaveInAppResult,
  TurnOffReport,
  TurnOnPlan,
  TurnOnReport,
} from '../../../shared/ipc/user-media';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { MyMediaCopies } from '../copies/my-media-copies';
import type { SizeOf } from '../file-sizes';
import { type CopyRunPorts, createCopyRuns } from './copy-runs';
import { createKeptFiles, type KeptFiles, namedFile } from './kept-files';
import { createSizing } from './sizing';

/**
 * The choice to play the operator's media from copies inside the profile, so that a slide plays also when its file has
 * been moved or lies on a drive that isn't connected. Off unless the operator turns it on.
 */
export interface KeepCopy extends Pick<KeptFiles, 'planTurnOff' | 'held' | 'isOnlyCopy'> {
  state(): KeepCopyState;
  planTurnOn(): Promise<TurnOnPlan>;
  /** What is brought in from now on is copied; `copyExisting` asks for what My Media has already. */
  turnOn(copyExisting: boolean): Promise<TurnOnReport>;
  /** `deleteCopies` has every item play its original again where that is still there. */
  turnOff(deleteCopies: boolean): Promise<TurnOffReport>;
  cancelCopying(): void;
  saveInApp(fileId: string): Promise<SaveInAppResult>;
  /** How many items `saveAll` would copy. While a service plays the disk isn't asked which of them are there. */
  unsavedCount(): Promise<number>;
  saveAll(): Promise<TurnOnReport>;
  /** Null while a service plays. */
  originalsGone(): Promise<string[] | null>;
  deleteCopy(fileId: string): Promise<DeleteCopyResult>;
  /** Goes on with what an earlier run of the application has left. */
  resume(): Promise<void>;
  /** Settles when nothing is being copied. */
  idle(): Promise<void>;
  leave(): void;
}

export interface KeepCopyPorts extends Omit<CopyRunPorts, 'sizing' | 'push'> {
  readonly media: Pick<UserMediaRepository, 'getAll' | 'getItem'>;
  readonly copies: MyMediaCopies;
  readonly sizeOf: SizeOf;
  push(state: KeepCopyState): void;
}

export function createKeepCopy(ports: KeepCopyPorts): KeepCopy {
  const { media, copies, settings, isServiceActive, log } = ports;
  const sizing = createSizing(ports);
  const kept = createKeptFiles(ports);
  const runs = createCopyRuns({ ...ports, sizing, push });
  const saves = new Map<string, Promise<SaveInAppResult>>();

  const isOn = () => settings.get('myMedia.keepCopy');
  const state = (): KeepCopyState => ({ on: isOn(), ...runs.progress() });

  function push(): void {
    ports.push(state());
  }

  async function planTurnOn(): Promise<TurnOnPlan> {
    const uncopied = await sizing.uncopied();
    const files = uncopied.length;
    const bytes = uncopied.reduce((total, file) => total + file.bytes, 0);
    const { freeBytes, neededBytes, enough } = copies.room(bytes);
    return {
      files,
      bytes,
      freeBytes,
      neededBytes: files === 0 ? 0 : neededBytes,
      enoughSpace: files === 0 || enough,
    };
  }

  async function save(fileId: string): Promise<SaveInAppResult> {
    const copied = await copies.keepCopy({ fileId });
    if (copied.kept) return 'saved';
    const now = media.getItem(fileId);
    if (now && copies.holdingOf(now) !== 'original') return 'saved';
    return copied.reason === 'no-room' || copied.reason === 'item-gone' ? copied.reason : 'failed';
  }

  async function giveCopiesBack(): Promise<TurnOffReport> {
    const keptCopies: NamedFile[] = [];
    let restored = 0;
    for (const row of kept.withCopies()) {
      // The operator may have turned it on again.
      if (isOn()) break;
      const outcome = await copies.dropCopy(row, () => !isServiceActive());
      if (outcome === 'restored') restored += 1;
      if (outcome === 'original-missing') keptCopies.push(namedFile(row));
    }
    return { restored, keptCopies };
  }

  return {
    state,
    planTurnOn,
    planTurnOff: kept.planTurnOff,
    held: kept.held,
    isOnlyCopy: kept.isOnlyCopy,
    async turnOn(copyExisting) {
      if (copyExisting && !(await planTurnOn()).enoughSpace) return { on: isOn(), refused: 'not-enough-space' };
      settings.set('myMedia.keepCopy', true);
      log.event('user-media.keep-copy.on', { copyExisting });
      if (copyExisting && !runs.isGoing()) runs.start();
      else push();
      return { on: true };
    },
    async turnOff(deleteCopies) {
      runs.cancel();
      settings.set('myMedia.keepCopy', false);
      await runs.idle();
      await Promise.allSettled(saves.values());
      const report = deleteCopies ? await giveCopiesBack() : { restored: 0, keptCopies: [] };
      const { restored, keptCopies } = report;
      log.event('user-media.keep-copy.off', { deleteCopies, restored, kept: keptCopies.length });
      push();
      return report;
    },
    cancelCopying() {
      runs.cancel();
      push();
    },
    async saveInApp(fileId) {
      const saving = saves.get(fileId);
      if (saving) return saving;
      if (!isOn()) return 'setting-off';
      const begun = save(fileId).finally(() => saves.delete(fileId));
      saves.set(fileId, begun);
      return begun;
    },
    unsavedCount: async () => (isServiceActive() ? sizing.candidates() : await sizing.uncopied()).length,
    async saveAll() {
      if (!isOn()) return { on: false };
      if (runs.isGoing()) return { on: true };
      // During a service the run waits, and looks for room file by file.
      if (!isServiceActive() && !(await planTurnOn()).enoughSpace) return { on: true, refused: 'not-enough-space' };
      if (!isOn()) return { on: false };
      if (!runs.isGoing()) runs.start();
      return { on: true };
    },
    originalsGone: async () => (isServiceActive() ? null : kept.originalsGone()),
    async deleteCopy(fileId) {
      if (isServiceActive()) return 'service-playing';
      const row = media.getItem(fileId);
      return row ? copies.dropCopy(row, () => !isServiceActive()) : 'no-copy';
    },
    async resume() {
      const isOwed = () => isOn() && settings.get('myMedia.copyOwed') && !runs.isGoing();
      if (!isOwed()) return;
      const { files, enoughSpace } = await planTurnOn();
      if (!isOwed()) return;
      if (enoughSpace) runs.start();
      else runs.tellNoRoom(files);
    },
    async idle() {
      await runs.idle();
      await Promise.allSettled(saves.values());
    },
    leave: runs.leave,
  };
}
