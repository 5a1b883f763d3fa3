import { SOURCE_FILE } from '../../service-music/selection';
import {
  canonicalJson,
  cell,
  isEmptySlot,
  isObject,
  type JsonRecord,
  nonEmptyString,
  ownMember,
  parseJson,
  recordOf,
} from '../../values/json';
import { audioOf, type SlideDocument } from '../document';
import { DEFAULT_CROSSFADE_SECONDS, DEFAULT_EACH_SECONDS, DEFAULT_POOL_VOLUME } from '../slideshow/defaults';
import { isOverlay, isPackageBedConfig, projectGroupConfig } from '../slideshow/settings';

/**
 * Where a slideshow's stored settings text differs from its document's own in a way that may not ride along, as dotted
 * paths; the path "" is the whole text.
 */
export function groupConfigResiduePaths(stored: unknown, projected: unknown): string[] {
  const config = parseCell(stored);
  if (!isObject(config)) return [];
  const slots = parseCell(projected);
  const source = toStoredGroupShape(config);
  return differingJsonPaths(source, slots).filter((path) => !groupConfigPathAllowed(path, slots, source));
}

/**
 * What a slideshow's carried settings text becomes once its document has changed: wherever the slots speak, they win.
 * Null when nothing is left to carry.
 */
export function rebaseGroupConfig(carried: unknown, doc: SlideDocument): string | null {
  const config = parseCell(carried);
  if (typeof carried !== 'string' || !isObject(config) || !isObject(doc.visual)) return null;
  const canonical = projectGroupConfig(doc.visual, audioOf(doc).background, doc.text);
  const source = toStoredGroupShape(config);
  const slots = parseJson(canonical);
  const rebased = takeExpressedPaths(source, slots, (path) => groupConfigPathAllowed(path, slots, source));
  // Another writer's spelling stays for as long as no value in it changes.
  const text = differingJsonPaths(rebased, source).length === 0 ? carried : JSON.stringify(rebased);
  return text === canonical ? null : text;
}

/** The two halves of a stored background; what is no record says nothing. */
interface Background {
  visual: JsonRecord;
  audio: JsonRecord;
}

/** Leftovers of other writers that no slot expresses, by the path they lie at or under, and when they may stay. */
const GROUP_CONFIG_CARRY_PATHS: Record<string, (slots: Background) => boolean> = {
  'background.visual.fit': ({ visual }) => visual.type === 'none',
  'background.audio.pool': ({ audio }) => !isPackageBedConfig(audio),
  'background.audio.crossfade_seconds': ({ audio }) => !isPackageBedConfig(audio),
  'background.audio.volume': ({ audio }) => isNoBed(audio),
};

/** `slots` is the document's own settings, `stored` the ones that may ride along. */
function groupConfigPathAllowed(path: string, slots: unknown, stored: unknown): boolean {
  const isUnder = (entry: string) => path === entry || path.startsWith(`${entry}.`);
  const [own, other] = [recordOf(slots), recordOf(stored)];
  if (isUnder('text')) return !isOverlay(own.text) && !isOverlay(other.text);
  const background = backgroundOf(own);
  return (
    Object.entries(GROUP_CONFIG_CARRY_PATHS).some(([entry, mayStay]) => isUnder(entry) && mayStay(background)) ||
    rotationReadsAlike(path, own, other) ||
    backgroundReadsAlike(path, background, other)
  );
}

/** A member that is left out, or whose field was emptied, where the document holds what every reader takes for it. */
function rotationReadsAlike(path: string, slots: JsonRecord, stored: JsonRecord): boolean {
  const readsAlike = (member: string) =>
    isUnstated(stored[member]) && slots[member] === ownMember(USUAL_ROTATION, member);
  // The first settings of a music entry name its bed alone; any that state a part of the rotation state its end too.
  if (path === 'end_mode') return Object.keys(USUAL_ROTATION).every(readsAlike);
  return Object.hasOwn(USUAL_ROTATION, path) && readsAlike(path);
}

const USUAL_ROTATION: JsonRecord = {
  each_seconds: DEFAULT_EACH_SECONDS,
  crossfade_seconds: 0,
  end_mode: 'loop',
  total_seconds: null,
};

/** A backdrop or bed that is left out or spelled otherwise, which every reader takes for just what the document holds. */
function backgroundReadsAlike(path: string, slots: Background, config: JsonRecord): boolean {
  const stored = backgroundOf(config);
  const hasPicture = slots.visual.type === 'image' || slots.visual.type === 'video';
  const isSameBackdrop = hasPicture && stored.visual.type === slots.visual.type;
  const hasNoBackdrop = slots.visual.type === 'none';
  const isPackage = isPackageBedConfig(slots.audio);
  const isSameBed = isPackage === isPackageBedConfig(stored.audio);
  switch (path) {
    case 'background':
      return isEmptySlot(config.background) && hasNoBackdrop && isNoBed(slots.audio);
    case 'background.visual':
      return isEmptySlot(recordOf(config.background).visual) && hasNoBackdrop;
    case 'background.audio':
      return isEmptySlot(recordOf(config.background).audio) && isNoBed(slots.audio);
    case 'background.visual.type':
      return isUnstated(stored.visual.type) && hasNoBackdrop;
    case 'background.visual.file_id':
    case 'background.visual.color':
      // Left by a writer that took the backdrop away by its type alone.
      return hasNoBackdrop && (isUnstated(stored.visual.type) || stored.visual.type === 'none');
    case 'background.visual.fit':
      return isSameBackdrop && cell(stored.visual.fit) === null && slots.visual.fit === 'cover';
    case 'background.audio.source':
      return !isPackage && (isUnstated(stored.audio.source) || stored.audio.source === SOURCE_FILE);
    case 'background.audio.file_id':
      return slots.audio.file_id === null && stored.audio.file_id === '';
    case 'background.audio.volume': {
      const usual = isPackage ? DEFAULT_POOL_VOLUME : 1;
      return isSameBed && isUnstated(stored.audio.volume) && slots.audio.volume === usual;
    }
    case 'background.audio.crossfade_seconds':
      return (
        isSameBed &&
        isUnstated(stored.audio.crossfade_seconds) &&
        slots.audio.crossfade_seconds === DEFAULT_CROSSFADE_SECONDS
      );
    default:
      return false;
  }
}

/** An emptied field is stored as an empty text, or as the null that JSON makes of no number. */
const isUnstated = (value: unknown) => cell(value) === null || value === '';

const isNoBed = (audio: JsonRecord) => !isPackageBedConfig(audio) && !nonEmptyString(audio.file_id);

/**
 * Any settings record in the stored vocabulary, also one in the document's shape. It repeats the mapping of beds and
 * backdrops on purpose: a fault in the one then shows as a difference instead of changing both sides alike.
 */
function toStoredGroupShape(config: JsonRecord): JsonRecord {
  const { rotation, backdrop, bed, ...others } = config;
  if (!isObject(rotation) && backdrop === undefined && bed === undefined) return config;
  const { each_seconds, crossfade_seconds, end_mode, total_seconds = null } = recordOf(rotation);
  return {
    each_seconds,
    crossfade_seconds,
    end_mode,
    total_seconds,
    background: {
      visual: isObject(backdrop)
        ? {
            type: backdrop.kind,
            file_id: cell(backdrop.file_id),
            color: cell(backdrop.color),
            fit: cell(backdrop.fit),
          }
        : { type: 'none', file_id: null, color: null, fit: null },
      audio: isObject(bed) ? storedBedOf(bed) : { file_id: null, volume: 1 },
    },
    ...others,
  };
}

function storedBedOf(bed: JsonRecord): JsonRecord {
  if (bed.source !== 'pool') return { file_id: cell(bed.file_id), volume: cell(bed.volume) };
  return {
    source: 'stock_pool',
    file_id: null,
    pool: bed.pool,
    crossfade_seconds: cell(bed.seam_crossfade_seconds),
    volume: cell(bed.volume),
  };
}

/** Where two values differ: member by member in records, whole in everything else; absent equals null. */
function differingJsonPaths(left: unknown, right: unknown, path = ''): string[] {
  if (isObject(left) && isObject(right)) {
    return keysOfBoth(left, right).flatMap((key) =>
      differingJsonPaths(ownMember(left, key), ownMember(right, key), path === '' ? key : `${path}.${key}`),
    );
  }
  return canonicalJson(left) === canonicalJson(right) ? [] : [path];
}

/** The carried value, with the document's wherever they differ and the carried one may not stay. */
function takeExpressedPaths(carried: unknown, slots: unknown, mayStay: (path: string) => boolean, path = ''): unknown {
  if (isObject(carried) && isObject(slots)) {
    const members = keysOfBoth(carried, slots).map((key) => {
      const below = path === '' ? key : `${path}.${key}`;
      return [key, takeExpressedPaths(ownMember(carried, key), ownMember(slots, key), mayStay, below)] as const;
    });
    return Object.fromEntries(members.filter(([, value]) => value !== undefined));
  }
  return canonicalJson(carried) === canonicalJson(slots) || mayStay(path) ? carried : slots;
}

function keysOfBoth(left: JsonRecord, right: JsonRecord): string[] {
  return [...new Set([...Object.keys(left), ...Object.keys(right)])];
}

function backgroundOf(config: unknown): Background {
  const { visual, audio } = recordOf(recordOf(config).background);
  return { visual: recordOf(visual), audio: recordOf(audio) };
}

function parseCell(value: unknown): unknown {
  return typeof value === 'string' ? parseJson(value) : undefined;
}
