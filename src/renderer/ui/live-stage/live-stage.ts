import type { PlaybackApiOf } from '../../../shared/ipc/surfaces';
import type { Log } from '../../../shared/log';
import { createLocalEngineClient } from '../engine/clients/local-engine-client';
import { openEngine } from '../engine/clients/open-engine';
import { createPitchEngine } from '../engine/pitch/pitch-engine';
import { resyncOnRestore } from './resync-on-restore';
import { readStageSettings } from './stage-settings';

export interface LiveStageOptions {
  /** Shown while a slide is on air. */
  readonly container: HTMLElement;
  readonly api: PlaybackApiOf<'controller'>;
  readonly getSetting: (key: string) => Promise<unknown>;
  readonly log: Log;
}

/**
 * Plays the service in the controller's window: what the room sees and hears while no output window is open, and a muted
 * copy of the output otherwise. Each turn of that is a new stage, which finds its place from the session's next state.
 */
export async function startLiveStage({ container, api, getSetting, log }: LiveStageOptions): Promise<void> {
  const pitchEngine = createPitchEngine({ log });
  let settings = await readStageSettings(getSetting);
  let isMirror: boolean | null = null;
  let close: () => void = () => undefined;

  function openStage(muted: boolean): () => void {
    const staticPreview = muted && settings.staticPreview;
    const open = openEngine({
      ...settings,
      container,
      host: { role: 'controller', muted, ccli: !muted, staticPreview, operatorArtwork: true },
      pitchEngine,
      reportClickOutput: api.reportClickOutput,
      log,
    });
    const role = muted ? 'mirror' : 'reporter';
    const client = createLocalEngineClient({ ...open, api, role, log, followOutput: !staticPreview });
    const stopResync = resyncOnRestore(document, client);
    return () => {
      stopResync();
      client.dispose();
      open.dispose();
    };
  }

  /** At once, or the room would hear both windows, or none. */
  function followOutputWindow(isOpen: boolean) {
    if (isOpen === isMirror) return;
    isMirror = isOpen;
    close();
    close = openStage(isOpen);
  }

  api.on('playback:state-update', (state) => {
    container.hidden = !state?.currentSlide;
  });
  api.on('playback:mono-output-change', ({ enabled: mono, oldAppStereo }) => {
    settings = { ...settings, speakers: { mono, oldAppStereo } };
  });
  api.on('playback:audio-rigs-change', ({ rigs }) => {
    settings = { ...settings, rigs };
  });
  api.on('playback:output-window', ({ open }) => followOutputWindow(open));
  // Silence is the smaller harm where nobody can say.
  const { open } = await api.getOutputWindowState().catch(() => ({ open: true }));
  if (isMirror === null) followOutputWindow(open);
}
