/*
 * Builds the output window and ties it to the session, the controller window and the computer's
 * displays. A session push first makes the follower look at the session, then goes to the windows;
 * the follower gets its display from resolveDisplay and drives the window. Display changes, the
 * controller's moves and closing, and focus events reach the window through listeners set up here.
 * The push service, the window and the follower refer to one another through arrow functions, so
 * those must not run until all three are made.
 */
import { contract } from '../../../../shared/ipc';
import { reasonOf } from '../../../../shared/log';
import type { OutputWindowState } from '../../../../shared/playback/output-state';
import type { PlaybackPublicState } from '../../../../shared/playback/session-records';
import { timers } from '../../../host/timers';
import { createOutputWindow } from '../../../playback/output-window/create-output-window';
import { createDisplayPicker } from '../../../playback/output-window/display-picker';
import { resolveOutputDisplay } from '../../../playback/output-window/displays/choose-display';
import type { DisplayRecord } from '../../../playback/output-window/displays/display';
import {
  createDisplayLog,
  createPlayStartTopologyLogger,
  type DisplayInputs,
  logDisplayTopology,
} from '../../../playback/output-window/displays/display-log';
import { createScreenDisplayResolver } from '../../../playback/output-window/displays/display-resolver';
import { createSavedChoice } from '../../../playback/output-window/displays/saved-choice';
import { createSessionDisplay } from '../../../playback/output-window/displays/session-display';
import { createSessionFollower } from '../../../playback/output-window/follow-session';
import type { SessionDisplay } from '../../../playback/session/ports/session-ports';
import { speakersSetting } from '../../../settings/settings-repository';
import { createPushService, type Push } from '../../../utils/push-service';
import { register } from '../../../utils/register';
import { applyExternalLinkPolicy } from '../../window/link-policy';
import type { Launch } from '../application/launch';

/** What playback takes of the output window. */
export interface ComposedOutputWindow {
  /** For the session's own pushes: the window comes and goes with the session that they tell of. */
  readonly push: Push;
  readonly sessionDisplay: SessionDisplay;
  state(): OutputWindowState;
  /** After each of the operator's steps but Pause: another program may have come over the output. */
  raise(): void;
  close(): Promise<void>;
}

/** The system moves windows only after it has told of a change of the displays; on a busy computer, seconds after. */
const WINDOWS_MOVED_AFTER_MS = [500, 1500, 5000];

/** `publicState` is the session's, and null while none runs. */
export function composeOutputWindow(
  launch: Pick<
    Launch,
    'shell' | 'paths' | 'isMac' | 'settingsFile' | 'settings' | 'controller' | 'channels' | 'openExternal' | 'log'
  >,
  publicState: () => PlaybackPublicState | null,
): ComposedOutputWindow {
  const { shell, paths, settingsFile, settings, controller } = launch;
  const { displays, power } = shell;
  const resolver = createScreenDisplayResolver(displays);
  const { listDisplays } = resolver;
  const log = createDisplayLog({ log: launch.log, listDisplays, onBattery: power.onBattery });
  const choice = createSavedChoice({ settings: settingsFile, log });
  const pushes = createPushService({
    controller: () => controller.current()?.page ?? null,
    // Asked only when called: `window` is declared further down, and reading it at this point
    // would throw.
    output: () => window.page(),
  });

  const window = createOutputWindow({
    createWindow(options) {
      // The caller's options come first in the spread, so the title, role and bridge given here
      // win over any of the same name.
      const created = shell.windows.create({
        ...options,
        title: shell.app.name,
        role: 'output',
        bridge: paths.outputBridge,
      });
      const { pagesOrigin } = shell.windows;
      // No address counts as in-app for this window, so the link policy gets a test that is false
      // for all of them.
      applyExternalLinkPolicy(created.page, { ...launch, pagesOrigin, isInAppUrl: () => false });
      return created;
    },
    log,
    isMac: launch.isMac,
    pageName: paths.outputPage,
    blackPageName: paths.blackPage,
    timers,
    // A function, so the window gets the settings as they stand at each call and not as they were
    // at start-up.
    settings: () => ({
      windowedMode: settings.get('playback.outputWindowMode') === 'windowed',
      forceDualOutput: settings.get('playback.forceDualOutput'),
      extraBuffering: settings.get('audio.extraBuffering'),
      speakers: speakersSetting(settings),
      audioRigs: settings.get('audio.rigs'),
    }),
    listDisplays,
    saveDisplayChoice: choice.save,
    renumberDisplayChoice: choice.renumber,
    controllerDisplayId,
    displayIdOf: (bounds) => displays.matching(bounds).id,
    focusController() {
      // With no controller open, the test passes on undefined and the optional focus call then
      // does nothing.
      const controls = controller.current();
      // One that is still to come back takes the focus by itself.
      if (!controls?.page.isCrashed()) controls?.focus();
    },
    pushTo: pushes.pushTo,
    publicState,
    onLost: () => follower.windowLost(),
    // The follower hears of it first, then the windows are told to ask for the displays again.
    onHeldChanged() {
      follower.heldChanged();
      tellDisplays();
    },
  });
  const follower = createSessionFollower({
    publicState,
    resolveDisplay,
    window,
    // Goes straight to the push service. Through the push returned below, it would make the
    // follower look again in the middle of its own work.
    tellController: (state) => pushes.push('playback:output-window', state),
  });
  const tellDisplays = () => pushes.push('displays:changed');

  // The stop functions of the timers set at the last change of displays; replaced as a whole at
  // each change.
  let looksAgain: readonly (() => void)[] = [];
  resolver.onChange((event) => {
    logDisplayTopology(log, `hotplug:${event}`, { sessionActive: publicState() !== null });
    if (event === 'display-removed') window.holdIfDisplayGone();
    if (event === 'display-added') window.returnToDisplay();
    // Changes in quick succession leave one series of looks. A second change 400 ms after the
    // first stops the looks due at 500, 1500 and 5000 ms, and sets new ones that fall at 900, 1900
    // and 5400 ms.
    for (const stop of looksAgain) stop();
    looksAgain = WINDOWS_MOVED_AFTER_MS.map((ms) => timers.after(ms, window.returnToDisplay));
    tellDisplays();
  });
  resolver.onMetricsChanged(window.refitToDisplay);
  controller.onClosed(window.close);
  // The controller's display is one of the inputs to the choice of an output display, so a move
  // can change what the picker should show.
  controller.onMoved(tellDisplays);
  controller.onComingBack(() => {
    // Read before browserGone, because displayInUse takes the id from the window itself; the
    // follower then brings the output back with the display that was in use until now.
    const display = displayInUse();
    window.browserGone();
    follower.bringBack(display);
  });
  shell.app.on('browser-window-focus', () => {
    try {
      // While no session runs, publicState is null and focus changes nothing. A raise that throws
      // is logged and stays inside this listener.
      if (publicState()?.isPlaying) window.raise();
    } catch (failure) {
      launch.log.warn('shell.focus.raise-failed', { reason: reasonOf(failure) });
    }
  });
  // The picker gets the window with its setDisplay replaced by the one below, so that a choice
  // made there also brings back a lost window.
  register(
    launch.channels.ipc,
    contract.displays,
    createDisplayPicker({ screen: displays, inputs, window: { ...window, setDisplay } }),
  );

  return {
    // The follower looks before each push sent through here. Pushes made inside this function,
    // such as 'displays:changed', skip that look.
    push(channel, ...payload) {
      follower.look();
      pushes.push(channel, ...payload);
    },
    sessionDisplay: createSessionDisplay({
      blocker: power.sleepBlocker,
      resolver,
      log,
      logPlayStartTopology: createPlayStartTopologyLogger(log, inputs),
    }),
    state: follower.state,
    raise: window.raise,
    close: window.close,
  };

  /** The operator who chooses a display again wants a window there that has crashed or was closed. */
  function setDisplay(displayId: number) {
    const result = window.setDisplay(displayId);
    // Asked after the change, so displayInUse finds the newly chosen display. A refused choice
    // leaves the follower alone, and the caller gets the result either way.
    if (result.success) follower.bringBack(displayInUse());
    return result;
  }

  function displayInUse(): DisplayRecord | null {
    // Null when the window's display is no longer listed, as after it was unplugged.
    return listDisplays().find(({ id }) => id === window.displayId()) ?? null;
  }

  function controllerDisplayId(): number | null {
    const controls = controller.current();
    if (!controls) return null;
    // A minimised window stands far off every screen.
    return displays.matching(controls.isMinimized() ? controls.getNormalBounds() : controls.getBounds()).id;
  }

  // Gathered afresh at each call, so the picker, the play-start log and resolveDisplay all work
  // from the same kind of current facts.
  function inputs(): DisplayInputs {
    return {
      displays: listDisplays(),
      options: {
        savedDisplayId: choice.id(),
        savedDisplayFacts: choice.facts(),
        controllerDisplayId: controllerDisplayId(),
        forceDualOutput: settings.get('playback.forceDualOutput'),
      },
    };
  }

  function resolveDisplay(): DisplayRecord | null {
    const { displays: listed, options } = inputs();
    const { display, reason } = resolveOutputDisplay(listed, options);
    // Facts are kept only for a display found through the saved choice; one picked for another
    // reason must not overwrite what is known of the operator's own.
    if (reason === 'saved-choice') choice.keepFacts(display);
    return display;
  }
}
