/*
 * Turns a resolved map into one event with the whole routing, followed by a warning for each flag,
 * suppression or dropped send that the map carries, so a routing without unmet wishes logs a
 * single line.
 */
import type { Log } from '../../../shared/log';
import type { AudioRig } from '../../../shared/settings/rigs';
import type { ChannelMap } from '../channel-map';

/** Writes where everything plays, and each wish that the device can't fulfil; never the device's name. */
export function logRouting(log: Log, layout: AudioRig['layout'], outputs: number, map: ChannelMap): void {
  log.event('engine.audio-routing.changed', {
    layout,
    outputs,
    main: map.main,
    mainMono: map.mainMono,
    mainMoved: map.mainMoved,
    songMain: map.songMain,
    songMainMono: map.songMainMono,
    monitor: map.monitor,
    sends: map.sends,
    vocals: map.vocals,
    splitTrackAsRecorded: map.splitTrackAsRecorded,
  });
  if (map.mainUnreachable) log.warn('engine.audio-routing.main-unreachable', { outputs });
  if (map.songMainUnreachable) log.warn('engine.audio-routing.song-main-unreachable', { outputs });
  if (map.monitorSuppressed) {
    log.warn('engine.audio-routing.monitor-suppressed', { outputs, reason: map.monitorSuppressed });
  }
  // Sorted by group, so the lines don't depend on the order in which the rig lists its sends:
  // pads, bass is logged as bass, pads.
  for (const [group, reason] of Object.entries(map.droppedSends).sort(([a], [b]) => a.localeCompare(b))) {
    log.warn('engine.audio-routing.send-dropped', { outputs, group, reason });
  }
}
