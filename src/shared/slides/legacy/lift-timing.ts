import { bool, type JsonRecord, num } from '../../values/json';
import { defaultTiming } from '../default-timing';
import { audioOf, type SlideDocument } from '../document';
import type { LegacyCells } from './columns';

/** A row's timing: its own flags decide before the length that its slots would get by themselves. */
export function liftTiming(row: LegacyCells, slots: SlideDocument, isChild: boolean): JsonRecord {
  const usual = defaultTiming(slots, { isChild });
  const start = num(row.start_time_seconds);
  const end = num(row.end_time_seconds);
  const hasTrim = usual.policy === 'media' && (start !== null || end !== null);
  return {
    ...liftPolicy(row, slots, usual),
    rate: num(row.playback_rate) ?? 1,
    authored: false,
    ...(hasTrim && { trim: { start: start ?? 0, end } }),
  };
}

function liftPolicy(row: LegacyCells, slots: SlideDocument, usual: ReturnType<typeof defaultTiming>): JsonRecord {
  if (usual.policy === 'rotation') return { policy: 'rotation', seconds: null, decided_by: null };
  const seconds = num(row.frame_duration_seconds);
  const loops = bool(row.loop_media);
  // Of both flags the loop wins where the slide has a sound of its own to loop, else the hold.
  const holds = bool(row.hold_until_advanced) && !(loops && audioOf(slots).primary);
  if (holds) return { policy: 'hold', seconds, decided_by: null };
  if (loops) return { policy: 'loop', seconds, decided_by: usual.decided_by };
  if (usual.policy === 'media') return { policy: 'media', seconds: null, decided_by: usual.decided_by };
  return { policy: 'fixed', seconds, decided_by: null };
}
