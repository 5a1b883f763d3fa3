/*
 * Checks the readers of the speakers setting and of extra buffering, which match stored values
 * exactly.
 */
import { expect, it } from 'vitest';
import { readExtraBuffering } from './extra-buffering';
import { readSpeakersSetting } from './speakers';

// 'Mono' falls back to stereo. Only a stored false marks the old Stereo choice; 0 does not.
it.each([
  [undefined, undefined, { mono: false, oldAppStereo: false }],
  ['Mono', true, { mono: false, oldAppStereo: false }],
  ['mono', false, { mono: true, oldAppStereo: true }],
  [null, 0, { mono: false, oldAppStereo: false }],
])('reads speakers stored as %s, with the earlier switch at %s', (speakers, oldAppMono, setting) => {
  expect(readSpeakersSetting(speakers, oldAppMono)).toEqual(setting);
});

it('buffers more only when exactly true is stored', () => {
  expect([true, 'true', 1, null, undefined].map(readExtraBuffering)).toEqual([true, false, false, false, false]);
});
