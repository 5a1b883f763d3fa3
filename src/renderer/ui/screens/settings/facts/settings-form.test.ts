/*
 * Checks how stored values become what the controls show, what is written back, and which controls
 * exist under which gates. The table calls each field's `read` directly, so its rows include
 * values of a wrong type, range or spelling; the tests after it go through `write`, `settingOf`
 * and `hasControl`.
 */
import { expect, it } from 'vitest';
import { BRAND_CONFIG } from '../../../testing/brand';
import { brandFacts } from './brand-facts';
import { hasControl, SETTINGS_FIELDS, type SettingsForm, settingOf } from './settings-form';

// What is tolerated differs by field: the text '75' is read as a vocal level, while the text '40'
// is no pad level and gives null. Words must match exactly, so 'Windowed' with a capital counts as
// full screen.
it.each<[name: keyof SettingsForm, stored: unknown, shown: unknown]>([
  ['spaceBarBehaviour', 'jump', 'advance'],
  ['vocalControlsEnabled', 0, true],
  ['vocalControlsEnabled', false, false],
  ['defaultVocalLevel', '75', 75],
  ['defaultVocalLevel', 150, 150],
  ['defaultVocalLevel', '', 100],
  ['defaultServiceMusicLevel', undefined, 20],
  ['defaultServiceMusicLevel', null, 20],
  ['defaultServiceMusicLevel', 0, 0],
  ['defaultServiceMusicLevel', 'abc', 20],
  ['talkPadLevel', 57.5, 58],
  ['talkPadLevel', -3, 0],
  ['linkPadLevel', '40', null],
  ['windowedOutput', 'Windowed', false],
  ['lyricLinesPerPage', '2', 4],
  ['chordMode', 'Corner', 'off'],
  ['songDownloads', null, 'light'],
  ['standardBackgroundColour', '#ABCDEF', '#abcdef'],
  ['standardBackgroundColour', 'abcdef', null],
  ['ccliLicenceNumber', 1234567, ''],
])('shows %s, stored as %j, as %j', (name, stored, shown) => {
  expect(SETTINGS_FIELDS[name].read(stored)).toBe(shown);
});

it('stores what the rest of the application reads', () => {
  const { windowedOutput, ccliLicenceNumber } = SETTINGS_FIELDS;
  expect([windowedOutput.write?.(true), windowedOutput.write?.(false)]).toEqual(['windowed', 'fullscreen']);
  expect(ccliLicenceNumber.write?.('  1234567 ')).toBe('1234567');
});

it('keeps a level of its own apart from none', () => {
  // Zero is falsy but still a level, so it must not be taken for a missing one.
  expect(settingOf({ talkPadLevel: 0 }, 'talkPadLevel')).toBe(0);
  expect(settingOf({ talkPadLevel: null }, 'talkPadLevel')).toBeNull();
});

it('has the controls that the brand, the system and the other settings leave', () => {
  const { gates } = brandFacts(BRAND_CONFIG, 'X11; Linux');
  // Despite having no plugins, these gates allow the windowed output, because that one depends on
  // the user agent alone.
  const none = brandFacts({ ...BRAND_CONFIG, plugins: [] }, 'Macintosh').gates;
  expect(hasControl('windowedOutput', gates, {})).toBe(false);
  expect(hasControl('windowedOutput', none, {})).toBe(true);
  // With an empty form the defaults decide: vocal controls count as on, so their level has a
  // control, while the chord mode isn't 'corner', so the musicians' view has none.
  expect(hasControl('defaultVocalLevel', gates, {})).toBe(true);
  expect(hasControl('defaultVocalLevel', gates, { vocalControlsEnabled: false })).toBe(false);
  expect(hasControl('defaultVocalLevel', none, {})).toBe(false);
  expect(hasControl('musiciansView', gates, { chordMode: 'corner' })).toBe(true);
  expect(hasControl('musiciansView', gates, {})).toBe(false);
});
