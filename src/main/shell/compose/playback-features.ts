/*
 * Builds the features that play around a session's transport by handing each the session and what
 * it needs of the shared `FeatureGround`. The result starts from `noFeatures` and replaces the
 * entries that are composed here.
 */
import type { Log } from '../../../shared/log';
import type { ExpansionPlugin } from '../../playback/expansion/chain';
import { noFeatures } from '../../playback/features/no-features';
import { createExitBridge } from '../../playback/features/pads/exit-bridge';
import { createPadAtEnd } from '../../playback/features/pads/pad-at-end';
import type { PlaybackFeatures } from '../../playback/features/playback-features';
import { createPlayReports, type PlayReportsPorts } from '../../playback/features/reports/play-reports';
import { createSongOnAir, type SongOnAirPorts } from '../../playback/features/song/song-on-air';
import type { SessionForFeatures } from '../../playback/session/ports/features';

/**
 * Holds in one object the ports of several features, so it can be spread into each factory;
 * `reports` is handed over on its own.
 */
export interface FeatureGround extends Pick<SongOnAirPorts, 'asQueued'> {
  readonly chain: readonly ExpansionPlugin[];
  readonly reports: PlayReportsPorts;
  readonly log: Log;
}

/** What plays around the session's transport. No feature may ask anything of the session before all are made. */
export function composePlaybackFeatures(session: SessionForFeatures, ground: FeatureGround): PlaybackFeatures {
  // `noFeatures` has to come first: spread last, it would overwrite the features made here with
  // its own entries of the same name.
  return {
    ...noFeatures,
    song: createSongOnAir({ ...ground, session, savedInService: () => undefined }),
    padAtEnd: createPadAtEnd({ ...ground, session }),
    exitBridge: createExitBridge({ ...ground, session }),
    reports: createPlayReports(ground.reports),
  };
}
