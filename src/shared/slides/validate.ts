/*
 * Judges a slide document and lists what is wrong with it, each error under the dotted path of the
 * member at fault. `validate` hands each slot to its own check and joins their lists, so one call
 * can report faults in several slots. Visual, audio and text may be absent but not empty; timing
 * and legacy may be either. The checks only read the document, and an empty list is what makes it
 * valid.
 */
import { isEmptySlot, isObject, type JsonRecord, nonEmptyString, recordOf } from '../values/json';
import { AUDIO_SOURCES, BACKGROUND_SOURCES, PRIMARY_SOURCES, TIMING_POLICIES, VISUAL_KINDS } from './document';
import { LEGACY_CONTENT_COLUMNS } from './legacy/columns';

export interface DocumentError {
  /** The dotted path of the member at fault; empty for the document itself. */
  field: string;
  message: string;
}

export interface Validation {
  ok: boolean;
  errors: DocumentError[];
}

/** Judges a document as it stands, without repairing it. Members that no rule names are never refused. */
export function validate(doc: unknown): Validation {
  const errors = isObject(doc)
    ? [
        ...(typeof doc.v === 'number' ? [] : [error('v', 'v must be a number')]),
        ...slotErrors(doc, 'visual', visualErrors),
        ...slotErrors(doc, 'audio', audioErrors),
        ...slotErrors(doc, 'text', textErrors),
        ...(isEmptySlot(doc.timing) ? [] : timingErrors(recordOf(doc.timing))),
        ...(isEmptySlot(doc.legacy) ? [] : legacyErrors(doc.legacy)),
      ]
    : [error('', 'the document is not an object')];
  return { ok: errors.length === 0, errors };
}

/**
 * Undefined passes, so a document without the slot is valid; a slot that is present but empty is
 * an error, and `check` then doesn't run.
 */
function slotErrors(doc: JsonRecord, slot: string, check: (members: JsonRecord) => DocumentError[]): DocumentError[] {
  const value = doc[slot];
  if (value === undefined) return [];
  return isEmptySlot(value) ? [error(slot, 'a slot is absent, never empty')] : check(recordOf(value));
}

/**
 * An unknown kind ends the check, so its backdrop isn't judged as well. A backdrop matters only
 * under "children", and "none" is refused there: having no backdrop is said by leaving it empty.
 */
function visualErrors({ kind, backdrop }: JsonRecord): DocumentError[] {
  if (!isOneOf(VISUAL_KINDS, kind)) {
    return [error('visual.kind', `kind must be one of ${VISUAL_KINDS.join('|')}`)];
  }
  if (kind !== 'children' || isEmptySlot(backdrop)) return [];
  return isOneOf(['color', 'image', 'video'], recordOf(backdrop).kind)
    ? []
    : [error('visual.backdrop.kind', 'a backdrop is a colour, an image or a video')];
}

/**
 * Either side may be empty, but not both. Otherwise both are checked, so two bad sources give two
 * errors.
 */
function audioErrors({ primary, background }: JsonRecord): DocumentError[] {
  if (isEmptySlot(primary) && isEmptySlot(background)) {
    return [error('audio', 'audio present means at least one of primary/background')];
  }
  return [
    ...sourceErrors('primary', primary, PRIMARY_SOURCES),
    ...sourceErrors('background', background, BACKGROUND_SOURCES),
  ];
}

/**
 * Tells a word that no side knows from a known source on the wrong side. Only the second message
 * quotes the source, which by then is one of `AUDIO_SOURCES`.
 */
function sourceErrors(side: 'primary' | 'background', value: unknown, allowed: readonly string[]): DocumentError[] {
  if (isEmptySlot(value)) return [];
  const { source } = recordOf(value);
  if (!isOneOf(AUDIO_SOURCES, source)) return [error(`audio.${side}.source`, 'unknown source')];
  return isOneOf(allowed, source) ? [] : [error(`audio.${side}.source`, `${source} cannot be a ${side} in v1`)];
}

function textErrors({ text_content }: JsonRecord): DocumentError[] {
  return nonEmptyString(text_content)
    ? []
    : [error('text.text_content', 'the text slot is absent when there is no text')];
}

/**
 * The two rules are independent and can both fail. A timing that isn't empty needs a policy, while
 * `decided_by` may be absent.
 */
function timingErrors({ policy, decided_by }: JsonRecord): DocumentError[] {
  return [
    ...(isOneOf(TIMING_POLICIES, policy)
      ? []
      : [error('timing.policy', `policy must be one of ${TIMING_POLICIES.join('|')}`)]),
    ...(decided_by === 'audio.background'
      ? [error('timing.decided_by', 'a background bed never decides the length in v1')]
      : []),
  ];
}

/**
 * Looks at the column names only; the values they carry aren't judged. Each unknown name gives an
 * error of its own.
 */
function legacyErrors(legacy: unknown): DocumentError[] {
  if (!isObject(legacy)) return [error('legacy', 'the migration carry is an object of legacy column names')];
  return Object.keys(legacy)
    .filter((name) => !isOneOf(LEGACY_CONTENT_COLUMNS, name))
    .map((name) => error(`legacy.${name}`, 'not a legacy content column'));
}

function isOneOf<Name extends string>(names: readonly Name[], value: unknown): value is Name {
  // The cast lets `includes` take an unknown value, which a list of `Name` would not accept by
  // type. Nothing is converted, so a value of another type never matches.
  return (names as readonly unknown[]).includes(value);
}

function error(field: string, message: string): DocumentError {
  return { field, message };
}
