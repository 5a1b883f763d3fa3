import { createIdentifyTone } from '../identify-tone';
import { createWindowOutputs } from '../window-outputs';

const systemWith = (device: string) => ({
  output: async () => null,
  openOutputs: async () => device,
  onChange: () => () => undefined,
});

/** A level of its own for each output, on a graph whose system has the rest of them as the device of this name. */
export async function soundOnAll(device: string) {
  const context = new AudioContext();
  const lost: string[] = [];
  const outputs = createWindowOutputs(context, {
    onLost: (reason) => lost.push(reason),
    system: systemWith(device),
  });
  const levels = new ChannelMergerNode(context, { numberOfInputs: 8 });
  for (let output = 0; output < 8; output += 1) {
    const level = new ConstantSourceNode(context, { offset: (output + 1) / 10 });
    level.connect(levels, 0, output);
    level.start();
  }
  levels.connect(outputs.input);
  await context.resume();
  return { outputs, lost };
}

/** Tries one of a device's eight outputs. */
export async function tryOutput(device: string, output: number) {
  const context = new AudioContext();
  const outputs = createWindowOutputs(context, { system: systemWith(device) });
  const answer = await createIdentifyTone({ context, outputs, deviceOutputs: () => 8 }).play(output, {
    sessionOpen: false,
  });
  return { answer, close: () => context.close() };
}
