/*
 * Checks the default titles of service-music entries, how one is recognised and chosen, and
 * whether a slideshow has a visual of its own.
 */
import { expect, it } from 'vitest';
import { defaultEntryTitle, type EntryPlace, hasGroupVisual, isDefaultEntryTitle } from './entry-title';

it('may rewrite only the titles it gave', () => {
  expect(isDefaultEntryTitle(' Post-Service Music\n')).toBe(true);
  // Only surrounding white space is forgiven; another case or an added word makes the title the
  // operator's own.
  for (const own of ['post-service music', 'Pre-Service Music at nine', '', 5, null]) {
    expect(isDefaultEntryTitle(own)).toBe(false);
  }
});

// "POST" is no role, so the place decides, and first is tested before last: an only entry becomes
// "Pre-Service Music".
it.each<[EntryPlace | undefined, string]>([
  [{ role: 'post', isFirst: true }, 'Post-Service Music'],
  [{ role: 'pre', isLast: true }, 'Pre-Service Music'],
  [{ role: 'POST', isFirst: true, isLast: true }, 'Pre-Service Music'],
  [{ isLast: true }, 'Post-Service Music'],
  [{ current: ' Post-Service Music ' }, 'Post-Service Music'],
  [{ current: 'Coffee' }, 'Pre-Service Music'],
  [undefined, 'Pre-Service Music'],
])('names the entry at %j "%s"', (place, title) => expect(defaultEntryTitle(place)).toBe(title));

// A visual needs a type other than "none" as well as a file or a colour.
it.each([
  [{ type: 'color', color: '#102030' }, true],
  [{ type: 'image', file_id: 'file-1' }, true],
  [{ type: 'image', file_id: '', color: null }, false],
  [{ type: 'none', file_id: 'file-1' }, false],
  [{ file_id: 'file-1' }, false],
  [undefined, false],
])('finds a visual of its own in %j: %j', (visual, has) =>
  expect(hasGroupVisual({ background: { visual } })).toBe(has),
);

it('finds no visual without a background', () => {
  for (const config of [{}, null, { background: null }]) expect(hasGroupVisual(config)).toBe(false);
});
