import type { ClickOutputReport } from '../../shared/ipc/playback-reports';
import type { Log } from '../../shared/log';
import type { StoredRigs } from '../../shared/settings/rigs';
import type { SpeakersSetting } from '../../shared/settings/speakers';
import { bufferingOptions } from '../bus/buffering';
import { holdDevice } from '../bus/hold-device';
import { createOutputBus } from '../bus/output-bus';
import { outputsOf, watchOutputDevice } from '../bus/output-device';
import { type AudioRouting, createAudioRouting } from '../bus/routing/audio-routing';
import { reportClickOutput } from '../bus/routing/report-click-output';
import { createWindowOutputs } from '../bus/window-outputs';
import type { PitchEngine } from '../pitch/pitch-engine';
import { createGroupBackgroundFactory } from '../players/backdrop/group-background-player';
import type { EngineHost } from '../players/protocol';
import { registerDefaultPlayers } from '../players/register-players';
import { createPlayerRegistry } from '../players/registry';
import { createSlideEngine, type SlideEngine } from '../slide-engine/slide-engine';
import type { EngineClientOptions } from './engine-client';

/** A window's slide engine, with all that it plays on and with: what an engine client drives. */
export interface OpenEngine extends Pick<EngineClientOptions, 'groupBackground'> {
  readonly engine: SlideEngine;
  /** Where its sound goes; a preview takes its settings here. */
  readonly routing: AudioRouting;
  /** The device that it plays on is known. */
  readonly whenRouted: Promise<void>;
  dispose(): void;
}

export interface OpenEngineOptions {
  readonly container: HTMLElement;
  readonly host: EngineHost;
  /** A window has one, whatever number of engines it opens. */
  readonly pitchEngine: PitchEngine;
  readonly speakers: SpeakersSetting;
  readonly rigs?: StoredRigs;
  readonly extraBuffering: boolean;
  /** Looked at only: it takes no output device, and never sounds. */
  readonly still?: boolean;
  /** Told only of what the room hears. */
  readonly reportClickOutput: (report: ClickOutputReport) => void;
  readonly log: Log;
}

const NO_DEVICE: AudioContextOptions = { sinkId: { type: 'none' } };

export function openEngine(options: OpenEngineOptions): OpenEngine {
  const { container, host, pitchEngine, speakers, rigs = {}, still = false, log } = options;
  const audioContext = new AudioContext(still ? NO_DEVICE : bufferingOptions(options.extraBuffering));
  if (still) void audioContext.suspend();
  // The first processor interrupts a graph's sound: it goes in before there is any.
  if (!host.muted) void pitchEngine.ensureLoaded(audioContext);
  const outputs = createWindowOutputs(audioContext, {
    isHeard: !host.muted,
    onLost(reason) {
      const { device } = routing;
      log.warn('engine.audio-routing.outputs-not-opened', { outputs: device.outputs, reason });
      routing.setDevice({ ...device, outputs: outputsOf(audioContext) });
    },
  });
  const routing = createAudioRouting({ ...speakers, rigs, outputs, log: host.muted ? undefined : log });
  const bus = createOutputBus(audioContext, routing, outputs);
  const leaveDevice = host.muted ? null : holdDevice(audioContext, log);
  let routed = (): void => undefined;
  const whenRouted = new Promise<void>((resolve) => {
    routed = resolve;
  });
  let stopReports: (() => void) | null = null;
  const unwatchDevice = watchOutputDevice(audioContext, {
    onDevice(device) {
      routing.setDevice(device);
      routed();
      // Until now the click seems to have no output, which a window that is gone by then would leave as the last word.
      if (!host.muted) stopReports ??= reportClickOutput(routing, options.reportClickOutput);
    },
    onChanging: routing.deviceChanging,
  });
  const registry = createPlayerRegistry();
  registerDefaultPlayers(registry, pitchEngine);
  // Of a service that both windows play, the one that is heard tells the story.
  const engineLog = host.muted ? { ...log, event: () => undefined } : log;
  const engine = createSlideEngine({ container, audioContext, registry, bus, host, log: engineLog, routing });

  return {
    engine,
    routing,
    whenRouted,
    groupBackground: ({ key: groupId, background: descriptor }) =>
      createGroupBackgroundFactory(engine.playerContext, {
        descriptor,
        groupId,
        onBedTrack: engine.bedTrackSink,
      }),
    dispose() {
      leaveDevice?.();
      unwatchDevice();
      stopReports?.();
      engine.dispose();
      outputs.close(bus.dispose);
    },
  };
}
