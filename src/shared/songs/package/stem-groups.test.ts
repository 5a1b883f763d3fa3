/*
 * Checks the order and names of the mixer's groups, and which of them get a fader.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from './fixtures/full-band';
import { pianoVersion } from './fixtures/piano-version';
import { groupsInRenderOrder, mixerGroups } from './stem-groups';

it('leads with voices, acoustic guitar and piano, then keeps the order of the song', () => {
  const { audio } = fullBandSong;
  // The groups' own numbers give the order, not their places in the list.
  const declaredBackwards = { audio: { ...audio, groups: [...(audio.groups ?? [])].reverse() } };
  // Vocals, acoustic and piano hold lead positions 0 to 2; the others share position 3, so their
  // order numbers decide. Strings is not a known group and therefore shows the song's own title.
  expect(groupsInRenderOrder(declaredBackwards).map(({ id, name, known }) => [id, name, known])).toEqual([
    ['vocals', 'Vocals', true],
    ['acoustic', 'Acoustic Guitar', true],
    ['piano', 'Piano', true],
    ['drums', 'Drums', true],
    ['bass', 'Bass', true],
    ['strings', 'Strings', false],
    ['cues', 'Cues', true],
  ]);
});

it('gives the cues no fader, and a version of a song no groups', () => {
  expect(mixerGroups(fullBandSong).map(({ id }) => id)).toEqual([
    'vocals',
    'acoustic',
    'piano',
    'drums',
    'bass',
    'strings',
  ]);
  expect([mixerGroups(pianoVersion), groupsInRenderOrder(null)]).toEqual([[], []]);
});
