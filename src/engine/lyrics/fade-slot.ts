/** Holds one thing of the layer at a time. */
export interface FadeSlot {
  /** Fades the element in over the one before it, which fades out beneath; `atOnce` it replaces it. */
  show(element: HTMLElement | null, how?: { atOnce: boolean }): void;
}

const FADE: KeyframeAnimationOptions = { duration: 150, easing: 'ease-in-out' };

export function createFadeSlot(parent: HTMLElement): FadeSlot {
  let current: HTMLElement | null = null;
  return {
    show(element, { atOnce } = { atOnce: false }) {
      const leaving = current;
      current = element;
      if (element) parent.append(element);
      if (atOnce) {
        leaving?.remove();
        return;
      }
      element?.animate({ opacity: [0, 1] }, FADE);
      const fade = leaving?.animate({ opacity: 0 }, { ...FADE, fill: 'forwards' });
      if (fade) fade.onfinish = () => leaving?.remove();
    },
  };
}
