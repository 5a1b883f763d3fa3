/*
 * Checks the two planners of the running order on plain objects, without a database: which roles
 * are cleared and which elements move to the ends, and which titles service music gets. Both
 * planners answer only what has to change, so a playlist that is already in order must give an
 * empty plan.
 */
import { describe, expect, it } from 'vitest';
import type { ServiceRole } from '../../../shared/slides/service-role';
import { planServiceMusicTitles } from './service-music-titles';
import { planServiceRoles } from './service-roles';

describe('the pre- and the post-service element', () => {
  /** "P:pre" is a marked slide, "P>c" one of the slideshow P. */
  const rows = (...slides: string[]) =>
    slides.map((slide, position) => {
      const [place = '', serviceRole = null] = slide.split(':');
      // Reversed so that the id comes first with or without a slideshow: 'P>c' gives id c in group
      // P, and 'A' gives id A with a null group.
      const [id = '', groupId = null] = place.split('>').reverse();
      return { id, position, groupId, serviceRole: serviceRole as ServiceRole | null };
    });

  it.each([
    ['without marks', ['A', 'B'], {}],
    ['in place', ['P:pre', 'P>c', 'A', 'Q:post'], {}],
    ['out of place', ['A', 'P:pre', 'P>c', 'Q:post', 'C'], { toStart: 'P', toEnd: 'Q' }],
    ['marked twice', ['A:pre', 'B:pre', 'C:post', 'D:post'], { clear: ['B', 'C'] }],
    ['marked inside a slideshow', ['A', 'A>c:post', 'B'], { clear: ['c'] }],
  ])('%s', (_, slides, plan) => {
    // `plan` names just what differs from an empty plan, so a case with {} expects no change at
    // all.
    expect(planServiceRoles(rows(...slides))).toEqual({ clear: [], toStart: null, toEnd: null, ...plan });
  });
});

describe('the title of service music', () => {
  const PRE = 'Pre-Service Music';
  const POST = 'Post-Service Music';
  const bed = { source: 'pool', pool: { theme: 'all' } };
  const entry = (
    customTitle: string | null,
    more: { serviceRole?: ServiceRole; backdrop?: object; bed?: object } = {},
  ) => ({
    id: 'entry',
    groupId: null,
    serviceRole: more.serviceRole ?? null,
    customTitle,
    layers: { visual: { kind: 'children', backdrop: more.backdrop }, audio: { background: more.bed ?? bed } },
  });
  // Bears a default title but isn't a slideshow, so it must not be retitled; it only takes up a
  // place before or after the entry.
  const card = { id: 'card', groupId: null, serviceRole: null, customTitle: PRE, layers: {} };
  const child = { ...card, groupId: 'entry', customTitle: 'Slide' };
  const picture = { backdrop: { kind: 'image', file_id: 'hall' } };

  it.each([
    ['of the only entry', [entry(POST)], PRE],
    ['of the last', [card, entry(PRE)], POST],
    ['in the middle stays', [card, entry(POST), card], undefined],
    ['in the middle loses its spaces', [card, entry(` ${POST} `), card], POST],
    ['follows the role', [card, entry(POST, { serviceRole: 'pre' })], PRE],
    ["is the operator's own in other words", [entry('post-service music')], undefined],
    ['of an entry without one', [entry(null)], undefined],
    ['of a slideshow with one song', [entry(POST, { bed: { source: 'file', file_id: 'song' } })], undefined],
    ['gives way to a picture', [entry(PRE, picture)], null],
    ['stays over a picture with slides', [entry(PRE, picture), child], undefined],
  ])('%s', (_, slides, title) => {
    // Undefined stands for no change, while null is a change that takes the title away.
    expect(planServiceMusicTitles(slides)).toEqual(title === undefined ? [] : [{ slideId: 'entry', title }]);
  });
});
