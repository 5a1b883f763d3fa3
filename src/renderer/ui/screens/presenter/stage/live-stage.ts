import { createLocalEngineClient } from '../../../../../engine/clients/local-engine-client';
import { openEngine } from '../../../../../engine/clients/open-engine';
import { windowPitchEngine } from '../../../../../engine/pitch/window-pitch-engine';
import type { PlaybackApiOf } from '../../../../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../../../../shared/log';
import type { PlaybackPublicState } from '../../../../../shared/playback/session-records';
import { readStageSettings, type StageSettings } from '../../../window/playback/stage-settings';
import type { StageInView } from '../state/playback-store';
import { createFailureLatch } from './failure-latch';
import { resyncOnRestore } from './resync-on-restore';
import { publishRouting } from './routing-facts';

export interface LiveStageOptions {
  readonly container: HTMLElement;
  readonly api: PlaybackApiOf<'controller'>;
  readonly getSetting: (key: string) => Promise<unknown>;
  /** What the session told before the stage was there. */
  readonly lastState?: PlaybackPublicState | null;
  readonly log: Log;
  /** The sentence that stands over a slide which can't be shown; null once there is none. */
  readonly onFailure?: (sentence: string | null) => void;
  readonly onStall?: (buffering: boolean) => void;
}

export interface LiveStage extends StageInView {
  dispose(): void;
}

/**
 * Plays the service in the controller's window: what the room sees and hears while no output window is open, and a muted
 * copy of the output otherwise. Each turn of that is a new engine, which finds its place from the session's last state.
 * None is there before the main process has answered: a guess would have the room hear the song twice, or begin it anew.
 */
export function openLiveStage(options: LiveStageOptions): LiveStage {
  const { container, api, getSetting, log, onStall = () => undefined, onFailure = () => undefined } = options;
  let { lastState = null } = options;
  let settings: StageSettings | null = null;
  let isMirror: boolean | null = null;
  let open: OpenStage | null = null;
  let isDisposed = false;
  const latch = createFailureLatch((sentence) => {
    if (sentence) onStall(false);
    onFailure(sentence);
  });
  if (lastState) latch.enter(String(lastState.occupancyId));

  /** At once, or the room would hear both windows, or none. */
  function renew(): void {
    if (isDisposed || !settings || isMirror === null) return;
    open?.dispose();
    open = openStage(settings, isMirror);
  }

  function openStage({ staticPreview: isStill, ...stored }: StageSettings, muted: boolean): OpenStage {
    const staticPreview = muted && isStill;
    const { engine, routing, ...opened } = openEngine({
      ...stored,
      container,
      host: { role: 'controller', muted, ccli: !muted, staticPreview, operatorArtwork: true },
      pitchEngine: windowPitchEngine({ log }),
      reportClickOutput: api.reportClickOutput,
      log,
    });
    const fail = (door: string, occupancyId: string, slideId: string, reason: string) => {
      const verdict = latch.raise({ occupancyId, message: reason });
      log.warn('playback.stage-error', { door, verdict, slideId, occupancyId, reason });
    };
    const client = createLocalEngineClient({
      ...opened,
      engine: {
        ...engine,
        async load(slide, occupancyId) {
          const succeeded = latch.tryAgain(occupancyId);
          try {
            await engine.load(slide, occupancyId);
            succeeded();
          } catch (failure) {
            fail('load-rejected', occupancyId, slide.id, reasonOf(failure));
            throw failure;
          }
        },
      },
      api,
      role: muted ? 'mirror' : 'reporter',
      lastState,
      log,
      followOutput: !staticPreview,
    });
    const stops = [
      engine.on('media-error', ({ occupancyId, slideId, message }) => {
        // A stream that stalls and then fails never says that it goes on.
        onStall(false);
        fail('media-error', occupancyId, slideId, message);
      }),
      engine.on('crossfade-error', ({ occupancyId, slideId, message }) =>
        fail('crossfade-error', occupancyId, slideId, message),
      ),
      engine.on('media-stall', ({ buffering }) => onStall(buffering)),
      publishRouting(routing),
      resyncOnRestore(document, client),
    ];
    return {
      mute: () => (muted ? null : client.mute()),
      countInBeat: engine.song.countInBeat,
      heard: engine.song.heard,
      dispose() {
        for (const stop of stops) stop();
        client.dispose();
        opened.dispose();
        onStall(false);
      },
    };
  }

  /** What was changed in the settings counts from the next session on: a running one would be interrupted. */
  async function readSettings(): Promise<void> {
    const read = await readStageSettings(getSetting);
    const isSame = settings?.extraBuffering === read.extraBuffering && settings.staticPreview === read.staticPreview;
    settings = read;
    if (!isSame) renew();
  }

  function turn(isOpen: boolean): void {
    if (isOpen === isMirror) return;
    isMirror = isOpen;
    renew();
  }

  const stops = [
    api.on('playback:state-update', (state) => {
      if (state?.sessionId !== lastState?.sessionId) void readSettings();
      if (state) latch.enter(String(state.occupancyId));
      else latch.endSession();
      lastState = state;
    }),
    api.on('playback:transition-cancel', latch.callOff),
    api.on('playback:mono-output-change', ({ enabled: mono, oldAppStereo }) => {
      if (settings) settings = { ...settings, speakers: { mono, oldAppStereo } };
    }),
    api.on('playback:audio-rigs-change', ({ rigs }) => {
      if (settings) settings = { ...settings, rigs };
    }),
    api.on('playback:output-window', ({ open: isOpen }) => turn(isOpen)),
    api.on('playback:output-media-error', ({ door: outputDoor, slideId, occupancyId, reason }) => {
      const verdict = latch.raise({ occupancyId, message: reason });
      log.warn('playback.stage-error', {
        door: 'output-media-error',
        outputDoor,
        verdict,
        slideId,
        occupancyId,
        reason,
      });
    }),
  ];
  void readSettings();
  api.getOutputWindowState().then(
    ({ open: isOpen }) => isMirror === null && turn(isOpen),
    // Silence is the smaller harm where nobody can say.
    () => isMirror === null && turn(true),
  );

  return {
    mute: () => open?.mute() ?? null,
    countInBeat: () => open?.countInBeat() ?? null,
    heard: () => open?.heard() ?? null,
    dispose() {
      isDisposed = true;
      for (const stop of stops) stop();
      open?.dispose();
      latch.endSession();
    },
  };
}

type OpenStage = LiveStage;
