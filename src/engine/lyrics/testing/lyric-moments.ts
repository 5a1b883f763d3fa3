import type { SongPackage } from '../../../shared/songs/package/manifest';
import { plan, position } from '../../../shared/songs/plan/song-plan';
import type { LyricSource } from '../lyric-scene';

/** A song playing an order of its sections, whose ids are the items' too, at any plan second. */
export function lyricMoments(song: SongPackage, order: readonly string[]) {
  const arrangement = order.map((sectionId) => ({ id: sectionId, sectionId }));
  const played = plan(song, arrangement, null);
  return (planSec: number, changes: Partial<LyricSource> = {}): LyricSource => ({
    position: position(played, planSec),
    arrangement,
    recordingEndSec: null,
    isHoldingPad: false,
    padHeldSec: null,
    padAfterItemId: null,
    padReturn: null,
    ...changes,
  });
}
