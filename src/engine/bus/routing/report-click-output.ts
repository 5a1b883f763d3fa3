import type { ClickOutputReport } from '../../../shared/ipc/playback-reports';
import type { AudioRouting } from './audio-routing';

/** Says at once whether the click has an output, and again whenever that turns. Answers what ends the reports. */
export function reportClickOutput(
  routing: Pick<AudioRouting, 'map' | 'subscribe'>,
  report: (report: ClickOutputReport) => void,
): () => void {
  let plays = routing.map.monitor !== null;
  report({ plays });
  return routing.subscribe(({ monitor }) => {
    if (plays === (monitor !== null)) return;
    plays = !plays;
    report({ plays });
  });
}
