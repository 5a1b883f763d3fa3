import type { OutputWindowState } from '../../../shared/playback/output-state';
import type { PlaybackPublicState } from '../../../shared/playback/session-records';
import type { DisplayRecord } from './displays/display';
import type { OutputWindow } from './output-window';

export interface SessionFollowerPorts {
  /** Null while no session runs. */
  readonly publicState: () => PlaybackPublicState | null;
  readonly resolveDisplay: () => DisplayRecord | null;
  readonly window: Pick<OutputWindow<unknown>, 'open' | 'close' | 'scheduleDeferredClose' | 'heldDisplay'>;
  /** The controller's stage is a muted copy while the window is open, and what the room hears otherwise. */
  readonly tellController: (state: OutputWindowState) => void;
}

/** Has the output window there for each session: one begins and ends without a signal of its own. */
export interface SessionFollower {
  /** Called before each of the session's pushes. */
  look(): void;
  /** The window plays no more: the controller's stage takes over, for the room to hear the service on. */
  windowLost(): void;
  /** The window has lost its display, or is back on it. */
  heldChanged(): void;
  /** Opens a lost window anew where the service stands: on this display, or on the one that a new session would take. */
  bringBack(display: DisplayRecord | null): void;
  state(): OutputWindowState;
}

export function createSessionFollower(ports: SessionFollowerPorts): SessionFollower {
  const { window } = ports;
  let followedId: string | null = null;
  let output: 'open' | 'lost' | null = null;

  function state(): OutputWindowState {
    const now = ports.publicState() && output;
    return { open: now === 'open', state: now === 'open' && window.heldDisplay() ? 'held' : now };
  }

  function turn(next: typeof output): void {
    output = next;
    ports.tellController(state());
  }

  function begin(display = ports.resolveDisplay()): void {
    // A window left from the session before would sound beside the controller.
    void (display ? window.open(display) : window.close());
    turn(display && 'open');
  }

  return {
    state,
    look() {
      const sessionId = ports.publicState()?.sessionId ?? null;
      if (sessionId === followedId) return;
      followedId = sessionId;
      // Also where one session takes another's place: the operator may have chosen another display in between.
      if (sessionId !== null) return begin();
      turn(null);
      window.scheduleDeferredClose();
    },
    windowLost() {
      if (state().open) turn('lost');
    },
    heldChanged() {
      if (state().open) turn('open');
    },
    bringBack(display) {
      if (state().state === 'lost') begin(display ?? undefined);
    },
  };
}
