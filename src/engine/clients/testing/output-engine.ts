/*
 * Opens a real engine for the output role, unmuted and with the default speakers, in a container
 * that is added to the page, and hands it back with the log that records what it writes.
 */
import { DEFAULT_SPEAKERS } from '../../../shared/settings/speakers';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createPitchEngine } from '../../pitch/pitch-engine';
import { type OpenEngineOptions, openEngine } from '../open-engine';

/** An engine as the output window has it. */
export function openOutputEngine(reportClickOutput: OpenEngineOptions['reportClickOutput'] = () => undefined) {
  const container = document.createElement('div');
  container.style.cssText = 'position: absolute; inset: 0';
  // Outside the document the stage would have no layout, and `elementsFromPoint` would find
  // nothing of it.
  document.body.append(container);
  const log = createRecordingLog();
  const opened = openEngine({
    container,
    host: { role: 'output', muted: false, ccli: true, staticPreview: false },
    pitchEngine: createPitchEngine({ log }),
    speakers: DEFAULT_SPEAKERS,
    extraBuffering: false,
    reportClickOutput,
    log,
  });
  return { ...opened, log };
}

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
