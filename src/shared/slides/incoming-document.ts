import { isObject, parseJson } from '../values/json';
import { slideIsSong } from '../version/feature-versions';
import type { SlideDocument } from './document';
import { validate } from './validate';

/** Why a pulled document is not used; its slide is then built from the entry's older keys. */
export type Refusal = 'absent' | 'not-text' | 'too-large' | 'unreadable' | 'not-an-object' | 'not-a-song' | 'invalid';

export type Verdict =
  { readonly trusted: true; readonly doc: SlideDocument } | { readonly trusted: false; readonly reason: Refusal };

// Real documents stay far below these limits; they bound the work that a hostile text can cause.
const MAX_TEXT_BYTES = 262_144;
const MAX_DEPTH = 128;
const MAX_MEMBERS = 1000;

/**
 * Whether a slide's document may be taken from the cloud as it was written. Only a song's may: older clients change
 * nothing but the older keys, which cannot hold a song, and never open a playlist that has one.
 */
export function incomingDocument(layers: unknown): Verdict {
  if (layers === undefined || layers === null || layers === '') return refused('absent');
  if (typeof layers !== 'string') return refused('not-text');
  if (utf8LengthExceeds(layers, MAX_TEXT_BYTES)) return refused('too-large');
  // Before parsing, since neither the parser nor the walk below bounds its own depth.
  if (nestingExceeds(layers, MAX_DEPTH)) return refused('unreadable');
  const doc = parseJson(layers);
  if (doc === undefined || membersExceed(doc, MAX_MEMBERS)) return refused('unreadable');
  if (!isObject(doc)) return refused('not-an-object');
  if (!slideIsSong({ layers: doc })) return refused('not-a-song');
  // A document with `layers` of its own would later be read as a row, and what those hold was never checked.
  const readsAsRow = typeof doc.layers === 'string' || isObject(doc.layers);
  return readsAsRow || !validate(doc).ok ? refused('invalid') : { trusted: true, doc };
}

function refused(reason: Refusal): Verdict {
  return { trusted: false, reason };
}

function utf8LengthExceeds(text: string, limit: number): boolean {
  if (text.length > limit) return true;
  let bytes = 0;
  for (let index = 0; index < text.length && bytes <= limit; index += 1) {
    const point = text.codePointAt(index) ?? 0;
    if (point > 0xffff) index += 1;
    bytes += point < 0x80 ? 1 : point < 0x800 ? 2 : point <= 0xffff ? 3 : 4;
  }
  return bytes > limit;
}

function nestingExceeds(text: string, limit: number): boolean {
  let depth = 0;
  let inString = false;
  for (let index = 0; index < text.length; index += 1) {
    const character = text[index];
    if (character === '"') inString = !inString;
    else if (inString) index += character === '\\' ? 1 : 0;
    else if (character === '{' || character === '[') depth += 1;
    else if (character === '}' || character === ']') depth -= 1;
    if (depth > limit) return true;
  }
  return false;
}

function membersExceed(value: unknown, limit: number): boolean {
  if (typeof value !== 'object' || value === null) return false;
  const members = Object.values(value);
  return (!Array.isArray(value) && members.length > limit) || members.some((member) => membersExceed(member, limit));
}
