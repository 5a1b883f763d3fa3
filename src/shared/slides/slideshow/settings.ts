import { SOURCE_POOL } from '../../service-music/selection';
import { cell, clone, isObject, type JsonRecord, nonEmptyString, num, parseJson, recordOf } from '../../values/json';
import { DEFAULT_CROSSFADE_SECONDS, DEFAULT_EACH_SECONDS, DEFAULT_POOL_VOLUME } from './defaults';

/** How a slideshow steps through its slides. */
export type Rotation = {
  each_seconds: number;
  crossfade_seconds: number;
  /** "once", "loop" or "timed"; another writer's word is kept as it stands. */
  end_mode: string;
  total_seconds: number | null;
};

/** What a slideshow's settings put into its document, each null when they say nothing of it. */
export interface GroupConfigSlots {
  /** For `visual.rotation`. */
  rotation: Rotation | null;
  /** For `visual.backdrop`. */
  backdrop: JsonRecord | null;
  /** For `audio.background`. */
  bed: JsonRecord | null;
  /** For `text`: the overlay. */
  text: JsonRecord | null;
}

/** Reads a `group_config` cell, as text or already parsed; whatever cannot be read says nothing. */
export function readGroupConfig(stored: unknown): GroupConfigSlots {
  const config = typeof stored === 'string' ? parseJson(stored) : stored;
  if (!isObject(config)) return { rotation: null, backdrop: null, bed: null, text: null };
  const background = recordOf(config.background);
  return {
    rotation: readRotation(isObject(config.rotation) ? config.rotation : config),
    backdrop: isObject(config.backdrop) ? clone(config.backdrop) : readBackdrop(background.visual),
    bed: readBed(background.audio),
    text: isOverlay(config.text) ? clone(config.text) : null,
  };
}

/** The one `group_config` text of a slideshow's slots: it is compared as text, so equal slots give equal bytes. */
export function projectGroupConfig(visual: JsonRecord, background: unknown, text: unknown): string {
  const {
    each_seconds = DEFAULT_EACH_SECONDS,
    crossfade_seconds = 0,
    end_mode = 'loop',
    total_seconds = null,
  } = recordOf(visual.rotation);
  const backdrop = isObject(visual.backdrop) ? visual.backdrop : { kind: 'none' };
  return JSON.stringify({
    each_seconds,
    crossfade_seconds,
    end_mode,
    total_seconds,
    background: {
      visual: {
        type: backdrop.kind,
        file_id: cell(backdrop.file_id),
        color: cell(backdrop.color),
        fit: cell(backdrop.fit),
      },
      audio: storedBed(background),
    },
    ...(isOverlay(text) ? { text } : {}),
  });
}

/** A document's bed in the stored vocabulary, the only one that the rules of service music and the players know. */
export function projectBedConfig(bed: unknown): JsonRecord | null {
  if (!isObject(bed)) return null;
  if (bed.source === 'pool') return storedPackageBed(bed);
  const { seam_crossfade_seconds: seam, ...others } = bed;
  return { ...clone(others), crossfade_seconds: cell(seam) };
}

/** A text block is an overlay only while it holds words. */
export function isOverlay(value: unknown): value is JsonRecord & { text_content: string } {
  return isObject(value) && nonEmptyString(value.text_content);
}

/** Whether a stored bed plays a service-music package. */
export function isPackageBedConfig(audio: unknown): boolean {
  return recordOf(audio).source === SOURCE_POOL;
}

function readRotation(source: JsonRecord): Rotation {
  return {
    each_seconds: num(source.each_seconds) ?? DEFAULT_EACH_SECONDS,
    crossfade_seconds: num(source.crossfade_seconds) ?? 0,
    end_mode: typeof source.end_mode === 'string' ? source.end_mode : 'loop',
    total_seconds: num(source.total_seconds),
  };
}

function readBackdrop(visual: unknown): JsonRecord | null {
  if (!isObject(visual)) return null;
  const { type } = visual;
  if (type !== 'image' && type !== 'video' && type !== 'color') return null;
  return {
    kind: type,
    color: clone(cell(visual.color)),
    file_id: clone(cell(visual.file_id)),
    fit: clone(cell(visual.fit)),
    ...(type === 'video' ? { seam_crossfade_seconds: 0 } : {}),
  };
}

function readBed(audio: unknown): JsonRecord | null {
  if (!isObject(audio)) return null;
  if (isPackageBedConfig(audio)) {
    return {
      source: 'pool',
      ...poolOf(audio),
      volume: num(audio.volume) ?? DEFAULT_POOL_VOLUME,
      seam_crossfade_seconds: num(audio.crossfade_seconds) ?? DEFAULT_CROSSFADE_SECONDS,
      persist_key: null,
    };
  }
  if (!nonEmptyString(audio.file_id)) return null;
  return {
    source: 'file',
    file_id: audio.file_id,
    volume: num(audio.volume) ?? 1,
    seam_crossfade_seconds: num(audio.crossfade_seconds) ?? 0,
  };
}

function storedBed(bed: unknown): JsonRecord {
  if (isObject(bed) && bed.source === 'pool') return storedPackageBed(bed);
  if (isObject(bed) && bed.source === 'file') return { file_id: cell(bed.file_id), volume: cell(bed.volume) };
  return { file_id: null, volume: 1 };
}

function storedPackageBed(bed: JsonRecord): JsonRecord {
  return {
    source: SOURCE_POOL,
    file_id: null,
    ...poolOf(bed),
    crossfade_seconds: cell(bed.seam_crossfade_seconds),
    volume: cell(bed.volume),
  };
}

function poolOf({ pool }: JsonRecord): JsonRecord {
  return pool === undefined ? {} : { pool: clone(pool) };
}
