import { isUnderControls } from './displays/choose-display';
import { type DisplayRecord, isMirror } from './displays/display';
import { findBySavedFacts, savedFactsOf } from './displays/saved-facts';
import { MAC_MOVE_TRIES, placeOnMac } from './mac-move';
import type { NativeOutputWindow, OutputWindowPorts } from './output-window';

/** The window that there is, and where it belongs. */
export interface PlacedWindow {
  readonly window: NativeOutputWindow;
  /** Covers its display as a plain window instead of filling it. */
  readonly windowed: boolean;
  /** Kept while that display is gone. */
  display: DisplayRecord;
  /** Displays that have been there together with its own: however alike, none is that one under another id. */
  readonly knownIds: Set<number>;
  /** The display that it was put on, and those that mirror that one: while it is gone, the room sees the window there. */
  homeIds: Set<number>;
  /** Unseen, because its display is gone. */
  held: boolean;
  hasToldRaiseSkipped: boolean;
  /** Stops a move that is on its way. */
  stopMove: (() => void) | null;
}

/** Keeps the window where it belongs, and off the operator's controls. */
export interface WindowPlacing {
  isControllerDisplay(displayId: number): boolean;
  raise(placed: PlacedWindow): void;
  move(placed: PlacedWindow, target: DisplayRecord, cause: 'pick' | 'returned'): void;
  holdIfDisplayGone(placed: PlacedWindow): void;
  returnToDisplay(placed: PlacedWindow): void;
}

export function createWindowPlacing(ports: OutputWindowPorts<NativeOutputWindow>): WindowPlacing {
  const { log, isMac } = ports;

  function isControllerDisplay(displayId: number): boolean {
    const options = { ...ports.settings(), controllerDisplayId: ports.controllerDisplayId() };
    return isUnderControls(displayId, ports.listDisplays(), options);
  }

  function raise(placed: PlacedWindow): void {
    if (placed.held) return;
    const isInTheWay = isControllerDisplay(ports.displayIdOf(placed.window.getBounds()));
    if (!isInTheWay) placed.window.moveTop();
    else if (!placed.hasToldRaiseSkipped) {
      placed.hasToldRaiseSkipped = true;
      log.warn('playback.display.raise-skipped-shared-display', {
        controllerDisplayId: ports.controllerDisplayId(),
        outputDisplayId: placed.display.id,
      });
    }
  }

  /** The window stays what it is: another would load the slide again, and the room would hear it. */
  function move(placed: PlacedWindow, target: DisplayRecord, cause: 'pick' | 'returned'): void {
    const { window, windowed } = placed;
    log.event('playback.display.output-moved', {
      fromDisplayId: placed.display.id,
      targetDisplayId: target.id,
      targetBounds: target.bounds,
      cause,
    });
    if (cause === 'pick') placed.homeIds = new Set([target.id]);
    assign(placed, target);
    placed.stopMove?.();
    if (isMac && !windowed) {
      window.setOpacity(0);
      placed.stopMove = placeOnMac({
        ...ports,
        window,
        target: () => placed.display,
        onSettled: (arrived) => settle(placed, arrived),
      });
      window.setFullScreen(false);
      return;
    }
    if (!windowed) window.setFullScreen(false);
    window.setBounds(target.bounds);
    if (!windowed) window.setFullScreen(true);
    setHeld(placed, false);
    raise(placed);
  }

  function settle(placed: PlacedWindow, arrived: boolean): void {
    placed.stopMove = null;
    if (!placed.held) placed.window.setOpacity(1);
    if (arrived) setHeld(placed, false);
    else {
      log.warn('playback.display.output-move-failed', { targetDisplayId: placed.display.id, tries: MAC_MOVE_TRIES });
    }
    raise(placed);
  }

  /**
   * The system moves a window without its display onto another screen. It is made transparent there and lets the mouse
   * through, but isn't hidden: its page plays on, with the room's sound, and a hidden page stops drawing.
   */
  function setHeld(placed: PlacedWindow, held: boolean): void {
    if (placed.held === held) return;
    placed.held = held;
    placed.window.setOpacity(held ? 0 : 1);
    placed.window.setClickThrough(held);
    log.event('playback.display.output-held', { outputDisplayId: placed.display.id, held });
    ports.onHeldChanged();
  }

  const displayOf = ({ display }: PlacedWindow) => ports.listDisplays().find(({ id }) => id === display.id) ?? null;

  function noteDisplays(placed: PlacedWindow): void {
    if (!displayOf(placed)) return;
    const displays = ports.listDisplays();
    for (const { id } of displays) placed.knownIds.add(id);
    const [homeId] = placed.homeIds;
    const home = displays.find(({ id }) => id === homeId);
    if (!home) return;
    // A mirror that is switched off stays one, until it shows something else.
    for (const one of displays) {
      if (isMirror(one, home)) placed.homeIds.add(one.id);
      else placed.homeIds.delete(one.id);
    }
  }

  function assign(placed: PlacedWindow, display: DisplayRecord): void {
    placed.display = display;
    noteDisplays(placed);
  }

  function homeOf(placed: PlacedWindow): DisplayRecord | null {
    const displays = ports.listDisplays();
    const [own, ...mirrors] = [...placed.homeIds].map((id) => displays.find((one) => one.id === id));
    const known = own ?? mirrors.find((mirror) => mirror && !isControllerDisplay(mirror.id));
    if (known || !placed.held) return known ?? null;
    const newcomers = displays.filter(({ id, isPrimary }) => !isPrimary && !placed.knownIds.has(id));
    const renumbered = findBySavedFacts(newcomers, savedFactsOf(placed.display));
    return renumbered && !isControllerDisplay(renumbered.id) ? renumbered : null;
  }

  const placing: WindowPlacing = {
    isControllerDisplay,
    raise,
    move,
    holdIfDisplayGone(placed) {
      noteDisplays(placed);
      if (displayOf(placed)) return;
      if (homeOf(placed)) placing.returnToDisplay(placed);
      else setHeld(placed, true);
    },
    returnToDisplay(placed) {
      noteDisplays(placed);
      const home = homeOf(placed);
      if (!home) return;
      const isRenumbered = !placed.homeIds.has(home.id);
      if (placed.stopMove && !isRenumbered) return assign(placed, home);
      if (isRenumbered) {
        ports.renumberDisplayChoice(placed.display.id, home);
        placed.homeIds = new Set([home.id]);
      }
      // Of displays that mirror each other, the place tells only the first.
      const isHome = ports.displayIdOf(placed.window.getBounds()) === ports.displayIdOf(home.bounds);
      if (placed.stopMove || !isHome) move(placed, home, 'returned');
      else {
        assign(placed, home);
        setHeld(placed, false);
      }
    },
  };
  return placing;
}
