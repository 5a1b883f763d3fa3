import processorsUrl from './song-processors?worker&url';

const added = new WeakMap<BaseAudioContext, Promise<void>>();

/** Readies an audio graph for the deck and the key stage, once; after a failure, the next call tries again. */
export function addSongProcessors(context: BaseAudioContext): Promise<void> {
  const adding = added.get(context) ?? context.audioWorklet.addModule(processorsUrl);
  added.set(context, adding);
  adding.catch(() => added.delete(context));
  return adding;
}
