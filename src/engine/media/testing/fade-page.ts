import { crossTo, fadeTo, silence } from '../fade-to';

/** A move is heard from the next of these blocks on. */
const RENDERED_TOGETHER = 128;

type Move = readonly [
  atSec: number,
  how: 'fade' | 'cross' | 'silence',
  level: 0 | 1,
  seconds: number,
  delaySec?: number,
];

/** How a gain moves in a graph that no other load can hold up: its level after each hundredth of a second. */
export async function levelsOf(initial: number, moves: readonly Move[], lengthSec: number): Promise<number[]> {
  const context = new OfflineAudioContext(1, lengthSec * 48_000, 48_000);
  const gain = new GainNode(context, { gain: initial });
  const steady = new ConstantSourceNode(context);
  steady.connect(gain).connect(context.destination);
  steady.start();
  for (const [atSec, how, level, seconds, delaySec] of moves) {
    void context.suspend(atSec).then(() => {
      // To the page, a graph that renders ahead never runs.
      const clock = { state: 'running', currentTime: context.currentTime } as const;
      if (how === 'fade') fadeTo(clock, gain.gain, level, seconds, delaySec);
      else if (how === 'silence') silence(clock, gain.gain);
      else crossTo(clock, gain.gain, level, seconds);
      return context.resume();
    });
  }
  const sound = (await context.startRendering()).getChannelData(0);
  return Array.from({ length: lengthSec * 100 }, (_, at) => sound[at * 480 + RENDERED_TOGETHER] ?? 0);
}
