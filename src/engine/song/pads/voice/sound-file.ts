/** A small sound file, read and decoded whole at the graph's own rate. Rejects with why not. */
export async function decodedFile(context: BaseAudioContext, url: string): Promise<AudioBuffer> {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`the pad file answered ${answer.status}`);
  return context.decodeAudioData(await answer.arrayBuffer());
}
