import type { ClickOutputReport } from '../../../../shared/ipc/playback-reports';
import type { Log } from '../../../../shared/log';
import type { StoredRigs } from '../../../../shared/settings/rigs';
import type { SpeakersSetting } from '../../../../shared/settings/speakers';
import { bufferingOptions } from '../bus/buffering';
import { outliveDevice } from '../bus/outlive-device';
import { createOutputBus } from '../bus/output-bus';
import { contextOutputs, watchOutputDevice } from '../bus/output-device';
import { createAudioRouting } from '../bus/routing/audio-routing';
import { reportClickOutput } from '../bus/routing/report-click-output';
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
  /** Told only of what the room hears. */
  readonly reportClickOutput: (report: ClickOutputReport) => void;
  readonly log: Log;
}

export function openEngine(options: OpenEngineOptions): OpenEngine {
  const { container, host, pitchEngine, speakers, rigs = {}, log } = options;
  const audioContext = new AudioContext(bufferingOptions(options.extraBuffering));
  // The first processor interrupts a graph's sound: it goes in before there is any.
  if (!host.muted) void pitchEngine.ensureLoaded(audioContext);
  const outputs = contextOutputs(audioContext);
  const routing = createAudioRouting({ ...speakers, rigs, outputs, log: host.muted ? undefined : log });
  const bus = createOutputBus(audioContext, routing);
  const stopOutliving = host.muted ? null : outliveDevice(audioContext, log);
  const unwatchDevice = watchOutputDevice(audioContext, {
    onDevice: routing.setDevice,
    onChanging: routing.deviceChanging,
  });
  const stopReports = host.muted ? null : reportClickOutput(routing, options.reportClickOutput);
  const registry = createPlayerRegistry();
  registerDefaultPlayers(registry, pitchEngine);
  // Of a service that both windows play, the one that is heard tells the story.
  const engineLog = host.muted ? { ...log, event: () => undefined } : log;
  const engine = createSlideEngine({ container, audioContext, registry, bus, host, log: engineLog, routing });

  return {
    engine,
    groupBackground: ({ key: groupId, background: descriptor }) =>
      createGroupBackgroundFactory(engine.playerContext, {
        descriptor,
        groupId,
        onBedTrack: engine.bedTrackSink,
      }),
    dispose() {
      stopOutliving?.();
      unwatchDevice();
      stopReports?.();
      engine.dispose();
      bus.dispose();
      void audioContext.close();
    },
  };
}
