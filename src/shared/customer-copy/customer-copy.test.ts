/*
 * Checks the wording that customers read: fixed texts, counts, durations, dates, sizes, keys and
 * tempos, and the reading of a typed time. Most tables sit on the borders where one form of words
 * gives way to the next, so a changed limit or rounding shows up here.
 */
import { expect, it } from 'vitest';
import { readClockTime } from '../words/clock-time';
import { durationWords } from '../words/duration-words';
import { formatFileSize } from '../words/file-size';
import { keyLabel, tempoLabel } from '../words/key-words';
import { lastUsedWords } from '../words/last-used-words';
import * as account from './account';
import * as files from './files';
import * as playlists from './playlists';
import * as upgrades from './song-upgrades';
import * as songs from './songs';

it('never speaks of buying, and promises the same of downloads, songs and playlists wherever it does', () => {
  // Turning the tables into JSON leaves out their functions, so the two searches read the fixed
  // texts.
  const all = [account, files, playlists, songs, upgrades].map((table) => JSON.stringify(table)).join();
  expect(all).not.toMatch(/\b(purchas\w*|owned)\b/i);
  // A long dash needs a space on both sides.
  expect(all).not.toMatch(/[^ ]—|—[^ ]/);
  // The prompt's last character is cut off, so its sentence may go on in the longer message.
  expect(songs.deleteDownloadMessage(1)).toContain(songs.REMOVE_ARRANGEMENT_PROMPT.message.slice(0, -1));
});

it('counts one apart from all other numbers', () => {
  expect([0, 1, 2].map(files.filesNoLongerAvailable)).toEqual([
    '0 files are no longer available',
    '1 file is no longer available',
    '2 files are no longer available',
  ]);
  expect([0, 1].map(files.myMediaRemoved)).toEqual(['File removed', 'Removed — 1 slide(s) will show as missing']);
  expect([0, 1].map(upgrades.songUpgradeAllTitle)).toEqual([
    'Upgrade 0 songs to multitrack?',
    'Upgrade 1 song to multitrack?',
  ]);
  // Only the first 44 characters are compared, which is enough to tell the three forms apart; null
  // stands for a count that isn't known.
  expect([null, 1, 3].map((count) => songs.deleteDownloadMessage(count).slice(0, 44))).toEqual([
    'All of its downloaded files are deleted. Pla',
    'The song and its arrangement are deleted. So',
    'The song and all 3 of its arrangements are d',
  ]);
});

// Parts of a second are dropped, and so are units that are zero: 3605 is one hour and 5 seconds,
// with no minutes named.
it.each([
  [null, '0s'],
  [-5, '0s'],
  [Number.POSITIVE_INFINITY, '0s'],
  [59.6, '59s'],
  [300, '5m'],
  [119.9, '1m 59s'],
  [3605, '1h 5s'],
  [3930, '1h 5m 30s'],
])('says how long %s seconds are', (seconds, words) => expect(durationWords(seconds)).toBe(words));

// Calendar days count, not hours: 23:50 is yesterday though only some twelve hours have passed. A
// moment still to come reads as today. Weeks begin at 14 days; 59 days are still 8 weeks, and 60
// are 2 months.
it.each([
  ['2026-10-27T09:00', 'today'],
  ['2026-10-26T00:01', 'today'],
  ['2026-10-25T23:50', 'yesterday'],
  ['2026-10-13T12:00', '13 days ago'],
  ['2026-10-12T12:00', '2 weeks ago'],
  ['2026-08-28T12:00', '8 weeks ago'],
  ['2026-08-27T12:00', '2 months ago'],
])('says when something was last used, on %s', (used, words) => {
  const seconds = (moment: string) => Date.parse(moment) / 1000;
  expect(lastUsedWords(seconds(used), seconds('2026-10-26T12:00'))).toBe(`Last used ${words}`);
});

// Units go by thousands and are chosen before rounding, so 999,999 bytes stay at 1000 KB.
// Kilobytes are whole, megabytes may have one decimal, and nothing goes above TB.
it.each([
  [null, '-'],
  [0, '0 Bytes'],
  [999, '999 Bytes'],
  [1000, '1 KB'],
  [1500, '2 KB'],
  [999_999, '1000 KB'],
  [1_000_000, '1 MB'],
  [1_050_000, '1.1 MB'],
  [1e9, '1 GB'],
  [2e15, '2000 TB'],
])('writes a size of %s', (bytes, words) => expect(formatFileSize(bytes)).toBe(words));

// The offset counts semitones, so G moved by 2 is A. The minus is the typographic sign, not a
// hyphen.
it.each([
  ['G', 0, 'Key: G'],
  ['G', 2, 'Key: A (+2)'],
  ['G', -1, 'Key: Gb (−1)'],
  [null, 2, 'Key: +2'],
  [null, 0, null],
])('writes the key %s moved by %s', (key, offset, words) => expect(keyLabel(key, offset)).toBe(words));

it('writes a tempo that differs from the recorded one', () => {
  expect([5, -4, 0].map(tempoLabel)).toEqual(['Tempo +5%', 'Tempo −4%', null]);
});

// Each colon multiplies what came before by 60, so 1:02:03 is 3600 + 120 + 3. A part may exceed
// 59, but an empty or negative part or a fourth one makes the text unreadable; an empty text is 0.
it.each([
  ['', 0],
  ['1:30', 90],
  ['90', 90],
  ['1:02:03', 3723],
  ['0:75', 75],
  [' 2:05 ', 125],
  ['1.5', 1.5],
  ['1:2:3:4', null],
  ['1:-5', null],
  ['abc', null],
  ['1::2', null],
  [':30', null],
])('reads %j as %s seconds', (text, seconds) => expect(readClockTime(text)).toBe(seconds));
