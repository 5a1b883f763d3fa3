import { type OpenEngine, openEngine } from '../../../../engine/clients/open-engine';
import { windowPitchEngine } from '../../../../engine/pitch/window-pitch-engine';
import type { EngineHost } from '../../../../engine/players/protocol';
import type { Log } from '../../../../shared/log';
import { readStageSettings } from '../playback/stage-settings';

/** An engine of a preview's own: nothing that it does reaches the service. */
export interface PreviewEngine extends Pick<OpenEngine, 'engine' | 'groupBackground'> {
  close(): void;
}

export interface PreviewEngineOptions {
  /** The preview is drawn in here. */
  readonly container: HTMLElement;
  readonly getSetting: (key: string) => Promise<unknown>;
  readonly log: Log;
  /** Looked at only: words on a clock, backgrounds as pictures, no sound. */
  readonly still?: boolean;
}

const HEARD: EngineHost = { role: 'controller', muted: false, ccli: false, staticPreview: false };
const LOOKED_AT: EngineHost = { role: 'controller', muted: true, ccli: false, staticPreview: true };

/** Ready to play, on the outputs that this computer's speakers are set up on. Fails where the window can't play sound. */
export async function openPreviewEngine(options: PreviewEngineOptions): Promise<PreviewEngine> {
  const { container, getSetting, log, still = false } = options;
  const { speakers, rigs, extraBuffering } = await readStageSettings(getSetting);
  const open = openEngine({
    container,
    host: still ? LOOKED_AT : HEARD,
    still,
    speakers,
    rigs,
    extraBuffering,
    pitchEngine: windowPitchEngine({ log }),
    // The click of a preview is nobody's count-in.
    reportClickOutput: () => undefined,
    log,
  });
  if (!still) await open.whenRouted;
  return { engine: open.engine, groupBackground: open.groupBackground, close: open.dispose };
}
