import type { Log } from '../../../shared/log';
import type { ExpansionPlugin } from '../../playback/expansion/chain';
import { noFeatures } from '../../playback/features/no-features';
import { createExitBridge } from '../../playback/features/pads/exit-bridge';
import { createPadAtEnd } from '../../playback/features/pads/pad-at-end';
import type { PlaybackFeatures } from '../../playback/features/playback-features';
import { createPlayReports, type PlayReportsPorts } from '../../playback/features/reports/play-reports';
import type { SessionForFeatures } from '../../playback/session/ports/features';

export interface FeatureGround {
  readonly chain: readonly ExpansionPlugin[];
  readonly reports: PlayReportsPorts;
  readonly log: Log;
}

/** What plays around the session's transport. No feature may ask anything of the session before all are made. */
export function composePlaybackFeatures(session: SessionForFeatures, ground: FeatureGround): PlaybackFeatures {
  return {
    ...noFeatures,
    padAtEnd: createPadAtEnd({ ...ground, session }),
    exitBridge: createExitBridge({ ...ground, session }),
    reports: createPlayReports(ground.reports),
  };
}
