/*
 * Checks labels for known types in either case, unknown types split into capitalised words, and
 * types without any word.
 */
import { expect, it } from 'vitest';
import { sectionTypeLabel } from './section-types';

it.each([
  ['verse', 'Verse'],
  ['PRE-CHORUS', 'Pre-Chorus'],
  ['pre_chorus', 'Pre Chorus'],
  ['call-and-response', 'Call And Response'],
  ['constructor', 'Constructor'],
  ['', 'Other'],
  ['-_ ', 'Other'],
])('names the section type %j %j', (type, label) => {
  expect(sectionTypeLabel(type)).toBe(label);
});
