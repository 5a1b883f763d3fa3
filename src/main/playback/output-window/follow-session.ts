import type { PlaybackPublicState } from '../../../shared/playback/session-records';
import type { DisplayRecord } from './displays/display';
import type { OutputWindow } from './output-window';

export interface SessionFollowerPorts {
  /** Null while no session runs. */
  readonly publicState: () => PlaybackPublicState | null;
  readonly resolveDisplay: () => DisplayRecord | null;
  readonly window: Pick<OutputWindow<unknown>, 'open' | 'close' | 'scheduleDeferredClose'>;
  /** The controller's stage is a muted copy while the window is open, and what the room hears otherwise. */
  readonly tellController: (isOpen: boolean) => void;
}

/** Has the output window there for each session: one begins and ends without a signal of its own. */
export interface SessionFollower {
  /** Called before each of the session's pushes. */
  look(): void;
  /**
   * The window plays no more. The controller's stage takes over, for the room to hear the service on, unless that has gone
   * with the whole browser: both come back then.
   */
  windowLost(what: 'window' | 'browser'): void;
  /** Opens a lost window anew where the service stands: on this display, or on the one that a new session would take. */
  bringBack(display: DisplayRecord | null): void;
  /** What the controller was told of the session that runs. */
  isOpen(): boolean;
}

export function createSessionFollower(ports: SessionFollowerPorts): SessionFollower {
  const { window } = ports;
  let followedId: string | null = null;
  let isOpen = false;
  let isLost = false;

  function tell(open: boolean): void {
    isOpen = open;
    ports.tellController(open);
  }

  function begin(display = ports.resolveDisplay()): void {
    isLost = false;
    tell(display !== null);
    // A window left from the session before would sound beside the controller.
    void (display ? window.open(display) : window.close());
  }

  return {
    look() {
      const sessionId = ports.publicState()?.sessionId ?? null;
      if (sessionId === followedId) return;
      followedId = sessionId;
      isLost = false;
      if (sessionId === null) {
        tell(false);
        window.scheduleDeferredClose();
        return;
      }
      // Also where one session takes another's place: the operator may have chosen another display in between.
      begin();
    },
    windowLost(what) {
      if (!isOpen || !ports.publicState()) return;
      isLost = true;
      if (what === 'window') tell(false);
    },
    bringBack(display) {
      if (isLost && ports.publicState()) begin(display ?? undefined);
    },
    isOpen: () => isOpen && ports.publicState() !== null,
  };
}
