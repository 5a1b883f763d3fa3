import { SOURCE_FILE } from '../../../service-music/selection';
import { cell, isEmptySlot, type JsonRecord, nonEmptyString, ownMember, recordOf } from '../../../values/json';
import { DEFAULT_CROSSFADE_SECONDS, DEFAULT_EACH_SECONDS, DEFAULT_POOL_VOLUME } from '../../slideshow/defaults';
import { isOverlay, isPackageBedConfig } from '../../slideshow/settings';

/**
 * Whether a slideshow's stored settings may differ from its document's own, `slots`, at a dotted path: there they hold
 * what no slot expresses, or say the same in other words.
 */
export function maySettingDiffer(path: string, slots: unknown, stored: unknown): boolean {
  const isUnder = (entry: string) => path === entry || path.startsWith(`${entry}.`);
  const [own, other] = [recordOf(slots), recordOf(stored)];
  if (isUnder('text')) return !isOverlay(own.text) && !isOverlay(other.text);
  const background = backgroundOf(own);
  return (
    Object.entries(LEFTOVERS).some(([entry, mayStay]) => isUnder(entry) && mayStay(background)) ||
    rotationReadsAlike(path, own, other) ||
    backgroundReadsAlike(path, background, other) ||
    backdropReadsAlike(path, background.visual, backgroundOf(other).visual) ||
    bedReadsAlike(path, background.audio, backgroundOf(other).audio)
  );
}

/** The two halves of a stored background; what is no record says nothing. */
interface Background {
  visual: JsonRecord;
  audio: JsonRecord;
}

/** What other writers leave that no slot expresses, by the path it lies at or under, and when it may stay. */
const LEFTOVERS: Record<string, (slots: Background) => boolean> = {
  'background.visual.fit': ({ visual }) => isNoBackdrop(visual),
  'background.audio.pool': ({ audio }) => !isPackageBedConfig(audio),
  'background.audio.crossfade_seconds': ({ audio }) => !isPackageBedConfig(audio),
  'background.audio.volume': ({ audio }) => isNoBed(audio),
};

const USUAL_ROTATION: JsonRecord = {
  each_seconds: DEFAULT_EACH_SECONDS,
  crossfade_seconds: 0,
  end_mode: 'loop',
  total_seconds: null,
};

/** A member that is left out, or whose field was emptied, where the document holds what every reader takes for it. */
function rotationReadsAlike(path: string, slots: JsonRecord, stored: JsonRecord): boolean {
  const readsAlike = (member: string) =>
    isUnstated(stored[member]) && slots[member] === ownMember(USUAL_ROTATION, member);
  // The first settings of a music entry name its bed alone; any that state a part of the rotation state its end too.
  if (path === 'end_mode') return Object.keys(USUAL_ROTATION).every(readsAlike);
  return Object.hasOwn(USUAL_ROTATION, path) && readsAlike(path);
}

/** A background, or a half of it, that is left out where the document has none. */
function backgroundReadsAlike(path: string, slots: Background, { background }: JsonRecord): boolean {
  switch (path) {
    case 'background':
      return isEmptySlot(background) && isNoBackdrop(slots.visual) && isNoBed(slots.audio);
    case 'background.visual':
      return isEmptySlot(recordOf(background).visual) && isNoBackdrop(slots.visual);
    case 'background.audio':
      return isEmptySlot(recordOf(background).audio) && isNoBed(slots.audio);
    default:
      return false;
  }
}

function backdropReadsAlike(path: string, slots: JsonRecord, stored: JsonRecord): boolean {
  switch (path) {
    case 'background.visual.type':
      return isNoBackdrop(slots) && isUnstated(stored.type);
    case 'background.visual.file_id':
    case 'background.visual.color':
      // Left by a writer that took the backdrop away by its type alone.
      return isNoBackdrop(slots) && (isUnstated(stored.type) || isNoBackdrop(stored));
    case 'background.visual.fit': {
      const isPicture = slots.type === 'image' || slots.type === 'video';
      return isPicture && stored.type === slots.type && cell(stored.fit) === null && slots.fit === 'cover';
    }
    default:
      return false;
  }
}

function bedReadsAlike(path: string, slots: JsonRecord, stored: JsonRecord): boolean {
  const isPackage = isPackageBedConfig(slots);
  const isSameKind = isPackage === isPackageBedConfig(stored);
  switch (path) {
    case 'background.audio.source':
      return !isPackage && (isUnstated(stored.source) || stored.source === SOURCE_FILE);
    case 'background.audio.file_id':
      return slots.file_id === null && stored.file_id === '';
    case 'background.audio.volume':
      return isSameKind && isUnstated(stored.volume) && slots.volume === (isPackage ? DEFAULT_POOL_VOLUME : 1);
    case 'background.audio.crossfade_seconds':
      return (
        isSameKind && isUnstated(stored.crossfade_seconds) && slots.crossfade_seconds === DEFAULT_CROSSFADE_SECONDS
      );
    default:
      return false;
  }
}

/** An emptied field is stored as an empty text, or as the null that JSON makes of no number. */
const isUnstated = (value: unknown) => cell(value) === null || value === '';

const isNoBackdrop = (visual: JsonRecord) => visual.type === 'none';

const isNoBed = (audio: JsonRecord) => !isPackageBedConfig(audio) && !nonEmptyString(audio.file_id);

function backgroundOf(config: JsonRecord): Background {
  const { visual, audio } = recordOf(config.background);
  return { visual: recordOf(visual), audio: recordOf(audio) };
}
