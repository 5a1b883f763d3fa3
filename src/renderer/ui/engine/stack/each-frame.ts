/**
 * Calls `step` on every display frame with the milliseconds since the start, until it answers false or the answered
 * function stops it.
 */
export type EachFrame = (step: (elapsedMs: number) => boolean) => () => void;

type View = Pick<
  Window,
  'performance' | 'requestAnimationFrame' | 'cancelAnimationFrame' | 'setInterval' | 'clearInterval'
>;

/** A minimised window gets no display frames, yet its sound fades on: then steps come this far apart. */
const UNSEEN_STEP_MS = 100;

export function createEachFrame(view: View): EachFrame {
  return (step) => {
    const startedAt = view.performance.now();
    let steppedAt = startedAt;
    let frame = view.requestAnimationFrame(onFrame);
    const unseen = view.setInterval(() => {
      const now = view.performance.now();
      if (now - steppedAt >= UNSEEN_STEP_MS) advance(now);
    }, UNSEEN_STEP_MS);

    function onFrame(at: number) {
      frame = view.requestAnimationFrame(onFrame);
      advance(at);
    }

    function advance(at: number) {
      steppedAt = at;
      // A frame's own time may lie before the call that waited for it.
      if (!step(Math.max(0, at - startedAt))) stop();
    }

    function stop() {
      view.cancelAnimationFrame(frame);
      view.clearInterval(unseen);
    }

    return stop;
  };
}
