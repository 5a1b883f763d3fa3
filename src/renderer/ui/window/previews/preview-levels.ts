import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { LegacyCells } from '../../../../shared/slides/legacy/columns';
import {
  KEY_OFFSET_MAX,
  KEY_OFFSET_MIN,
  PLAYBACK_RATE_MAX,
  PLAYBACK_RATE_MIN,
} from '../../../../shared/timing/key-tempo';
import { clampLevel } from '../../../../shared/values/clamp-level';

/** What can be moved while a slide is previewed. */
export interface PreviewLevels {
  /** This and the next from 0 to 1. */
  readonly volume: number;
  /** Of a file whose channels carry the band and the vocals. */
  readonly vocalLevel: number;
  /** Whole semitones. */
  readonly keyOffset: number;
  readonly playbackRate: number;
}

export const previewLevelsOf = (slide: PreparedSlide | null): PreviewLevels =>
  heldToLimits({
    volume: slide?.volume ?? 1,
    vocalLevel: slide?.rightVolume ?? 1,
    keyOffset: slide?.keyOffset ?? 0,
    playbackRate: slide?.playbackRate ?? 1,
  });

export function heldToLimits({ volume, vocalLevel, keyOffset, playbackRate }: PreviewLevels): PreviewLevels {
  const rate = playbackRate > 0 && Number.isFinite(playbackRate) ? playbackRate : 1;
  return {
    volume: clampLevel(volume),
    vocalLevel: clampLevel(vocalLevel),
    keyOffset: Math.min(KEY_OFFSET_MAX, Math.max(KEY_OFFSET_MIN, Math.trunc(keyOffset) || 0)),
    playbackRate: Math.min(PLAYBACK_RATE_MAX, Math.max(PLAYBACK_RATE_MIN, rate)),
  };
}

/** The slide was stored anew: what was stored of it counts, and what is moved and not yet stored stays moved. */
export function mergePreviewLevels(before: PreviewLevels, now: PreviewLevels, after: PreviewLevels): PreviewLevels {
  const one = (level: keyof PreviewLevels) => (after[level] === before[level] ? now[level] : after[level]);
  return {
    volume: one('volume'),
    vocalLevel: one('vocalLevel'),
    keyOffset: one('keyOffset'),
    playbackRate: one('playbackRate'),
  };
}

/** What a preview leaves to be stored of its slide; null when nothing was moved, or the slide makes no sound. */
export function movedLevels(
  slide: PreparedSlide,
  opened: PreviewLevels,
  now: PreviewLevels,
): Partial<LegacyCells> | null {
  if (slide.mediaType !== 'audio' && slide.mediaType !== 'video') return null;
  const moved: Partial<LegacyCells> = {
    ...(now.volume !== opened.volume && { volume: now.volume }),
    ...(now.vocalLevel !== opened.vocalLevel && {
      split_track_right_volume: now.vocalLevel,
      split_track_enabled: 1,
    }),
    ...(now.keyOffset !== opened.keyOffset && { key_offset: now.keyOffset }),
    // A slider that was put back leaves a rate that is a hair off.
    ...(Math.abs(now.playbackRate - opened.playbackRate) > 0.001 && { playback_rate: now.playbackRate }),
  };
  return Object.keys(moved).length > 0 ? moved : null;
}
