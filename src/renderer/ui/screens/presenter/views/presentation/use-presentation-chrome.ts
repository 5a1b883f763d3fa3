import { useEffect, useState } from 'react';
import { usePlaybackStore } from '../../state/playback-context';
import { selectOperatorOverlaysHidden, selectWaitingAdvance } from '../../state/selectors';

const HIDE_AFTER_MS = 3000;

/**
 * Whether the operator's bars and the pointer stand over the picture: after each movement of the mouse, for a moment. As the
 * service holds on black before the room, they go at once.
 */
export function usePresentationChrome(): boolean {
  const isPresenting = usePlaybackStore((state) => state.mode === 'presentation');
  const holdsBeforeRoom = usePlaybackStore(
    (state) => selectWaitingAdvance(state) && selectOperatorOverlaysHidden(state),
  );
  const [isVisible, setIsVisible] = useState(true);

  useEffect(() => {
    if (!isPresenting) return;
    let timer: ReturnType<typeof setTimeout>;
    function show(): void {
      clearTimeout(timer);
      timer = setTimeout(setIsVisible, HIDE_AFTER_MS, false);
      setIsVisible(true);
    }
    show();
    window.addEventListener('mousemove', show);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('mousemove', show);
    };
  }, [isPresenting]);

  // After the effect above, where both begin together.
  useEffect(() => {
    if (holdsBeforeRoom) setIsVisible(false);
  }, [holdsBeforeRoom]);

  return isPresenting && isVisible;
}
