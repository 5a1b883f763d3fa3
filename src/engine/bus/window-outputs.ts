import { reasonOf } from '../../shared/log';
import { endSoftly } from '../media/end-softly';
import { fadeTo, SOFT_EDGE_SEC, silence } from '../media/fade-to';
import {
  contextOutputs,
  type DeviceList,
  type GraphOutputs,
  MAX_SYSTEM_OUTPUTS,
  openFirstOutputs,
  outputsOf,
} from './output-device';
import { type SystemSound, systemSound } from './system-sound';

/**
 * The way of a graph's sound to its device. Most of it leaves as the browser offers it. Where that has too few outputs, all
 * of it leaves through a media element, so that nothing drifts apart: eight outputs, heard some 60 ms later.
 */
export interface WindowOutputs extends GraphOutputs {
  /** Takes a channel for each output; one whose output isn't open is silent, and never moves onto another. */
  readonly input: AudioNode;
  /** Settles once what was opened last can be heard; answers whether it is. */
  whenOpen(): Promise<boolean>;
  /** Closes the graph. Its sound goes first, then `silent` is called, which may take apart what made it. */
  close(silent?: () => void): void;
}

export interface WindowOutputsOptions {
  /** A graph that nobody hears has its outputs open in name alone. */
  readonly isHeard?: boolean;
  /** The device's further outputs can't be had after all: all sound leaves through the first two. */
  readonly onLost?: (reason: string) => void;
  readonly system?: SystemSound;
  readonly list?: Pick<DeviceList, 'enumerateDevices'>;
}

export function createWindowOutputs(context: AudioContext, options: WindowOutputsOptions = {}): WindowOutputs {
  const { isHeard = true, onLost, system = systemSound, list = navigator.mediaDevices } = options;
  const graph = contextOutputs(context);
  const input = new GainNode(context, { channelInterpretation: 'discrete' });
  // A click for output 3 must never be mixed into the first two.
  const straight = new GainNode(context, {
    channelCount: Math.max(graph.opened, 2),
    channelCountMode: 'explicit',
    channelInterpretation: 'discrete',
  });
  input.connect(straight).connect(context.destination);
  /** Null while the sound leaves as the browser offers it. */
  let wideCount: number | null = null;
  let way: WideWay | null = null;
  /** Counts the ways that were asked for: one that comes late isn't taken. */
  let asked = 0;
  let opening = Promise.resolve(true);

  function goStraight(leave: 'close' | 'cut' = 'close') {
    if (!way) return;
    void way[leave]();
    way = null;
    fadeTo(context, straight.gain, 1, SOFT_EDGE_SEC);
  }

  async function goWide(): Promise<boolean> {
    asked += 1;
    const own = asked;
    try {
      const next = await openWideWay(context, input, system, list);
      if (own !== asked) {
        next.close();
        return false;
      }
      way = next;
      fadeTo(context, straight.gain, 0, SOFT_EDGE_SEC);
      fadeTo(context, next.gate.gain, 1, SOFT_EDGE_SEC);
      return true;
    } catch (failure) {
      if (own === asked) {
        wideCount = null;
        onLost?.(reasonOf(failure));
      }
      return false;
    }
  }

  // What leads to a device that has gone ends on another one, whose outputs lead elsewhere: not even its last moment is played out.
  const unfollow = system.onChange(() => {
    if (wideCount === null || !isHeard) return;
    goStraight('cut');
    opening = goWide();
  });

  return {
    input,
    get opened() {
      return wideCount ?? graph.opened;
    },
    open(count) {
      if (count > Math.max(outputsOf(context), 2)) {
        const isWide = wideCount !== null;
        wideCount = count;
        if (isHeard && !isWide) opening = goWide();
        return;
      }
      asked += 1;
      goStraight();
      wideCount = null;
      graph.open(count);
      straight.channelCount = Math.max(count, 2);
    },
    whenOpen: () => opening,
    close(silent) {
      unfollow();
      asked += 1;
      endSoftly(context, input.gain, async () => {
        silent?.();
        await way?.close();
        // Only one that is closed already refuses.
        await context.close().catch(() => undefined);
      });
    },
  };
}

/**
 * The channels of a sound with eight, by the output that each leads to: front, rear and side, left and right each, then the low
 * effects and the centre.
 */
const CHANNEL_OF_OUTPUT = [0, 1, 4, 5, 6, 7, 3, 2];

/** By then, what was on its way through the element has been heard. */
const HEARD_OUT_MS = 300;

interface WideWay {
  /** Closed at first. */
  readonly gate: GainNode;
  /** Fades out, and settles once what is on its way has been played. */
  close(): Promise<void>;
  cut(): void;
}

async function openWideWay(
  context: AudioContext,
  from: AudioNode,
  system: SystemSound,
  list: Pick<DeviceList, 'enumerateDevices'>,
): Promise<WideWay> {
  const device = await openFirstOutputs(MAX_SYSTEM_OUTPUTS, system, list);
  if (!device) throw new Error('the system has no way to them');
  const wide = {
    channelCount: MAX_SYSTEM_OUTPUTS,
    channelCountMode: 'explicit',
    channelInterpretation: 'discrete',
  } as const;
  const gate = new GainNode(context, { ...wide, gain: 0 });
  const stream = new MediaStreamAudioDestinationNode(context, wide);
  const outputs = new ChannelSplitterNode(context, { numberOfOutputs: MAX_SYSTEM_OUTPUTS });
  const channels = new ChannelMergerNode(context, { numberOfInputs: MAX_SYSTEM_OUTPUTS });
  from.connect(gate).connect(outputs);
  for (const [output, channel] of CHANNEL_OF_OUTPUT.entries()) outputs.connect(channels, output, channel);
  channels.connect(stream);
  const element = new Audio();
  element.srcObject = stream.stream;

  function end() {
    element.pause();
    element.srcObject = null;
    from.disconnect(gate);
    for (const node of [gate, outputs, channels]) node.disconnect();
  }

  try {
    await element.setSinkId(device.deviceId);
    await element.play();
  } catch (failure) {
    end();
    throw failure;
  }
  return {
    gate,
    async close() {
      silence(context, gate.gain);
      await new Promise((resolve) => setTimeout(resolve, HEARD_OUT_MS));
      end();
    },
    cut: end,
  };
}
