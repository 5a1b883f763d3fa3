import { canonicalJson, cell, isObject, type JsonRecord, ownMember, parseJson, recordOf } from '../../../values/json';
import { audioOf, type SlideDocument } from '../../document';
import { projectGroupConfig } from '../../slideshow/settings';
import { maySettingDiffer } from './setting-differences';

/**
 * Where a slideshow's stored settings text differs from its document's own in a way that may not ride along, as dotted
 * paths; the path "" is the whole text.
 */
export function groupConfigResiduePaths(stored: unknown, projected: unknown): string[] {
  const config = parseCell(stored);
  if (!isObject(config)) return [];
  const slots = parseCell(projected);
  const source = toStoredGroupShape(config);
  return differingJsonPaths(source, slots).filter((path) => !maySettingDiffer(path, slots, source));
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
  const rebased = takeExpressedPaths(source, slots, (path) => maySettingDiffer(path, slots, source));
  // Another writer's spelling stays for as long as no value in it changes.
  const text = differingJsonPaths(rebased, source).length === 0 ? carried : JSON.stringify(rebased);
  return text === canonical ? null : text;
}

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

function parseCell(value: unknown): unknown {
  return typeof value === 'string' ? parseJson(value) : undefined;
}
