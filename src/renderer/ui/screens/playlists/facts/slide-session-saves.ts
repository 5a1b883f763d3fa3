import type { SongSimpleChange } from '../../../../../shared/songs/slide/simple-controls';
import { tempoPercentOf } from '../../../../../shared/timing/key-tempo';
import type { SlideSessionEnd } from '../../../window/ports/slide-session-end-port';
import { heldToLimits } from '../../../window/previews/preview-levels';

/** What the operator has moved while a slide played on its own, by where it is stored; null for nothing. */
export interface SlideSessionSaves {
  readonly columns: LevelColumns | null;
  /** A song's levels belong to it, for this playlist. */
  readonly song: SongSimpleChange | null;
}

interface LevelColumns {
  readonly volume?: number;
  readonly key_offset?: number;
  readonly playback_rate?: number;
}

/** A slider that was let go where it stood is off by its rounding. */
const SAME_VOLUME = 0.005;
const SAME_RATE = 0.001;

export function slideSessionSaves(end: SlideSessionEnd): SlideSessionSaves {
  const columns = movedColumns(end);
  if (Object.keys(columns).length === 0) return { columns: null, song: null };
  return end.song ? { columns: null, song: songChange(columns, end.opened.volume) } : { columns, song: null };
}

function movedColumns({ noAudio, opened, slideId: _, song: _song, ...left }: SlideSessionEnd): LevelColumns {
  if (noAudio) return {};
  const { volume, keyOffset, playbackRate } = heldToLimits({ ...opened, vocalLevel: 1, ...left });
  return {
    ...(Math.abs(volume - opened.volume) > SAME_VOLUME && { volume }),
    ...(keyOffset !== opened.keyOffset && { key_offset: keyOffset }),
    ...(Math.abs(playbackRate - opened.playbackRate) > SAME_RATE && { playback_rate: playbackRate }),
  };
}

/** The volume is told as a share of the one before, since the panel may have moved that meanwhile; silence has no share. */
const songChange = ({ volume, key_offset, playback_rate }: LevelColumns, openedVolume: number): SongSimpleChange => ({
  ...(volume !== undefined && (openedVolume > 0 ? { masterScale: volume / openedVolume } : { master: volume })),
  ...(key_offset !== undefined && { keyOffset: key_offset }),
  ...(playback_rate !== undefined && { tempoPercent: tempoPercentOf(playback_rate) }),
});
