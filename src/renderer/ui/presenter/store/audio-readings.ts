import { type CountIn, readCountIn } from '../../../../shared/settings/count-in';
import { AUDIO_RIGS_KEY, type AudioRig, readStoredRigs } from '../../../../shared/settings/rigs';
import { readOutputIdentity } from '../../engine/bus/output-device';

/** What is set up for the device that this window plays on now. Null where it can't be told. */
export interface AudioReadings {
  readonly countIn: CountIn | null;
  readonly layout: AudioRig['layout'] | null;
}

export async function readAudio(getSetting: (key: string) => Promise<unknown>): Promise<AudioReadings> {
  const [countIn, rigs, device] = await Promise.all([
    getSetting('audio.countIn').then(readCountIn, () => null),
    getSetting(AUDIO_RIGS_KEY).then(readStoredRigs, () => null),
    readOutputIdentity(),
  ]);
  return { countIn, layout: device && rigs && (rigs[device.id]?.rig.layout ?? 'standard') };
}
