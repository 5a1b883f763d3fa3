import type { Log } from '../../../shared/log';

/** Each controls a policy of its own; a covered window must go on playing. */
const BACKGROUND_THROTTLING_SWITCHES = [
  'disable-renderer-backgrounding',
  'disable-background-timer-throttling',
  'disable-backgrounding-occluded-windows',
  'disable-background-media-suspend',
];

export function disableBackgroundThrottling({ appendSwitch, log }: { appendSwitch(name: string): void; log: Log }) {
  for (const name of BACKGROUND_THROTTLING_SWITCHES) appendSwitch(name);
  log.event('shell.background-throttling.disabled', { switches: BACKGROUND_THROTTLING_SWITCHES.join(',') });
}
