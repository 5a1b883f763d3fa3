import { clone, isEmptySlot, isObject, type JsonRecord, nonEmptyString } from '../values/json';
import { defaultTiming } from './default-timing';
import { audioOf, DOCUMENT_VERSION, type SlideDocument } from './document';
import { DEFAULT_CROSSFADE_SECONDS, DEFAULT_POOL_VOLUME } from './slideshow/defaults';

/**
 * A new document in the form that is stored: no empty slot, every default in place. It repairs nothing else, so a
 * writer still validates what it gets.
 */
export function normalise(input: unknown): SlideDocument {
  const doc: SlideDocument = isObject(input) ? clone(input) : {};
  if (typeof doc.v !== 'number') doc.v = DOCUMENT_VERSION;
  for (const slot of ['visual', 'audio', 'text', 'song', 'legacy']) dropEmpty(doc, slot);
  if (isObject(doc.visual)) fillVisual(doc.visual);
  if (isObject(doc.audio)) {
    dropEmpty(doc.audio, 'primary');
    dropEmpty(doc.audio, 'background');
    dropEmpty(doc, 'audio');
  }
  const { primary, background } = audioOf(doc);
  if (primary) fillPrimary(primary, background !== null);
  if (background) fillBackground(background);
  if (isObject(doc.text) && !nonEmptyString(doc.text.text_content)) delete doc.text;
  if (isObject(doc.timing)) fillTiming(doc.timing);
  else doc.timing = defaultTiming(doc);
  return doc;
}

function fillVisual(visual: JsonRecord): void {
  if (visual.kind === 'image' || visual.kind === 'video') visual.fit ??= 'contain';
  if (visual.kind === 'video') fillAbsent(visual, 'seam_crossfade_seconds', 0);
  if (visual.kind === 'children') {
    dropEmpty(visual, 'backdrop');
    if (isObject(visual.backdrop) && visual.backdrop.kind !== 'color') visual.backdrop.fit ??= 'cover';
  }
}

function fillPrimary(primary: JsonRecord, hasBed: boolean): void {
  primary.volume ??= 1;
  fillAbsent(primary, 'key_offset', 0);
  fillAbsent(primary, 'music_key', null);
  // One sound at a time: a bed silences the slide's own sound, and taking the bed away gives it back.
  primary.muted = hasBed;
}

function fillBackground(background: JsonRecord): void {
  if (background.source !== 'pool') {
    background.volume ??= 1;
    return;
  }
  background.volume ??= DEFAULT_POOL_VOLUME;
  fillAbsent(background, 'seam_crossfade_seconds', DEFAULT_CROSSFADE_SECONDS);
  fillAbsent(background, 'persist_key', null);
}

function fillTiming(timing: JsonRecord): void {
  timing.rate ??= 1;
  fillAbsent(timing, 'authored', false);
  fillAbsent(timing, 'seconds', null);
  fillAbsent(timing, 'decided_by', null);
  dropEmpty(timing, 'trim');
}

/** Unlike `??=`, leaves an explicit null alone. */
function fillAbsent(record: JsonRecord, key: string, value: unknown): void {
  if (record[key] === undefined) record[key] = value;
}

function dropEmpty(record: JsonRecord, key: string): void {
  if (key in record && isEmptySlot(record[key])) delete record[key];
}
