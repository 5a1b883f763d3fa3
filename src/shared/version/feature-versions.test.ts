/*
 * Follows a playlist from the features its slides use to the lowest version each platform needs,
 * and from a stamped requirement to whether a given build may open it. Slides come both as objects
 * and with their layers as text, and malformed input must give an answer instead of throwing.
 */
import { describe, expect, it } from 'vitest';
import {
  computeMinAppVersion,
  detectFeatures,
  isPayloadSupported,
  isVersionSupported,
  platformRequirement,
  slideIsSong,
  slideUsesStems,
} from './feature-versions';

const STEMS = { audio: { primary: { source: 'stems' } } };
/**
 * A song record with any member makes a multitrack slide, even when no stems are named.
 */
const SONG_TEXT = '{"song":{"packageFileId":"a"},"visual":{"type":"image"}}';

describe('a playlist', () => {
  // Each row gives the playlist, the features beyond `base`, and the desktop and iOS minimum. The
  // highest version is sought for each platform on its own: groups with a minor key need 1.0.32 on
  // desktop, as that exceeds 1.0.29, and 1.1.20 on iOS.
  it.each<[unknown, string[], string, string]>([
    [null, [], '1.0.0', '1.0.0'],
    [{ slides: {} }, [], '1.0.0', '1.0.0'],
    [{ slides: [null, { id: 'a' }] }, [], '1.0.0', '1.0.0'],
    [{ slides: [{ id: 'g1' }, { group_id: 'g1' }] }, ['groups'], '1.0.29', '1.1.17'],
    [{ slides: [{ service_role: 'post' }, { service_role: 'middle' }] }, ['service_roles'], '1.0.29', '1.1.17'],
    [{ slides: [{ service_role: 'middle' }] }, [], '1.0.0', '1.0.0'],
    [{ slides: [{ group_id: 'g' }, { music_key: 'Am' }] }, ['groups', 'minor_keys'], '1.0.32', '1.1.20'],
    [{ slides: [{ layers: STEMS }] }, ['multitrack'], '2.0.0', '2.0.0'],
    [{ slides: [{ layers: SONG_TEXT }, { music_key: 'Am' }] }, ['minor_keys', 'multitrack'], '2.0.0', '2.0.0'],
    [{ slides: [{ layers: { song: {} } }] }, [], '1.0.0', '1.0.0'],
  ])('%j', (playlist, features, desktop, ios) => {
    expect(detectFeatures(playlist)).toEqual(['base', ...features]);
    expect(computeMinAppVersion(playlist)).toEqual({ desktop, ios });
  });

  it.each(['Am', 'Dm', 'F#m', 'Ebm', 'Amin'])('in %s has a minor key', (music_key) => {
    expect(detectFeatures({ slides: [{ music_key }] })).toContain('minor_keys');
  });

  // Case matters: "Am" is minor but "AM" isn't, and a lone "m" or "minor" names no key.
  it.each(['A', 'Db', 'AM', 'Amaj', 'A major', 'minor', 'm', '', null, 3])('in %o has none', (music_key) => {
    expect(detectFeatures({ slides: [{ music_key }] })).toEqual(['base']);
  });
});

// When a JSON text repeats a member, the last one counts, so `song` as null and then a record is a
// song, and the reverse is not. Stems count only under `primary`, never under `background`.
it.each([
  [{ layers: STEMS }, true, true],
  [{ layers: JSON.stringify(STEMS) }, true, true],
  [{ layers: '{"song":null,"song":{"a":1e999,"b":"\\ud800"}}' }, false, true],
  [{ layers: '{"song":{"a":1},"song":null}' }, false, false],
  [{ layers: { song: ['a'] } }, false, false],
  [{ layers: { audio: { primary: 'stems', background: { source: 'stems' } } } }, false, false],
  [{ layers: { audio: {} } }, false, false],
  [{ layers: '{' }, false, false],
  [{}, false, false],
  [null, false, false],
])('%j: stems %s, song %s', (slide, stems, song) => {
  expect([slideUsesStems(slide), slideIsSong(slide)]).toEqual([stems, song]);
});

// A plain text is taken as the desktop requirement, while a record is read by its `desktop` member
// alone, so one with just `ios` asks nothing here.
it.each([
  [null, null],
  ['1.0.29', '1.0.29'],
  [3, null],
  [['1.0.29'], null],
  [{ ios: '9.9.9' }, null],
  [{ desktop: 3 }, null],
  [{ desktop: '' }, null],
  [{ desktop: '   ' }, '   '],
  [{ desktop: '1.0.29', ios: '9.9.9' }, '1.0.29'],
])('the stamp %j asks for %o', (stamp, requirement) => {
  expect(platformRequirement(stamp)).toBe(requirement);
});

it('opens what this build can read, and whatever asks nothing', () => {
  const multitrack = computeMinAppVersion({ slides: [{ layers: STEMS }] });
  expect([isPayloadSupported(multitrack, '1.0.31'), isPayloadSupported(multitrack, '2.0.0')]).toEqual([false, true]);
  expect([isPayloadSupported({ ios: '9.9.9' }, '1.0.31'), isPayloadSupported(undefined, '1.0.31')]).toEqual([
    true,
    true,
  ]);
  expect(isVersionSupported('', '1.0.31')).toBe(true);
});
