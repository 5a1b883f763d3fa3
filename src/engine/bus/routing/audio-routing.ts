import { type Log, reasonOf } from '../../../shared/log';
import { type AudioRig, STANDARD_RIG, type StoredRigs } from '../../../shared/settings/rigs';
import type { SpeakersSetting } from '../../../shared/settings/speakers';
import {
  type ChannelMap,
  type MainLanding,
  mainLanding,
  outputCount,
  type RoutingInForce,
  type SoundPlacement,
  soundPlacement,
} from '../channel-map';
import { DEFAULT_OUTPUT_DEVICE, type GraphOutputs, type OutputDevice } from '../output-device';
import { logRouting } from './log-routing';
import { onOpenOutputs } from './open-outputs';
import { resolveRouting } from './resolve-routing';

/** The routing in force in one audio graph: the rig of the device it plays on, on the outputs it has open. */
export interface AudioRouting {
  readonly map: ChannelMap;
  readonly device: OutputDevice;
  readonly rig: AudioRig;
  /** Per cent. */
  readonly monitorLevel: number;
  readonly speakers: SpeakersSetting;
  readonly inForce: RoutingInForce;
  /** The rig's outputs open only when the session ends, since opening them would interrupt its sound. */
  readonly outputsWaitForNextStart: boolean;
  /** Where a moved main lands now; null while it plays on the first outputs. */
  readonly mainLanding: MainLanding | null;
  readonly placement: SoundPlacement;

  setMono(mono: boolean): void;
  setSpeakers(speakers: SpeakersSetting): void;
  setRigs(rigs: StoredRigs): void;
  sessionStarted(): void;
  sessionEnded(): void;
  /** The system's devices changed: until the device is read again, the routing is unsettled. */
  deviceChanging(): void;
  setDevice(device: OutputDevice): void;
  /** Tells each change of the map, of the monitor's level, of the outputs and of whether the device is settled. */
  subscribe(listener: (map: ChannelMap) => void): () => void;
}

export interface AudioRoutingOptions {
  readonly mono: boolean;
  readonly oldAppStereo?: boolean;
  /** Without one, the routing is a placeholder until the device is read. */
  readonly device?: OutputDevice;
  readonly rigs?: StoredRigs;
  /** Only the audible window's routing is logged. */
  readonly log?: Log | undefined;
  /** Without them nothing is ever opened, and nothing waits. */
  readonly outputs?: GraphOutputs;
}

/** The outputs a graph has open until it is asked for more. */
const SYSTEM_OUTPUTS = 2;

export function createAudioRouting(options: AudioRoutingOptions): AudioRouting {
  const { log, outputs } = options;
  let speakers: SpeakersSetting = { mono: options.mono, oldAppStereo: options.oldAppStereo ?? false };
  let { device = DEFAULT_OUTPUT_DEVICE, rigs = {} } = options;
  let deviceKnown = options.device !== undefined;
  let settled = true;
  let inSession = false;
  /** The count that the graph refused to open on this device. */
  let refused: number | null = null;
  let map = resolve();
  let monitorLevel = rig().monitorLevel;
  const listeners = new Set<(map: ChannelMap) => void>();
  if (deviceKnown) record();

  function rig(): AudioRig {
    // It may stand for any device: a rig stored under its id could put the click on the room's speakers.
    if (device.id === DEFAULT_OUTPUT_DEVICE.id) return STANDARD_RIG;
    return rigs[device.id]?.rig ?? STANDARD_RIG;
  }

  function resolve(): ChannelMap {
    return resolveRouting(rig(), device.outputs, speakers.mono, speakers.oldAppStereo);
  }

  function record() {
    if (log) logRouting(log, rig().layout, device.outputs, map);
  }

  function opened(): number {
    return outputs?.opened ?? SYSTEM_OUTPUTS;
  }

  /** The count of outputs to open; null when it is right as it is. */
  function target(): number | null {
    if (!outputs) return null;
    const wanted = outputCount(resolve());
    if (wanted > SYSTEM_OUTPUTS) return wanted === opened() ? null : wanted;
    return opened() > SYSTEM_OUTPUTS ? SYSTEM_OUTPUTS : null;
  }

  function isWaiting(): boolean {
    const count = target();
    return count !== null && count > opened() && count !== refused;
  }

  function openOutputs() {
    const count = target();
    if (!outputs || count === null || count === refused) return;
    try {
      outputs.open(count);
      refused = null;
    } catch (failure) {
      refused = count;
      log?.warn('engine.audio-routing.outputs-not-opened', { outputs: count, reason: reasonOf(failure) });
    }
  }

  /** Takes a change over; answers whether the map is another one. */
  function change({ tell = false, mayOpen = !inSession } = {}): boolean {
    if (!mayOpen) return update(tell);
    const before = { opened: opened(), waiting: isWaiting() };
    openOutputs();
    return update(tell || opened() !== before.opened || isWaiting() !== before.waiting);
  }

  function update(tell: boolean): boolean {
    const next = resolve();
    const level = rig().monitorLevel;
    const changed = JSON.stringify(next) !== JSON.stringify(map);
    if (!changed && level === monitorLevel && !tell) return false;
    map = next;
    monitorLevel = level;
    if (changed && deviceKnown) record();
    tellListeners();
    return changed;
  }

  function tellListeners() {
    for (const listener of [...listeners]) listener(map);
  }

  /** A moved main that waits for its outputs plays on the first ones. */
  function heard(): ChannelMap {
    return map.mainMoved && outputs ? onOpenOutputs(map, opened()) : map;
  }

  return {
    get map() {
      return map;
    },
    get device() {
      return device;
    },
    get rig() {
      return rig();
    },
    get monitorLevel() {
      return monitorLevel;
    },
    get speakers() {
      return speakers;
    },
    get inForce() {
      return { map, monitorLevel, settled, outputs: opened() };
    },
    get outputsWaitForNextStart() {
      return isWaiting();
    },
    get mainLanding() {
      return mainLanding(heard());
    },
    get placement() {
      return soundPlacement(heard());
    },
    setMono(mono) {
      speakers = { ...speakers, mono };
      change();
    },
    setSpeakers(next) {
      speakers = next;
      change();
    },
    setRigs(next) {
      rigs = next;
      change();
    },
    sessionStarted() {
      inSession = true;
    },
    sessionEnded() {
      inSession = false;
      change();
    },
    deviceChanging() {
      if (!settled) return;
      settled = false;
      tellListeners();
    },
    setDevice(next) {
      const isFirst = !deviceKnown;
      const isNew = isFirst || next.id !== device.id || next.outputs !== device.outputs;
      const tell = !settled;
      if (isNew) refused = null;
      device = next;
      deviceKnown = true;
      settled = true;
      // A new device has interrupted the sound already. The first reading may come after a session began, whose click
      // would otherwise have no output until it ends.
      const changed = change({ tell, mayOpen: isNew || !inSession });
      if (isFirst && !changed) record();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
