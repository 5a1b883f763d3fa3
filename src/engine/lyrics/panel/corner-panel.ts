import type { PageSize } from '../../../shared/songs/lyrics/lyric-choices';
import type { LyricPage } from '../../../shared/songs/lyrics/pages/section-pages';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { PlannedItem } from '../../../shared/songs/plan/song-plan';
import type { LyricSource } from '../lyric-scene';
import type { Measure } from '../text/measure';

/** Words with their chords for the band, in the stage's corner. */
export interface CornerPanel {
  /** Follows an order; a pinned page is shown while the song rests on it. */
  draw(order: readonly PlannedItem[], source: LyricSource, pinned: LyricPage | null): void;
  clear(): void;
}

export interface PanelSetting {
  readonly layer: HTMLElement;
  readonly song: SongPackage;
  readonly measure: Measure;
  readonly linesPerPage: PageSize;
}
