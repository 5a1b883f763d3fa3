/*
 * Keeps at most one output window for playback and settles at each opening whether the window in
 * place can serve again or must be closed and made anew. `open` waits for a window that is still
 * closing, then reuses or creates one, and `follow` turns the events of that window into a call of
 * `ports.onLost` when it fails or closes by itself. The methods share `shown`, `closing`,
 * `stopDeferredClose` and `newestOpening`; `close` empties `shown` before the window has really
 * gone, and later handlers compare against `shown` to know whether their window still counts.
 */
import { reasonOf } from '../../../shared/log';
import { aspectLabel } from './displays/aspect-label';
import type { DisplayRecord } from './displays/display';
import type { NativeOutputWindow, OutputWindow, OutputWindowPorts } from './output-window';
import { createWindowPlacing, type PlacedWindow } from './window-placing';

const OUTPUT_CLOSE_FAILSAFE_MS = 4000;
const DEFERRED_OUTPUT_CLOSE_MS = 2000;

/** What can't be changed once the window is there: its page opens the sound with the buffering it was loaded with. */
interface Make {
  readonly windowed: boolean;
  readonly extraBuffering: boolean;
}

interface Shown<Window extends NativeOutputWindow> extends Make, PlacedWindow {
  readonly window: Window;
  /** Never used for another session: it shows nothing and sounds nothing. */
  crashed: boolean;
}

export function createOutputWindow<Window extends NativeOutputWindow>(
  ports: OutputWindowPorts<Window>,
): OutputWindow<Window['page']> {
  const { log, timers, pushTo } = ports;
  const placing = createWindowPlacing(ports);
  // Null from the moment that a close begins; `closing` then stands for the window until it has
  // gone.
  let shown: Shown<Window> | null = null;
  let closing: Promise<void> | null = null;
  let stopDeferredClose: (() => void) | null = null;
  /** Of the openings that wait, the one that still counts. */
  let newestOpening: symbol | null = null;

  async function open(display: DisplayRecord): Promise<void> {
    stopDeferredClose?.();
    const opening = Symbol();
    newestOpening = opening;
    // During the wait the display may go, and one like it stay.
    const knownIds = new Set(ports.listDisplays().map(({ id }) => id));
    while (closing) {
      await closing;
      // A later `open` or a `close` replaces the symbol, so of several waiting openings at most
      // the newest goes on, and that one only while there is a session to show.
      if (newestOpening !== opening || !ports.publicState()) return;
    }

    const { windowedMode, extraBuffering } = ports.settings();
    const make = { windowed: ports.isMac && windowedMode, extraBuffering };
    const reused = shown && isReusable(shown, display, make) ? shown : null;
    if (shown && !reused) {
      // `close` empties `shown` at once, so the second `open` waits in the loop above and then
      // creates a window instead of coming back here.
      void close();
      return open(display);
    }
    log.event('playback.display.output-window', {
      targetDisplayId: display.id,
      targetBounds: display.bounds,
      targetAspect: aspectLabel(display.bounds),
      outputMode: make.windowed ? 'windowed' : 'fullscreen',
      extraBuffering,
      reusing: reused !== null,
    });
    shown = reused ?? create(display, make, knownIds);
    placing.holdIfDisplayGone(shown);
    placing.returnToDisplay(shown);
    if (reused) {
      placing.raise(reused);
      pushSession();
    } else {
      // Ahead of the first slide: the outputs that a rig needs can't be opened once something plays.
      tellSettings();
    }
  }

  function create(display: DisplayRecord, make: Make, knownIds: Set<number>): Shown<Window> {
    const window = ports.createWindow({
      bounds: display.bounds,
      fullscreen: !make.windowed,
      focusable: false,
      backgroundColor: '#000000',
    });
    const created: Shown<Window> = {
      ...make,
      window,
      display,
      knownIds,
      homeIds: new Set([display.id]),
      held: false,
      crashed: false,
      hasToldRaiseSkipped: false,
      stopMove: null,
    };
    if (make.windowed) window.setAlwaysOnTop(true);
    // Listeners go on before the page loads, so that its `load-finished` and `gone` aren't missed.
    follow(created);
    // A failed load is handled after `create` has returned, when `open` has already put the new
    // window in `shown`.
    window.page.load(ports.pageName, make.extraBuffering ? { extraBuffering: '1' } : {}).catch((failure) => {
      // A window closed while it loads fails too.
      if (shown !== created || created.crashed) return;
      lose(created);
      log.error('playback.output.load-failed', { outputDisplayId: created.display.id, reason: reasonOf(failure) });
    });
    ports.focusController();
    return created;
  }

  function follow(created: Shown<Window>): void {
    const { window } = created;
    const { page } = window;
    window.on('closed', () => {
      // `close` and `browserGone` forget the window first, so only a window that closes by itself
      // gets past this check. After a crash `lose` has already told of the loss.
      if (shown !== created) return;
      forget(created);
      if (!created.crashed) ports.onLost();
    });
    window.on('unresponsive', () => {
      log.warn('playback.output.renderer-unresponsive', { outputDisplayId: created.display.id });
    });
    page.on('gone', ({ reason, exitCode }) => {
      // The black page runs in the same window and may go as well; without this check it would be
      // loaded again and the loss told twice.
      if (created.crashed) return;
      if (reason !== 'browser-gone') blacken(created);
      lose(created);
      if (reason === 'clean-exit' || reason === 'killed') return;
      log.error('playback.output.renderer-crashed', { outputDisplayId: created.display.id, reason, exitCode });
    });
    page.on('load-finished', greetPage);
  }

  // The mark comes first, so that `page()` already gives null while `onLost` runs. The window
  // stays in `shown` until it closes or is forgotten.
  function lose(created: Shown<Window>): void {
    created.crashed = true;
    if (shown === created) ports.onLost();
  }

  function blacken({ window: { page } }: Shown<Window>): void {
    page.load(ports.blackPageName).catch((failure) => {
      log.warn('playback.output.not-blackened', { reason: reasonOf(failure) });
    });
  }

  function greetPage(): void {
    tellSettings();
    pushSession();
  }

  /** The output's page reads no settings itself. */
  function tellSettings(): void {
    const { speakers, audioRigs } = ports.settings();
    pushTo('output', 'playback:mono-output-change', { enabled: speakers.mono, oldAppStereo: speakers.oldAppStereo });
    pushTo('output', 'playback:audio-rigs-change', { rigs: audioRigs });
  }

  function pushSession(): void {
    const state = ports.publicState();
    if (state) pushTo('output', 'playback:state-update', state);
  }

  // Gives the same promise to a second caller while the window is still closing, and a resolved
  // one when there is nothing to close.
  function close(): Promise<void> {
    stopDeferredClose?.();
    newestOpening = null;
    if (shown) {
      const { window } = shown;
      forget(shown);
      closing = end(window).then(() => {
        closing = null;
      });
    }
    return closing ?? Promise.resolve();
  }

  function forget({ stopMove }: Shown<Window>): void {
    stopMove?.();
    shown = null;
  }

  /** A window that never says that it has closed must not keep the next session waiting. */
  function end(window: Window): Promise<void> {
    return new Promise((resolve) => {
      // The timer only destroys the window; the promise still waits for the `closed` that follows.
      const stopWaiting = timers.after(OUTPUT_CLOSE_FAILSAFE_MS, () => window.destroy());
      window.on('closed', () => {
        stopWaiting();
        resolve();
      });
      window.close();
    });
  }

  // With the output on display 2, a pick of 2 is `already-there`; a pick of 3 is `moved`, unless
  // `placing` has it as the controller's display.
  function outcomeOf({ id }: DisplayRecord) {
    if (!shown) return 'saved-for-next-play';
    if (shown.display.id === id) return 'already-there';
    return placing.isControllerDisplay(id) ? 'declined-controller-display' : 'moved';
  }

  return {
    open,
    close,
    // A session that opens within 2000 ms cancels this and may reuse the window; a held output is
    // closed at once.
    scheduleDeferredClose() {
      stopDeferredClose?.();
      if (shown?.held) void close();
      else {
        stopDeferredClose = timers.after(DEFERRED_OUTPUT_CLOSE_MS, () => {
          if (!ports.publicState()) void close();
        });
      }
    },
    raise: () => shown && placing.raise(shown),
    setDisplay(displayId) {
      if (shown?.held && shown.display.id === displayId) {
        placing.returnToDisplay(shown);
        return { success: true };
      }
      const display = ports.listDisplays().find(({ id }) => id === displayId);
      if (!display) return { success: false, error: 'Display not found' };
      const isSaved = ports.saveDisplayChoice(display);
      const outcome = outcomeOf(display);
      const outputDisplayId = shown?.display.id ?? null;
      log.event('playback.display.output-picked', { pickedDisplayId: displayId, outputDisplayId, outcome });
      // A move counts as success even when the choice wasn't saved; with nothing moved, a choice
      // that isn't saved is a failure.
      if (shown && outcome === 'moved') placing.move(shown, display, 'pick');
      else if (!isSaved) return { success: false, error: "The choice of the display can't be saved" };
      return { success: true };
    },
    holdIfDisplayGone: () => shown && placing.holdIfDisplayGone(shown),
    returnToDisplay: () => shown && placing.returnToDisplay(shown),
    refitToDisplay(display) {
      if (shown?.display.id !== display.id) return;
      shown.display = display;
      // A window that fills its display is fitted by the system.
      if (shown.windowed) shown.window.setBounds(display.bounds);
    },
    browserGone() {
      if (!shown) return;
      forget(shown);
      ports.onLost();
    },
    page: () => (shown && !shown.crashed ? shown.window.page : null),
    displayId: () => shown?.display.id ?? null,
    heldDisplay: () => (shown?.held ? shown.display : null),
  };
}

function isReusable(
  { display, crashed, ...made }: Shown<NativeOutputWindow>,
  target: DisplayRecord,
  make: Make,
): boolean {
  // A window on display 2 made without extra buffering isn't reused once that setting is on, even
  // for display 2.
  const isAsMade = made.windowed === make.windowed && made.extraBuffering === make.extraBuffering;
  return !crashed && display.id === target.id && isAsMade;
}
