import { hasGroupVisual } from '../../service-music/entry-title';
import {
  isRecognisedPool,
  poolFromBedConfig,
  type ServiceMusicSelection,
  SOURCE_POOL,
} from '../../service-music/selection';
import { choiceOf } from '../../values/choice';
import { type JsonRecord, num, parseJson, positiveNum, recordOf, textOrNull } from '../../values/json';
import { DEFAULT_CROSSFADE_SECONDS, DEFAULT_POOL_VOLUME, FIRST_ROTATION } from './defaults';
import { isOverlay, isPackageBedConfig } from './settings';

/**
 * A slideshow's settings as its cards and its panel read them: whole, whatever is stored. They are written back whole, so
 * a choice that only a later version knows is in them as it is stored.
 */
export interface SlideshowSettings {
  /** The slideshow's own words, every stored member kept; absent without any. */
  readonly text?: JsonRecord;
  /** Above 0. */
  readonly each_seconds: number;
  readonly crossfade_seconds: number;
  /** Read it by `endModeOf`. */
  readonly end_mode: string;
  /** Of a timed slideshow; null is one round. */
  readonly total_seconds: number | null;
  readonly background: { readonly visual: SlideshowVisual; readonly audio: SlideshowBed };
}

export const SLIDESHOW_END_MODES = ['once', 'loop', 'timed'] as const;
export type SlideshowEndMode = (typeof SLIDESHOW_END_MODES)[number];

export interface SlideshowVisual {
  /** "none", "color", "image", "video", or a later version's word. */
  readonly type: string;
  readonly file_id: string | null;
  readonly color: string | null;
  readonly fit: string | null;
}

/** The music under the slides: one file, or a package of service music. */
export type SlideshowBed =
  | { readonly file_id: string | null; readonly volume: number }
  | {
      readonly source: typeof SOURCE_POOL;
      readonly file_id: null;
      /** Read it by `poolOf`. */
      readonly pool: unknown;
      readonly crossfade_seconds: number;
      readonly volume: number;
    };

export function slideshowConfig({ group_config: stored }: { readonly group_config: unknown }): SlideshowSettings {
  const config = recordOf(typeof stored === 'string' ? parseJson(stored) : stored);
  const background = recordOf(config.background);
  const visual = recordOf(background.visual);
  return {
    ...(isOverlay(config.text) && { text: { ...config.text } }),
    each_seconds: positiveNum(config.each_seconds) ?? FIRST_ROTATION.each_seconds,
    crossfade_seconds: from0(config.crossfade_seconds) ?? FIRST_ROTATION.crossfade_seconds,
    end_mode: textOrNull(config.end_mode) ?? FIRST_ROTATION.end_mode,
    total_seconds: positiveNum(config.total_seconds),
    background: {
      visual: {
        type: textOrNull(visual.type) ?? 'none',
        file_id: textOrNull(visual.file_id),
        color: textOrNull(visual.color),
        fit: textOrNull(visual.fit),
      },
      audio: healBed(background.audio),
    },
  };
}

export function healBed(stored: unknown): SlideshowBed {
  const bed = recordOf(stored);
  const volume = from0(bed.volume);
  if (!isPackageBedConfig(bed)) return { file_id: textOrNull(bed.file_id), volume: volume ?? 1 };
  return {
    source: SOURCE_POOL,
    file_id: null,
    pool: bed.pool,
    crossfade_seconds: from0(bed.crossfade_seconds) ?? DEFAULT_CROSSFADE_SECONDS,
    volume: volume ?? DEFAULT_POOL_VOLUME,
  };
}

// One that this version can't read goes on turning rather than stopping after one round.
const readEndMode = choiceOf(SLIDESHOW_END_MODES, 'loop');

export const endModeOf = ({ end_mode }: SlideshowSettings): SlideshowEndMode => readEndMode(end_mode);

/** Whether service music plays under the slides, also a package that this version doesn't know. */
export const playsServiceMusic = ({ background: { audio } }: SlideshowSettings): boolean => 'pool' in audio;

/** The package of service music that plays under the slides; null also for one that this version doesn't know. */
export const poolOf = ({ background: { audio } }: SlideshowSettings): ServiceMusicSelection | null =>
  isRecognisedPool(audio) ? poolFromBedConfig(audio) : null;

export const slideshowHasBed = (settings: SlideshowSettings): boolean =>
  settings.background.audio.file_id !== null || playsServiceMusic(settings);

export const slideshowHasVisual = (settings: SlideshowSettings): boolean => hasGroupVisual(settings);

/** Without slides of its own it shows its background, or plays its music, until the operator goes on. */
export const holdsUntilAdvanced = (settings: SlideshowSettings, children: readonly unknown[]): boolean =>
  children.length === 0 && (settings.background.visual.type !== 'none' || slideshowHasBed(settings));

/** Whether it reads as one slide; the operator may have opened it as a slideshow all the same. */
export const showsAsEntry = (settings: SlideshowSettings, children: readonly unknown[], isFullView = false): boolean =>
  !isFullView && holdsUntilAdvanced(settings, children);

function from0(value: unknown): number | null {
  const number = num(value);
  return number !== null && number >= 0 ? number : null;
}
