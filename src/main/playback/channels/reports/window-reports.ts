import type { reports } from '../../../../shared/ipc';
import type { MediaTimeReport, OutputMediaErrorReport } from '../../../../shared/ipc/playback-reports';
import { isObject, nonEmptyString } from '../../../../shared/values/json';
import type { HandlersOf } from '../../../utils/register';
import type { PlaybackChannelPorts } from '../ports';
import type { TransportVerbs } from '../transport';

/** What the playing windows report. What can't be read is dropped: nobody waits for an answer. */
export function createWindowReports(
  { session, song, countIn, push, log }: PlaybackChannelPorts,
  verbs: TransportVerbs,
): HandlersOf<typeof reports> {
  return {
    reportMediaTime(raw) {
      const report = readMediaTimeReport(raw);
      if (report) session.updateMediaTime(report);
    },
    reportMediaEnded(raw) {
      const report = readMediaTimeReport(raw);
      if (report) session.handleOutputMediaEnded(report);
    },
    reportMediaError: session.handleMediaError,
    reportMediaStall: session.handleMediaStall,
    reportBedTrack: session.setCurrentBedTrack,
    reportSongOrder: song.takeOrder,
    reportSongPad: song.takePad,
    reportSongLock: song.takeLock,
    reportSongMix: song.takeMix,
    reportClickOutput: countIn.takeClickOutput,
    dispatchMediaKey(key) {
      if (!isMediaKey(key, verbs)) {
        log.warn('playback.ipc.media-key-unknown', { action: typeof key === 'string' ? key : typeof key });
        return;
      }
      const { isActive, transitionState } = session.getState();
      if (!isActive) return;
      if (key === 'next' && transitionState === 'waiting_advance') session.advance();
      else verbs[key]();
    },
    reportOutputMediaError(raw) {
      const report = validateOutputMediaError(raw);
      if (report) push('playback:output-media-error', report);
      else log.warn('playback.ipc.output-error-invalid', { reason: 'unreadable report' });
    },
  };
}

/** Whether its slide is still on air is the session's to tell. */
function readMediaTimeReport(raw: unknown): MediaTimeReport | null {
  if (!isObject(raw)) return null;
  const { currentTime, duration, occupancyId } = raw;
  if (typeof currentTime !== 'number' || typeof duration !== 'number') return null;
  return occupancyId === null || typeof occupancyId === 'string' ? { currentTime, duration, occupancyId } : null;
}

const REASON_LENGTH = 500;

/**
 * The output window shows media from the network, and its report ends up before the operator: only fields that were read
 * go on. Without both ids a failure could be told over media that plays.
 */
function validateOutputMediaError(raw: unknown): OutputMediaErrorReport | null {
  if (!isObject(raw)) return null;
  const { slideId, occupancyId, reason, door } = raw;
  if (!nonEmptyString(slideId) || !nonEmptyString(occupancyId)) return null;
  if (door !== 'media-error' && door !== 'crossfade-error') return null;
  return { slideId, occupancyId, reason: typeof reason === 'string' ? reason.slice(0, REASON_LENGTH) : null, door };
}

function isMediaKey(key: unknown, verbs: TransportVerbs): key is keyof TransportVerbs {
  return typeof key === 'string' && Object.hasOwn(verbs, key);
}
