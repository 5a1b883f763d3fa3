/**
 * Media elements whose sound is taken into an audio graph. The browser holds on to such an element for as long as the
 * graph, whoever else lets go of it: over a long service they would gather, so a later slide takes it over.
 */
const sounds = new WeakMap<HTMLMediaElement, MediaElementAudioSourceNode>();
const spares = new WeakMap<BaseAudioContext, Set<HTMLMediaElement>>();

export type MediaElementKind = 'video' | 'audio';

export function takeSoundingElement(context: AudioContext, kind: MediaElementKind): HTMLMediaElement {
  for (const spare of spares.get(context) ?? []) {
    if (spare.localName !== kind) continue;
    spares.get(context)?.delete(spare);
    return spare;
  }
  const element = document.createElement(kind);
  sounds.set(element, context.createMediaElementSource(element));
  return element;
}

/** The element's way into its graph; absent for one that sounds by itself. */
export function soundOf(element: HTMLMediaElement): MediaElementAudioSourceNode | undefined {
  return sounds.get(element);
}

/** Lets go of an element's media and of what the browser holds for it: it allows a page only so many players. */
export function releaseMediaElement(element: HTMLMediaElement): void {
  element.remove();
  for (const name of element.getAttributeNames()) element.removeAttribute(name);
  element.muted = false;
  // Loading begins at this speed, and a bed that takes the element over sets none.
  element.defaultPlaybackRate = 1;
  element.load();
  // A place set for media that never came would be where the next one begins.
  element.currentTime = 0;
  const sound = sounds.get(element);
  if (!sound) return;
  sound.disconnect();
  spares.set(sound.context, (spares.get(sound.context) ?? new Set()).add(element));
}
