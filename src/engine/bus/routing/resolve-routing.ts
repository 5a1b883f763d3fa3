import type { AudioRig } from '../../../shared/settings/rigs';
import {
  bandOutputs,
  type ChannelMap,
  type MonitorSuppression,
  overlap,
  type SendDrop,
  sameOutputs,
  songMainMoved,
} from '../channel-map';

/**
 * Where everything plays on a device of `outputs` outputs. The click and the cues never reach the congregation: a
 * monitor that can't have its outputs is silent. The band is never lost: what can't move stays on the first outputs.
 */
export function resolveRouting(rig: AudioRig, outputs: number, mono: boolean, oldAppStereo = false): ChannelMap {
  const device: Device = { outputs: Math.max(1, outputs), mono };
  const standard = mainOnly(device);
  switch (rig.layout) {
    case 'standard':
      return placeVocals(standard, rig, oldAppStereo);
    case 'split':
      return {
        ...standard,
        ...everySoundOn([1], true),
        ...(device.outputs < 2 ? { monitorSuppressed: 'unreachable' } : { monitor: [2] }),
      };
    case 'interface': {
      const band = moveSongs(placeVocals(moveMain(standard, rig, device), rig, oldAppStereo), rig, device);
      return placeSends(placeMonitor(band, rig, device), rig, device);
    }
  }
}

interface Device {
  readonly outputs: number;
  /** The speakers are one channel. */
  readonly mono: boolean;
}

function mainOnly({ outputs, mono }: Device): ChannelMap {
  return {
    ...everySoundOn(outputs < 2 ? [1] : [1, 2], mono || outputs < 2),
    mainMoved: false,
    mainUnreachable: false,
    songMainUnreachable: false,
    monitor: null,
    monitorSuppressed: null,
    sends: {},
    droppedSends: {},
    vocals: null,
    splitTrackAsRecorded: false,
  };
}

function everySoundOn(main: readonly number[], mainMono: boolean) {
  return { main, mainMono, songMain: main, songMainMono: mainMono };
}

function moveMain(map: ChannelMap, rig: AudioRig, device: Device): ChannelMap {
  const main = ascending(rig.main);
  if (sameOutputs(main, [1, 2]) || sameOutputs(main, map.main)) return map;
  if (!reaches(device, main)) return { ...map, mainUnreachable: true };
  return { ...map, ...everySoundOn(main, device.mono || main.length === 1), mainMoved: true };
}

/** Only a main of two outputs has one to give to the vocals. */
function placeVocals(map: ChannelMap, { vocals }: AudioRig, oldAppStereo: boolean): ChannelMap {
  const [first, second] = map.main;
  if (first === undefined || second === undefined) return map;
  if (vocals === 'own') return { ...map, ...everySoundOn([first], true), vocals: second };
  return vocals === undefined ? { ...map, splitTrackAsRecorded: oldAppStereo && !map.mainMono } : map;
}

function moveSongs(map: ChannelMap, rig: AudioRig, device: Device): ChannelMap {
  const songMain = ascending(rig.songMain);
  if (sameOutputs(songMain, ascending(rig.main))) return map;
  if (map.vocals !== null && songMain.includes(map.vocals)) return map;
  if (!reaches(device, songMain)) return { ...map, songMainUnreachable: true };
  return { ...map, songMain, songMainMono: device.mono || songMain.length === 1 };
}

function placeMonitor(map: ChannelMap, rig: AudioRig, device: Device): ChannelMap {
  const monitor = ascending(rig.monitor);
  const monitorSuppressed = suppressionOf(monitor, map, device);
  return monitorSuppressed || monitor.length === 0 ? { ...map, monitorSuppressed } : { ...map, monitor };
}

function suppressionOf(monitor: readonly number[], map: ChannelMap, device: Device): MonitorSuppression | null {
  if (!reaches(device, monitor)) return 'unreachable';
  // Once the songs have left a main that stands where it always does, no band plays there during a song. A main that
  // was moved stays the congregation's.
  const mainIsHeard = map.mainMoved || !songMainMoved(map);
  if (mainIsHeard && overlap(monitor, map.main)) return 'overlapsMain';
  return overlap(monitor, bandOutputs(map)) ? 'overlapsBand' : null;
}

function placeSends(map: ChannelMap, rig: AudioRig, device: Device): ChannelMap {
  const sends: Record<string, number> = {};
  const droppedSends: Record<string, SendDrop> = {};
  for (const [group, output] of Object.entries(rig.sends)) {
    if (!reaches(device, [output])) droppedSends[group] = 'unreachable';
    else if (map.monitor?.includes(output)) droppedSends[group] = 'overlapsMonitor';
    else sends[group] = output;
  }
  return { ...map, sends, droppedSends };
}

function ascending(outputs: readonly number[]): readonly number[] {
  return [...new Set(outputs)].sort((a, b) => a - b);
}

function reaches(device: Device, outputs: readonly number[]): boolean {
  return outputs.every((output) => output >= 1 && output <= device.outputs);
}
