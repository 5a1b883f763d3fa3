/**
 * Calls `step` on every display frame with the milliseconds since the start, until it answers false or the answered
 * function stops it.
 */
export type EachFrame = (step: (elapsedMs: number) => boolean) => () => void;

type View = Pick<
  Window,
  'performance' | 'requestAnimationFrame' | 'cancelAnimationFrame' | 'setInterval' | 'clearInterval'
>;

/** How far steps are apart without display frames: a minimised window gets none, yet its sound fades on. */
const RARE_STEP_MS = 100;

interface Move {
  readonly step: (elapsedMs: number) => boolean;
  readonly startedAt: number;
}

/**
 * However much moves in a window, it asks for its frames once; not at all where `spared`, since on a slow computer the
 * fade of a still copy costs the output its frames.
 */
export function createEachFrame(view: View, { spared = false } = {}): EachFrame {
  const moving = new Set<Move>();
  let steppedAt = 0;
  let frame = 0;
  let rare = 0;

  function start() {
    steppedAt = view.performance.now();
    if (!spared) frame = view.requestAnimationFrame(onFrame);
    rare = view.setInterval(() => {
      const now = view.performance.now();
      if (now - steppedAt >= RARE_STEP_MS) advance(now);
    }, RARE_STEP_MS);
  }

  function onFrame(at: number) {
    frame = view.requestAnimationFrame(onFrame);
    advance(at);
  }

  function advance(at: number) {
    steppedAt = at;
    for (const move of moving) {
      // A frame's own time may lie before a start that it has seen.
      if (at > move.startedAt && !move.step(at - move.startedAt)) stop(move);
    }
  }

  function stop(move: Move) {
    if (!moving.delete(move) || moving.size > 0) return;
    view.cancelAnimationFrame(frame);
    view.clearInterval(rare);
  }

  return (step) => {
    if (moving.size === 0) start();
    const move = { step, startedAt: view.performance.now() };
    moving.add(move);
    return () => stop(move);
  };
}
