/*
 * Checks how a failed save becomes a logged refusal, and how the raw choice sent with a save is
 * read.
 */
import { expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { saveChoiceOf, songSaveOutcome } from './song-save';

it('tells why a save was refused, once', () => {
  const log = createRecordingLog();
  const saving = { editor: 'slide', id: 'slide-1' } as const;
  // The first two are keys of the refusal table, `ENOSPC` is caught by the disk check after it,
  // and `constructor` shows that an inherited name isn't taken for a key.
  const outcomes = ['on-air', 'unreadable song edit', 'ENOSPC', 'constructor'].map((message) =>
    songSaveOutcome(log, saving, () => {
      throw new Error(message);
    }),
  );
  expect(outcomes.map((outcome) => outcome.kind === 'refused' && outcome.reason)).toEqual([
    'revertOnAir',
    'unreadable',
    'diskFull',
    'notStored',
  ]);
  expect(log.lines[0]).toEqual({
    level: 'warn',
    name: 'songs.save.refused',
    payload: { ...saving, refusal: 'revertOnAir', reason: 'on-air' },
  });
  // What the save returns is dropped, and a success logs nothing.
  expect(songSaveOutcome(log, saving, () => 'row')).toEqual({ kind: 'saved' });
  expect(log.lines).toHaveLength(4);
});

// Without a known kind, the save stays in this playlist.
it.each([
  [undefined, { kind: 'thisPlaylist' }],
  [{ kind: 'elsewhere' }, { kind: 'thisPlaylist' }],
  [{ kind: 'revertToSource', name: 'x' }, { kind: 'revertToSource' }],
  [
    { kind: 'saveAsNew', name: ' Acoustic ' },
    { kind: 'saveAsNew', name: 'Acoustic' },
  ],
])('reads where a save goes from %j', (raw, choice) => {
  expect(saveChoiceOf(raw)).toEqual(choice);
});

// Blanks trim to nothing; thrown inside a save, this message is itself a key that gives `noName`.
it('refuses a new arrangement without a name', () => {
  expect(() => saveChoiceOf({ kind: 'saveAsNew', name: '  ' })).toThrow('a new arrangement needs a name');
});
