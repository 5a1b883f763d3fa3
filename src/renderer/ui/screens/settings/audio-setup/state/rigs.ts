import { DEFAULT_OUTPUT_DEVICE, type OutputIdentity } from '../../../../../../engine/bus/output-device';
import {
  AUDIO_RIGS_KEY,
  type AudioRig,
  readStoredRigs,
  STANDARD_RIG,
  type StoredRigs,
} from '../../../../../../shared/settings/rigs';
import { carryOver } from '../../../../../../shared/values/carry-over';
import { ownMember, recordOf } from '../../../../../../shared/values/json';
import { storing } from '../../../../window/leaving/leaving';
import type { ShellApi } from '../../../../window/shell-api';
import { collectRuns } from '../../../../window/tools/collect-runs';
import { tellNotSaved } from '../../state/keep-settings';

/** The rigs of this computer's devices: as stored, with what is still being saved laid over them. */
export interface Rigs {
  load(): Promise<void>;
  of(device: OutputIdentity): AudioRig;
  /** Counts at once; one that can't be stored is taken back, and told. */
  change(device: OutputIdentity, change: Partial<AudioRig>): Promise<void>;
}

/** One may stand for any device: a rig kept for it could put the click on the room's speakers. */
export const hasRig = ({ id }: OutputIdentity): boolean => id !== DEFAULT_OUTPUT_DEVICE.id;

export function createRigs({
  api,
  onChange,
}: {
  readonly api: Pick<ShellApi, 'store' | 'playback'>;
  readonly onChange: () => void;
}): Rigs {
  let stored: StoredRigs = {};
  let unsaved: readonly Change[] = [];

  const read = () => api.store.get(AUDIO_RIGS_KEY);

  const save = collectRuns(async () => {
    const batch = unsaved;
    try {
      // Read anew: the presenter has this setup, too, and changes other fields of the same rig.
      const before = await read();
      stored = readStoredRigs(before);
      const rigs = batch.reduce(withChange, stored);
      // What a later version chose for a device stays until it is changed.
      await api.store.set(AUDIO_RIGS_KEY, carryOver({ ...stored }, { ...rigs }, recordOf(before)));
      stored = rigs;
      // What is stored counts from the next service on, whoever hears of it now.
      api.playback.setAudioRigs({ rigs }).catch(() => undefined);
    } catch (failure) {
      tellNotSaved(failure);
    }
    unsaved = unsaved.filter((change) => !batch.includes(change));
    onChange();
  });

  return {
    async load() {
      // As if nothing had ever been stored; a save reads them again, and changes nothing that it can't read.
      stored = readStoredRigs(await read().catch(() => null));
      onChange();
    },
    of: (device) => (hasRig(device) ? rigOf(unsaved.reduce(withChange, stored), device) : STANDARD_RIG),
    async change(device, change) {
      if (!hasRig(device)) return;
      unsaved = [...unsaved, { device, change }];
      onChange();
      await storing(save());
    },
  };
}

interface Change {
  readonly device: OutputIdentity;
  readonly change: Partial<AudioRig>;
}

const rigOf = (rigs: StoredRigs, { id }: OutputIdentity): AudioRig => ownMember(rigs, id)?.rig ?? STANDARD_RIG;

const withChange = (rigs: StoredRigs, { device, change }: Change): StoredRigs => ({
  ...rigs,
  [device.id]: { name: device.name, rig: { ...rigOf(rigs, device), ...change } },
});
