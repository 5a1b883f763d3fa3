/*
 * Forwards engine events to the session's report calls, renaming fields where the two differ.
 * Times, endings and song reports pass only if their occupancy is on air at that moment; errors,
 * stalls and bed tracks go out without that check.
 */
import type { WindowRole } from '../../shared/ipc/define';
import type { PlaybackApiOf } from '../../shared/ipc/surfaces';
import type { SlideEngine } from '../slide-engine/slide-engine';
import type { Subscriptions } from './subscriptions';

/** Tells the session what its sounding window plays. What is said of a slide that has left is dropped. */
export function bindReports(
  { keep }: Subscriptions<WindowRole>,
  engine: Pick<SlideEngine, 'on' | 'time'>,
  api: PlaybackApiOf<WindowRole>,
  isOnAir: (occupancyId: string) => boolean,
): void {
  keep(
    engine.on('media-time', ({ occupancyId, currentSec: currentTime, durationSec: duration }) => {
      if (isOnAir(occupancyId)) api.reportMediaTime({ currentTime, duration, occupancyId });
    }),
  );
  keep(
    engine.on('media-ended', ({ occupancyId }) => {
      // The event brings no times, so they are read from the engine as it ends.
      const { currentSec: currentTime, durationSec: duration } = engine.time();
      if (isOnAir(occupancyId)) api.reportMediaEnded({ currentTime, duration, occupancyId });
    }),
  );
  // The engine's event supplies a message only, so the code is null.
  keep(
    engine.on('media-error', ({ message, occupancyId }) => api.reportMediaError({ code: null, message, occupancyId })),
  );
  keep(engine.on('media-stall', ({ buffering, occupancyId }) => api.reportMediaStall({ buffering, occupancyId })));
  // Names a group and no occupancy, so there is nothing to ask `isOnAir` about.
  keep(engine.on('bed-track', ({ groupId, trackId: id, musicKey: key }) => api.reportBedTrack({ groupId, id, key })));
  keep(
    engine.on('song-pad', ({ slideId, ...report }) => {
      if (isOnAir(report.occupancyId)) api.reportSongPad(report);
    }),
  );
  keep(
    engine.on('song-lock', ({ slideId, ...report }) => {
      if (isOnAir(report.occupancyId)) api.reportSongLock(report);
    }),
  );
  keep(
    engine.on('song-mix', ({ slideId, ...report }) => {
      if (isOnAir(report.occupancyId)) api.reportSongMix(report);
    }),
  );
}
