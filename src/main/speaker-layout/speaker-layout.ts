import type { SpeakerLayoutReading } from '../../shared/ipc/shell';
import { type Log, reasonOf } from '../../shared/log';
import { DISCRETE_LABEL, SAVED_SPEAKER_LAYOUTS_KEY } from '../../shared/settings/speaker-layout';
import { numberOrNull, parseJson, recordOf, textOrNull } from '../../shared/values/json';
import type { Result } from '../../shared/values/result';

/**
 * What macOS takes the outputs of the current sound device for. A device that it takes for surround speakers hides outputs
 * or moves sounds; the operator can have all of them numbered, and put back what was there before.
 */
export interface SpeakerLayout {
  /** Null where there is no such thing, and where it can't be read. */
  get(): Promise<SpeakerLayoutReading | null>;
  useAllOutputs(uid: unknown): Promise<Result>;
  putBack(uid: unknown): Promise<Result>;
  /** A window's sound takes up a new layout only when it opens. */
  restart(): Result;
}

export interface SpeakerLayoutPorts {
  readonly isMac: boolean;
  /** Runs the program that reads and writes layouts; answers its output, or rejects with its words. */
  runHelper(args: readonly string[]): Promise<string>;
  readonly settings: {
    get(key: string): unknown;
    set(key: string, value: unknown): void;
  };
  /** Whether a service runs, which a restart would end. */
  isServiceActive(): boolean;
  relaunch(): void;
  readonly log: Log;
}

interface Device extends Pick<SpeakerLayoutReading, 'uid' | 'name' | 'outputs' | 'labels'> {
  readonly transport: string | null;
  /** As the program takes it back; null for a device without one. */
  readonly layout: string | null;
}

const PLAYLIST_OPEN = 'A playlist is open.';
/** HDMI and DisplayPort. */
const DISPLAYS = ['hdmi', 'dprt'];

export function createSpeakerLayout(ports: SpeakerLayoutPorts): SpeakerLayout {
  const { isMac, runHelper, settings, isServiceActive, log } = ports;

  async function readDevice(): Promise<Device | null> {
    if (!isMac) return null;
    try {
      return deviceOf(await runHelper(['read']));
    } catch (failure) {
      log.warn('shell.speaker-layout.read-failed', { reason: reasonOf(failure) });
      return null;
    }
  }

  const saved = () =>
    new Map(
      Object.entries(recordOf(settings.get(SAVED_SPEAKER_LAYOUTS_KEY))).flatMap(([uid, stored]) => {
        const layout = textOrNull(stored);
        return layout === null ? [] : [[uid, layout]];
      }),
    );

  function save(uid: string, layout: string | null): void {
    const layouts = saved();
    if (layout === null) layouts.delete(uid);
    else layouts.set(uid, layout);
    settings.set(SAVED_SPEAKER_LAYOUTS_KEY, Object.fromEntries(layouts));
  }

  /** Changes the device that the operator saw, as long as it is the one that plays. The work answers what speaks against it. */
  async function change(uid: unknown, work: (device: Device) => Promise<string | null>): Promise<Result> {
    if (isServiceActive()) return refused(PLAYLIST_OPEN);
    const device = await readDevice();
    if (!device) return refused('The speaker setup could not be read.');
    if (device.uid !== uid) return refused('This device is no longer the one playing.');
    try {
      const refusal = await work(device);
      return refusal === null ? { success: true } : refused(refusal);
    } catch (failure) {
      const reason = reasonOf(failure);
      log.warn('shell.speaker-layout.write-failed', { reason });
      return refused(reason);
    }
  }

  return {
    async get() {
      const device = await readDevice();
      if (!device) return null;
      const { transport, layout, ...reading } = device;
      const display = DISPLAYS.includes(transport?.trim() ?? '');
      return { ...reading, display, hasLayout: layout !== null, saved: saved().has(device.uid) };
    },
    useAllOutputs: (uid) =>
      change(uid, async ({ uid: id, outputs, labels, layout }) => {
        // Pressed again, the first layout is still the one to put back.
        const isFirst = layout !== null && !saved().has(id);
        if (isFirst) save(id, layout);
        try {
          await runHelper(['write', id, allOutputsLayout(outputs).toString('base64')]);
        } catch (failure) {
          if (isFirst && (await readDevice())?.layout === layout) save(id, null);
          throw failure;
        }
        const speakers = labels?.filter((label) => label < DISCRETE_LABEL).length ?? 0;
        log.event('shell.speaker-layout.all-outputs', { outputs, speakers });
        return null;
      }),
    putBack: (uid) =>
      change(uid, async ({ uid: id, outputs }) => {
        const layout = saved().get(id);
        if (layout === undefined) return 'No speaker setup is kept for this device.';
        await runHelper(['write', id, layout]);
        save(id, null);
        log.event('shell.speaker-layout.put-back', { outputs });
        return null;
      }),
    restart() {
      if (isServiceActive()) return refused(PLAYLIST_OPEN);
      ports.relaunch();
      return { success: true };
    },
  };
}

const refused = (error: string): Result => ({ success: false, error });

/** Reads the program's one line. */
function deviceOf(line: string): Device {
  const { uid, name, outputs: count, labels, transport, layout } = recordOf(parseJson(line));
  const [id, outputs] = [textOrNull(uid), numberOrNull(count)];
  if (id === null || outputs === null) throw new Error('the helper gave no device');
  return {
    uid: id,
    name: textOrNull(name) ?? '',
    outputs,
    labels: Array.isArray(labels) ? labels.filter((label) => typeof label === 'number') : null,
    transport: textOrNull(transport),
    layout: textOrNull(layout),
  };
}

const HEADER_BYTES = 12;
const CHANNEL_BYTES = 20;

/** An `AudioChannelLayout` that numbers each output. One that names no channels would leave small devices on stereo. */
function allOutputsLayout(outputs: number): Buffer {
  const layout = Buffer.alloc(HEADER_BYTES + CHANNEL_BYTES * outputs);
  layout.writeUInt32LE(outputs, 8);
  for (let output = 0; output < outputs; output += 1) {
    layout.writeUInt32LE(DISCRETE_LABEL + output, HEADER_BYTES + CHANNEL_BYTES * output);
  }
  return layout;
}
