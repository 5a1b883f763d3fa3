/** What a node's first channel sounded like between the call and `stop`, sample by sample. For use in a page. */
export async function recordSound(node: AudioNode): Promise<{ stop(): Promise<Float32Array> }> {
  const name = `recorder-${crypto.randomUUID()}`;
  const address = URL.createObjectURL(new Blob([recorderNamed(name)], { type: 'text/javascript' }));
  await node.context.audioWorklet.addModule(address);
  URL.revokeObjectURL(address);
  const recorder = new AudioWorkletNode(node.context, name);
  const blocks: Float32Array[] = [];
  recorder.port.onmessage = ({ data }) => blocks.push(data);
  node.connect(recorder).connect(node.context.destination);

  return {
    async stop() {
      node.disconnect(recorder);
      // The last blocks are still on their way from the audio thread.
      await new Promise((resolve) => setTimeout(resolve, 50));
      const sound = new Float32Array(blocks.reduce((length, block) => length + block.length, 0));
      let at = 0;
      for (const block of blocks) {
        sound.set(block, at);
        at += block.length;
      }
      return sound;
    },
  };
}

/** A name registers only once in an audio graph. */
function recorderNamed(name: string): string {
  return `
    registerProcessor('${name}', class extends AudioWorkletProcessor {
      process([[channel]]) {
        if (channel) this.port.postMessage(channel.slice());
        return true;
      }
    });
  `;
}
