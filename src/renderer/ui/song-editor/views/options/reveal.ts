import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { scrollWithin } from '../../../kit/scroll-within';

/** Scrolls what has been opened into its own column's sight, once nothing moves it any more. The editor itself never scrolls. */
export function revealWhenSettled(element: HTMLElement): Unsubscribe {
  let isWanted = true;
  const moving = document.getAnimations().filter(({ effect, playState }) => {
    const target = effect instanceof KeyframeEffect ? effect.target : null;
    const isNear = target !== null && (target.contains(element) || element.contains(target));
    return isNear && playState === 'running' && Number.isFinite(effect?.getComputedTiming().endTime);
  });
  void Promise.allSettled(moving.map(({ finished }) => finished)).then(() => {
    const column = element.closest('.qx-editor-options .qx-editor-scroll');
    if (isWanted && column) scrollWithin(column, element);
  });
  return () => {
    isWanted = false;
  };
}
