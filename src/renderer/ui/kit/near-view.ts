import { type RefObject, useEffect, useState } from 'react';

/** Far enough that nobody scrolls faster than it is drawn. */
const MARGIN = '900px 0px';

const followed = new WeakMap<Element, (isNear: boolean) => void>();
let observer: IntersectionObserver | undefined;

/** Tells whenever an element comes near enough to be looked at, and when it no longer is. */
export function followView(element: Element, tell: (isNear: boolean) => void): () => void {
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) followed.get(target)?.(isIntersecting);
    },
    // The margin of the lists that scroll within the window; older types don't know it.
    { scrollMargin: MARGIN, rootMargin: MARGIN } as IntersectionObserverInit,
  );
  followed.set(element, tell);
  observer.observe(element);
  return () => observer?.unobserve(element);
}

/** Whether an element has come near enough to be looked at; then it stays so. Of hundreds of cards a window shows eight. */
export function useNearView(element: RefObject<Element | null>, startsNear: boolean): boolean {
  const [isNear, setIsNear] = useState(startsNear);
  useEffect(() => {
    if (isNear || !element.current) return;
    return followView(element.current, (isNow) => isNow && setIsNear(true));
  }, [element, isNear]);
  return isNear;
}
