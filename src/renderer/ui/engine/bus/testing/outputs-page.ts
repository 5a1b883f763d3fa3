import { createWindowOutputs } from '../window-outputs';

/** A level of its own for each output, on a graph whose system has the rest of them as the device of this name. */
export async function soundOnAll(device: string) {
  const context = new AudioContext();
  const lost: string[] = [];
  const outputs = createWindowOutputs(context, {
    onLost: (reason) => lost.push(reason),
    system: { output: async () => null, openOutputs: async () => device, onChange: () => () => undefined },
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
