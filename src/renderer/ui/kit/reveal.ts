import { type RefObject, useEffect, useRef } from 'react';
import type { Unsubscribe } from '../../../shared/ipc/surfaces';
import { scrollWithin } from './scroll-within';

/**
 * For something that opens in place: it is scrolled into sight each time, within the nearest element marked `data-reveals`.
 * Where there is none, nothing moves.
 */
export function useRevealWhenOpen(isOpen: boolean): RefObject<HTMLDivElement | null> {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isOpen && element.current) return revealWhenSettled(element.current);
  }, [isOpen]);
  return element;
}

/** Once nothing that sizes it moves any more, and unless it has closed by then. */
function revealWhenSettled(element: HTMLElement): Unsubscribe {
  let isWanted = true;
  const moving = document.getAnimations().filter(({ effect, playState }) => {
    const target = effect instanceof KeyframeEffect ? effect.target : null;
    const isNear = target !== null && (target.contains(element) || element.contains(target));
    return isNear && playState === 'running' && Number.isFinite(effect?.getComputedTiming().endTime);
  });
  void Promise.allSettled(moving.map(({ finished }) => finished)).then(() => {
    const column = element.closest('[data-reveals]');
    if (isWanted && column) scrollWithin(column, element);
  });
  return () => {
    isWanted = false;
  };
}
