/*
 * Makes the features that play around the session and hands them to one another. The record of the
 * taken playlist comes first, since bridges, levels, songs and live edit share it; the pad at the
 * end goes into the bridges and the live edit. Each of these is passed on as a value, so the order
 * of the declarations matters.
 */
import type { Log } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { timers } from '../../../host/timers';
import type { ExpansionPlugin } from '../../../playback/expansion/chain';
import { type BedTrackPorts, createBedTracks } from '../../../playback/features/levels/bed-tracks';
import { createLiveLevels, type LiveLevelPorts } from '../../../playback/features/levels/live-levels';
import { createLiveEdit, type LiveEditPorts } from '../../../playback/features/live-edit/live-edit';
import { createTakenPlaylist } from '../../../playback/features/live-edit/taken-playlist';
import { createBridgesAhead } from '../../../playback/features/pads/bridges-ahead';
import { createExitBridge } from '../../../playback/features/pads/exit-bridge';
import { createPadAtEnd } from '../../../playback/features/pads/pad-at-end';
import type { PlaybackFeatures } from '../../../playback/features/playback-features';
import { createPlayReports, type PlayReportsPorts } from '../../../playback/features/reports/play-reports';
import { createSongOnAir } from '../../../playback/features/song/song-on-air';
import type { SessionForFeatures } from '../../../playback/session/ports/features';
import * as revertCopy from '../../../playlists/live-edit/revert-copy';

/**
 * Spread whole into most of the features, each of which takes from it what its own ports name.
 */
export interface FeatureGround
  extends Pick<LiveLevelPorts, 'storeBedLevel' | 'storeVocalLevel'>,
    Pick<LiveEditPorts, 'expand' | 'capture' | 'prepare' | 'filesNow'> {
  readonly chain: readonly ExpansionPlugin[];
  readonly asQueued: (slide: PreparedSlide) => PreparedSlide;
  /**
   * Reaches the bed tracks under the name `tracksOf`.
   */
  readonly packageTracks: BedTrackPorts['tracksOf'];
  /**
   * Passed alone to the play reports, which get no session.
   */
  readonly reports: PlayReportsPorts;
  readonly log: Log;
}

/** What plays around the session's transport. No feature may ask anything of the session before all are made. */
export function composePlaybackFeatures(session: SessionForFeatures, ground: FeatureGround): PlaybackFeatures {
  // One instance for all: a song saved in the service is taken here through `savedInService`, and
  // the other features see it only because they hold the same object.
  const taken = createTakenPlaylist(revertCopy);
  const padAtEnd = createPadAtEnd({ ...ground, session });
  const bridges = createBridgesAhead({ ...ground, session, taken, padAtEnd });
  // Made before the live edit, which is given `aroundRevert` from it.
  const levels = createLiveLevels({ ...ground, session, timers, taken });
  return {
    song: createSongOnAir({ ...ground, session, savedInService: taken.takeSong, renewBridges: bridges.renew }),
    padAtEnd,
    exitBridge: createExitBridge({ ...ground, session }),
    liveEdit: createLiveEdit({
      ...ground,
      session,
      taken,
      pads: padAtEnd,
      bridges,
      aroundRevert: levels.aroundRevert,
      revertCopy: revertCopy.revertCopy,
    }),
    levels,
    bedTracks: createBedTracks({ session, tracksOf: ground.packageTracks }),
    reports: createPlayReports(ground.reports),
  };
}
