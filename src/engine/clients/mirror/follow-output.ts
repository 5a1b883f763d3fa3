/*
 * Turns playback pushes into calls on a mirror follower and gives that follower a narrow handle on
 * the engine. A state update is judged against the engine's own time and a clock reading taken in
 * the same push; a null state or the end of playback ends the session. The follower answers
 * through a rate trim or a seek.
 */
import type { PushChannel } from '../../../shared/ipc';
import type { WindowRole } from '../../../shared/ipc/define';
import { type Log, reasonOf } from '../../../shared/log';
import { NotSeekable } from '../../players/not-seekable';
import type { SlideEngine } from '../../slide-engine/slide-engine';
import type { Subscriptions } from '../subscriptions';
import { createMirrorFollower, type Interruption, type MirrorFollower } from './mirror-follower';

/**
 * Cancelled and completed transitions both end a crossfade. Whatever the kind, the follower drops
 * its nudge and collected gaps, then settles afresh.
 */
const INTERRUPTIONS = [
  ['playback:slide-change', 'slide-change'],
  ['playback:transition-start', 'crossfade-start'],
  ['playback:transition-cancel', 'crossfade-end'],
  ['playback:transition-complete', 'crossfade-end'],
  ['playback:pause-fade-start', 'pause-fade-start'],
  ['playback:pause-fade-cancel', 'pause-fade-end'],
  ['playback:seek', 'seek'],
] as const satisfies [PushChannel, Interruption][];

/**
 * Has a follower keep the engine in step with the output window. Called once the engine's client listens: of each push,
 * the engine has done its part before the follower judges it.
 */
export function followOutput(
  { on }: Subscriptions<WindowRole>,
  engine: Pick<SlideEngine, 'setRateTrim' | 'seek' | 'time'>,
  log: Log,
  now: () => number,
): MirrorFollower {
  const copy = {
    setRateTrim: engine.setRateTrim,
    seek(toSec: number) {
      // The follower gets no word of a failure: it has set its backoff before this call, so a
      // refused seek isn't repeated at once.
      engine.seek(toSec).catch((failure) => {
        if (failure instanceof NotSeekable) return;
        log.warn('playback.mirror.follow.refused', { action: 'seek', reason: reasonOf(failure) });
      });
    },
  };
  const follower = createMirrorFollower(copy, log);

  on('playback:state-update', (state) => {
    if (state) follower.observe(state, engine.time(), now());
    else follower.sessionEnded('session-ended');
  });
  on('playback:ended', () => follower.sessionEnded('ended'));
  for (const [channel, what] of INTERRUPTIONS) {
    on(channel, () => follower.interrupt(what, now()));
  }
  return follower;
}
