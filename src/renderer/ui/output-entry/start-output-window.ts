import { openEngine } from '../../../engine/clients/open-engine';
import { createRemoteEngineClient } from '../../../engine/clients/remote-engine-client';
import { createPitchEngine } from '../../../engine/pitch/pitch-engine';
import type { SlideEngine } from '../../../engine/slide-engine/slide-engine';
import type { OutputMediaErrorReport } from '../../../shared/ipc/playback-reports';
import type { OutputAPI, PlaybackApiOf } from '../../../shared/ipc/surfaces';
import type { Log } from '../../../shared/log';
import { DEFAULT_SPEAKERS } from '../../../shared/settings/speakers';
import { installRendererConsoleMirror } from '../log/console-mirror';
import { createRendererLog } from '../log/renderer-log';
import { installOutputMediaKeys } from './media-keys';

export interface OutputWindowOptions {
  readonly container: HTMLElement;
  readonly api: PlaybackApiOf<'output'>;
  readonly output: OutputAPI;
  readonly extraBuffering: boolean;
}

/**
 * Plays the service on the projector and in the room, until the window is closed. The main process tells it all, the
 * speakers and the rigs included; nothing is ever written on the projector but the slides.
 */
export function startOutputWindow({ container, api, output, extraBuffering }: OutputWindowOptions): void {
  const log = createRendererLog(output);
  installRendererConsoleMirror({ console, log, target: window });
  const open = openEngine({
    container,
    host: { role: 'output', muted: false, ccli: true, staticPreview: false },
    pitchEngine: createPitchEngine({ log }),
    speakers: DEFAULT_SPEAKERS,
    extraBuffering,
    reportClickOutput: api.reportClickOutput,
    log,
  });
  createRemoteEngineClient({ ...open, api, log });
  relayFailures(open.engine, api.reportOutputMediaError, log);
  installOutputMediaKeys(navigator.mediaSession, output.dispatchMediaKey);
}

/** The operator would not hear of media that fails here alone. The session has its own report, from the client before. */
function relayFailures(engine: SlideEngine, report: (failure: OutputMediaErrorReport) => void, log: Log): void {
  for (const door of ['media-error', 'crossfade-error'] as const) {
    engine.on(door, ({ slideId, occupancyId, message: reason }) => {
      const failure = { door, slideId, occupancyId, reason };
      report(failure);
      log.warn('playback.output-error.reported', failure);
    });
  }
}
