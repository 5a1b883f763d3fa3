/*
 * Checks how a change is held to the controls' ranges, and how a save is routed and its refusal
 * explained. The fake song slides note each call and then throw, so every save ends as a refusal
 * while the record shows how far it came.
 */
import { expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createSongSlideHandlers, type SongSlideChannelPorts, songSimpleChange } from './song-slide-handlers';

// In the first row 3.7 ends at 2 and -12 at -10, and the level '1' drops out because it is a
// string.
it.each([
  [
    { keyOffset: 3.7, tempoPercent: -12, vocalLevel: '1' },
    { keyOffset: 2, tempoPercent: -10 },
  ],
  [
    { keyOffset: -0.5, master: 7, masterScale: -1 },
    { keyOffset: 0, master: 1, masterScale: 0 },
  ],
  [
    { keyOffset: 1.5, vocalLevel: 0.4, masterScale: 9 },
    { keyOffset: 2, vocalLevel: 0.4, masterScale: 9 },
  ],
  [undefined, {}],
])('holds the change %j to what the controls can make', (sent, change) => {
  expect(songSimpleChange(sent)).toEqual(change);
  // `Object.is` tells the two zeros apart, which `===` would not.
  expect(Object.is(songSimpleChange(sent).keyOffset, -0)).toBe(false);
});

it('saves an edit where its operator wants it, and tells why one was refused', () => {
  const calls: unknown[] = [];
  // Notes the slide's id and the third argument, which is the choice when an edit is saved.
  // Returning `never` lets one fake fit each method.
  const called =
    (name: string) =>
    (...given: unknown[]): never => {
      calls.push([name, given[0], given[2]]);
      throw new Error('on-air');
    };
  const songSlides: SongSlideChannelPorts['songSlides'] = {
    addSongSlide: called('add'),
    replaceSong: called('replace'),
    songReviewed: called('reviewed'),
    useUpdatedArrangement: called('use'),
    revertToSource: called('revert'),
    changeSong: called('change'),
    editorOpening: called('open'),
    saveSongEdit: called('save'),
  };
  const pl = createSongSlideHandlers({ songSlides, requestUpdate: () => false, log: createRecordingLog() });
  const content = { arrangement: { items: [], groups: {}, stems: {}, master: 1 } };
  const save = (choice: object, edit: object = content) => pl.saveSongEdit({ slideId: 's', content: edit, choice });
  // The last two are refused while the request is read, so only two calls are recorded below. A
  // choice without a kind is taken as `thisPlaylist`.
  expect([save({ kind: 'revertToSource' }), save({}), save({ kind: 'saveAsNew' }), save({}, {})]).toEqual([
    { kind: 'refused', reason: 'revertOnAir' },
    { kind: 'refused', reason: 'revertOnAir' },
    { kind: 'refused', reason: 'noName' },
    { kind: 'refused', reason: 'unreadable' },
  ]);
  expect(calls).toEqual([
    ['revert', 's', undefined],
    ['save', 's', { kind: 'thisPlaylist' }],
  ]);
});
