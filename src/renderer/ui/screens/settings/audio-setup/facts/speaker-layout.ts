import { MAX_GRAPH_CHANNELS, type OutputDevice } from '../../../../../../engine/bus/output-device';
import type { SpeakerLayoutReading } from '../../../../../../shared/ipc/shell';
import type { AudioRig } from '../../../../../../shared/settings/rigs';
import { DISCRETE_LABEL } from '../../../../../../shared/settings/speaker-layout';
import { sameList } from '../../../../../../shared/values/lists/same-list';
import { offersInterface } from './choices';

/**
 * What macOS makes of a device's outputs. It hides those that the device's speaker setup doesn't name, and plays surround
 * speakers on other channels than their numbers say.
 */
export type SpeakerLayoutNotice = 'hidden' | 'speakers' | 'replaced' | null;

export function speakerLayoutNotice(
  reading: SpeakerLayoutReading | null,
  device: OutputDevice,
  layout: AudioRig['layout'],
): SpeakerLayoutNotice {
  if (!reading || !isOf(reading, device)) return null;
  const isInterface = layout === 'interface';
  const wantsMore = isInterface || (!offersInterface(device.outputs) && !reading.display);
  if (wantsMore && device.outputs < Math.min(reading.outputs, MAX_GRAPH_CHANNELS)) return 'hidden';
  if (isInterface && namesSurround(reading.labels ?? [])) return 'speakers';
  return reading.saved ? 'replaced' : null;
}

/** The default output may have changed between the two readings. A device's endpoints have its name, and their kind in brackets. */
const isOf = ({ name }: SpeakerLayoutReading, device: OutputDevice): boolean =>
  name !== '' && (device.name === name || device.name.startsWith(`${name} (`));

/** The two layouts of speakers that play each output on its own number: 5.1 and 7.1, in the system's order. */
const IN_PLACE = [
  [1, 2, 3, 4, 5, 6],
  [1, 2, 3, 4, 5, 6, 33, 34],
];

function namesSurround(labels: readonly number[]): boolean {
  const speakers = labels.filter((label) => label < DISCRETE_LABEL);
  return (
    speakers.length > 2 &&
    !IN_PLACE.some((layout) => layout.length === speakers.length && sameList(labels.slice(0, layout.length), layout))
  );
}

/** What the notice says; the device's own names for things stay as they are. */
export const SPEAKER_LAYOUT_COPY = {
  hidden: (app: string, offered: number, outputs: number) =>
    `Your Mac is offering ${app} only ${offered} of this device's ${outputs} outputs, because of the device's speaker setup.`,
  speakers: (app: string) =>
    `Your Mac's speaker setup for this device names its outputs as surround speakers, so ${app}'s outputs may not play on the channels with the same numbers, and some may be silent.`,
  replaced: (app: string) => `${app} set this device to use all its outputs.`,
  tip: (app: string) =>
    `Use all outputs fixes this. You can also change it yourself in Audio MIDI Setup, under Configure Speakers, then restart ${app}.`,
  restart: (app: string) => `Restart ${app} to use the outputs as they are set up now.`,
  notDuringService: (app: string) => `This can be changed when no playlist is open, as ${app} restarts to use it.`,
  notChanged: "Your Mac didn't accept the change, so the speaker setup is as it was.",
  notRestarted: (app: string) => `${app} couldn't restart. Close any open playlist, then try again.`,
} as const;
