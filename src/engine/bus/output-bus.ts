import { type MainLanding, sameLanding } from './channel-map';
import { landMain } from './land-main';
import { contextOutputs } from './output-device';
import type { AudioRouting } from './routing/audio-routing';
import { createStereoPair } from './stereo-pair';
import type { WindowOutputs } from './window-outputs';

/** The one way of a window's sound to the device: input, landing, master, pause fade. */
export interface OutputBus {
  readonly context: AudioContext;
  /** The main's stereo pair: where players of plain media connect. */
  readonly input: GainNode;
  /** Stays at 1 and keeps every channel apart: where multitrack songs connect. */
  readonly masterGain: GainNode;
  /** The one level that a fade to black moves. */
  readonly pauseFadeGain: GainNode;
  /** How many outputs of the device it reaches now. */
  readonly openOutputs: number;
  dispose(): void;
}

/** Without a routing the main is never moved; without outputs the sound leaves as the browser offers it. */
export function createOutputBus(
  context: AudioContext,
  routing?: Pick<AudioRouting, 'mainLanding' | 'subscribe'>,
  outputs: Pick<WindowOutputs, 'input' | 'opened'> = Object.assign(contextOutputs(context), {
    input: context.destination,
  }),
): OutputBus {
  const input = createStereoPair(context);
  const masterGain = new GainNode(context, { channelInterpretation: 'discrete' });
  const pauseFadeGain = new GainNode(context, { channelInterpretation: 'discrete' });
  masterGain.connect(pauseFadeGain).connect(outputs.input);

  let landing: MainLanding | null = routing?.mainLanding ?? null;
  let landingNodes = landMain(context, input, masterGain, landing);
  const unfollow = routing?.subscribe(() => {
    if (sameLanding(routing.mainLanding, landing)) return;
    takeOffLanding();
    landing = routing.mainLanding;
    landingNodes = landMain(context, input, masterGain, landing);
  });

  function takeOffLanding() {
    for (const node of [input, ...landingNodes]) node.disconnect();
  }

  return {
    context,
    input,
    masterGain,
    pauseFadeGain,
    get openOutputs() {
      return outputs.opened;
    },
    dispose() {
      unfollow?.();
      pauseFadeGain.disconnect();
      masterGain.disconnect();
      takeOffLanding();
    },
  };
}
