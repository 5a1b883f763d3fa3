/*
 * Keeps the displays awake and watches for changes to them on a session's behalf: `hold` and
 * `watch` each leave something behind in the closure, and `release` undoes both, whichever of them
 * ran.
 */
import type { FieldFacts, Log } from '../../../../shared/log';
import type { SessionDisplay } from '../../session/ports/session-ports';
import type { DisplayResolver } from './display-resolver';

export interface SessionDisplayPorts {
  /** Keeps the displays awake from `start` until `stop`. */
  readonly blocker: {
    start(): number;
    isStarted(id: number): boolean;
    stop(id: number): void;
  };
  readonly resolver: Pick<DisplayResolver, 'hasExternalDisplay' | 'onChange'>;
  readonly log: Log;
  readonly logPlayStartTopology: (context: string, extra: FieldFacts) => void;
}

export function createSessionDisplay({ blocker, resolver, log, ...ports }: SessionDisplayPorts): SessionDisplay {
  let blockerId: number | null = null;
  let unwatch: (() => void) | null = null;

  return {
    hasExternalDisplay: resolver.hasExternalDisplay,
    hold() {
      // A second start would overwrite the first id, and `release` could then stop only the later
      // block. An id of 0 counts as held too.
      if (blockerId !== null) return;
      blockerId = blocker.start();
      log.event('playback.display.sleep-blocked', { blockerId });
    },
    watch({ context, mode, onTopologyChanged }) {
      unwatch = resolver.onChange(onTopologyChanged);
      ports.logPlayStartTopology(context, { mode });
    },
    release() {
      unwatch?.();
      const held = blockerId;
      // Forgotten before the check below, so that a repeated `release` stops nothing twice and a
      // later `hold` starts a new block, even if this one had already ended.
      blockerId = null;
      if (held === null || !blocker.isStarted(held)) return;
      blocker.stop(held);
      log.event('playback.display.sleep-released', { blockerId: held });
    },
  };
}
