import type { MediaErrorReport } from '../../../shared/ipc/playback-reports';
import { isObject, textOrNull } from '../../../shared/values/json';

/** Reads a window's media error, whatever came: a bare text is the message. */
export function describeMediaError(report: unknown): MediaErrorReport {
  if (!isObject(report)) return { code: null, message: textOrNull(report), occupancyId: null };
  const { code, message, occupancyId } = report;
  return {
    code: typeof code === 'number' ? code : textOrNull(code),
    message: textOrNull(message),
    occupancyId: textOrNull(occupancyId),
  };
}
