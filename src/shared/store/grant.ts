import { isObject, recordOf, textOrNull } from '../values/json';
import { secondsOrNull } from './resource';

/** Leave to fetch one file, for a while. */
export interface Grant {
  /** Names the download or the play in reports. */
  readonly id: string | null;
  readonly url: string | null;
  /** Unix seconds. */
  readonly expiresAt: number | null;
  readonly reportPlayback: boolean;
  /** The file that stands in for the one asked for. */
  readonly replacedBy: string | null;
}

/** Reads the answer of any endpoint that gives out a file: a download's, a stream's or a preview's. It never fails. */
export function grantFromAnswer(answer: unknown): Grant {
  const { serve, preview } = recordOf(answer);
  const grant = recordOf(isObject(serve) ? serve : preview);
  return {
    id: textOrNull(grant.id),
    url: textOrNull(grant.url),
    expiresAt: secondsOrNull(grant.expires_at),
    reportPlayback: grant.report_playback === true,
    replacedBy: textOrNull(recordOf(grant.replaced_by).file_id),
  };
}
