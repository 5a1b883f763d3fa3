import { type RefObject, useEffect, useState } from 'react';

/** Far enough that nobody scrolls faster than it is drawn. */
const MARGIN = '900px 0px';

const waiting = new WeakMap<Element, () => void>();
let observer: IntersectionObserver | undefined;

function observe(element: Element, near: () => void): () => void {
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) if (isIntersecting) waiting.get(target)?.();
    },
    // The margin of the lists that scroll within the window; older types don't know it.
    { scrollMargin: MARGIN, rootMargin: MARGIN } as IntersectionObserverInit,
  );
  waiting.set(element, near);
  observer.observe(element);
  return () => observer?.unobserve(element);
}

/** Whether an element has come near enough to be looked at; then it stays so. Of hundreds of cards a window shows eight. */
export function useNearView(element: RefObject<Element | null>, startsNear: boolean): boolean {
  const [isNear, setIsNear] = useState(startsNear);
  useEffect(() => {
    if (isNear || !element.current) return;
    return observe(element.current, () => setIsNear(true));
  }, [element, isNear]);
  return isNear;
}
