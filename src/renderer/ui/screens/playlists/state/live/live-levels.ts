import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { PlaybackPublicState } from '../../../../../../shared/playback/session-records';
import { type SlideRow, withColumns } from '../../../../../../shared/playlists/editor/slide-row';
import { isObject, numberOrNull, parseJson } from '../../../../../../shared/values/json';
import type { StoreContext } from '../context';

/** A level on air, and the stored slide that it belongs to. */
interface LiveLevel {
  readonly rowId: string;
  readonly level: number | null;
}

/**
 * The operator moves two levels while a slide plays: its slideshow's music, and the vocals. The main process stores them, and
 * they are shown here too, or the next save of the slide would put the old ones back. A slide's first level is the one it came
 * on air with, and tells nothing new. Ten states a second come here, nearly all without a change.
 */
export function createLiveLevels({ rows }: StoreContext): (state: PlaybackPublicState | null) => void {
  const bed = follower((row, level) => withBedLevel(row, level));
  const vocals = follower((row, level) =>
    withColumns(row, { split_track_enabled: 1, split_track_right_volume: level }),
  );

  function follower(apply: (row: SlideRow, level: number) => SlideRow) {
    let last: LiveLevel | null = null;
    return (now: LiveLevel | null): void => {
      const before = last;
      last = now;
      if (!now || now.level === null || before?.rowId !== now.rowId || before.level === now.level) return;
      const { rowId, level } = now;
      rows.patch((row) => (row.id === rowId ? apply(row, level) : row));
    };
  }

  return (state) => {
    const slide = state?.currentSlide ?? null;
    bed(slide && bedOf(slide));
    vocals(slide && vocalsOf(slide));
  };
}

function bedOf({ isGroupChild, groupId, groupBackground }: PreparedSlide): LiveLevel | null {
  return isGroupChild && groupId ? { rowId: groupId, level: numberOrNull(groupBackground?.audio?.volume) } : null;
}

function vocalsOf({ isPseudo, id, groupChildSourceId, splitTrack, rightVolume }: PreparedSlide): LiveLevel | null {
  const rowId = isPseudo ? groupChildSourceId : id;
  return rowId ? { rowId, level: splitTrack ? rightVolume : null } : null;
}

/** Everything else in the settings stays, also what only a later version knows. */
function withBedLevel(row: SlideRow, volume: number): SlideRow {
  const config = parseJson(row.group_config ?? '');
  if (!isObject(config) || !isObject(config.background) || !isObject(config.background.audio)) return row;
  const { background } = config;
  const audio = { ...config.background.audio, volume };
  return withColumns(row, { group_config: JSON.stringify({ ...config, background: { ...background, audio } }) });
}
