/*
 * Checks how a song's files are sorted into packs, other files and stray zips.
 */
import { expect, it } from 'vitest';
import { selectSongPacks } from './song-packs';

const named = (filename: string, extension?: string) => ({ filename, ...(extension !== undefined && { extension }) });

it('sorts the files of a song, in the order of their list', () => {
  // An extension given as a string overrules the name: the empty one makes notes-standard.zip no
  // zip. The bare grace-standard is a zip but lacks the pack ending, and again-standard.zip comes
  // second, so both are strays.
  const files = [
    named('grace.mp4'),
    named('grace-FULL.zip'),
    named('grace-extras.zip'),
    named('grace-standard.zip', 'ZIP'),
    named('again-standard.zip'),
    named('notes-standard.zip', ''),
    named('grace-standard', 'zip'),
    { filename: null, extension: undefined },
  ];
  expect(selectSongPacks(files)).toEqual({
    standard: files[3],
    full: files[1],
    others: [files[0], files[5], files[7]],
    strays: [files[2], files[4], files[6]],
  });
});

it('finds no packs among other files', () => {
  const files = [named('grace.mp4')];
  expect(selectSongPacks(files)).toEqual({ standard: null, full: null, others: files, strays: [] });
});
