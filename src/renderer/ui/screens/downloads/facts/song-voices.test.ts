/*
 * Checks that a song's panel speaks of a file in one place at a time, and how far an update of its
 * packs is said to be. The first table runs voiceOf and fullMixControl on the same files, since
 * they have to agree. The second feeds songUpdateOf with a fixed percentage, so its differing
 * results come from the sizes and the state of the packs. The last case covers the order of
 * fetching.
 */
import { expect, it } from 'vitest';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { FullMixState } from '../../../../../shared/ipc/songs';
import { song, stems } from '../testing/example-downloads';
import { fullMixControl, packsToUpdate, songUpdateOf, type Voice, voiceOf } from './song-voices';

type Facts = Partial<DownloadedFile>;

const here: FullMixState = { kind: 'here' };
const notHere: FullMixState = { kind: 'notHere' };
const coming: FullMixState = { kind: 'downloading', progress: 0.5 };

/** Who speaks for the stems of the Full mix, and what the Full mix's own control does. */
it.each<[string, Facts | null, FullMixState, Voice, ReturnType<typeof fullMixControl>]>([
  ['never fetched', null, notHere, null, 'offer'],
  ['asked for just now', null, coming, null, 'progress'],
  ['here', {}, here, null, 'remove'],
  ['on their way', { status: 'downloading' }, coming, 'full-mix', 'progress'],
  ['waiting, before the main process has told', { status: 'pending' }, notHere, 'full-mix', 'progress'],
  ['paused', { status: 'paused' }, coming, 'card', null],
  ['failed', { status: 'failed' }, notHere, 'card', null],
  ['replaced by the seller', { needs_refresh: 1 }, here, 'update', null],
  ['replaced, and held back while a service is on air', { needs_refresh: 1, held_copy: true }, here, 'update', null],
  ['being replaced', { status: 'downloading', needs_refresh: 1, held_copy: true }, here, 'update', null],
  ['paused while being replaced', { status: 'paused', needs_refresh: 1, held_copy: true }, here, 'card', null],
  ['fetched again as they are', { status: 'downloading', held_copy: true }, here, 'card', null],
  ['withdrawn by the seller', { needs_refresh: 1, content_removed_at: 1 }, here, 'card', null],
])('stems %s are spoken for once', (_, facts, mix, voice, control) => {
  // Null facts mean that the song has no stems among its files, which is not the same as stems
  // with default facts.
  const files = facts ? [song('a'), stems('a', facts)] : [song('a')];
  expect(files.map((file) => voiceOf(file, true))).toEqual(facts ? [null, voice] : [null]);
  expect(fullMixControl(files, mix)).toBe(control);
  // A 'full-mix' voice isn't counted by itself, because the control's 'progress' is what speaks
  // for it.
  const speakers = [voice === 'update', voice === 'card', control === 'offer' || control === 'progress'];
  // 'remove' tells of nothing under way, so no one speaks then; in the other cases two speakers
  // would be as wrong as none.
  expect(speakers.filter(Boolean).length).toBe(control === 'remove' ? 0 : 1);
});

it('gives the stems of a song without that choice a card of their own', () => {
  expect(voiceOf(stems('a', { status: 'downloading' }), false)).toBe('card');
});

/**
 * A new version on its way while the old copy is still held.
 */
const moving: Facts = { status: 'downloading', needs_refresh: 1, held_copy: true };
const replaced: Facts = { needs_refresh: 1 };
/**
 * The order in which the packs come, the song before its stems.
 */
const both = ['a-standard', 'a-full'];

// Percentages are weighted by size, and the song is a tenth of the whole: half of it gives 5, all
// of it and half of the stems 10 + 45 = 55. Where a size is null the packs count alike, so 50 and
// 0 give 25.
it.each<[string, Facts, Facts, readonly string[], ReturnType<typeof songUpdateOf>]>([
  ['nothing is new', {}, {}, [], null],
  ['both are replaced', replaced, replaced, [], 'available'],
  ['the first of both is half way', moving, replaced, both, 5],
  ['the first has landed, the second is half way', {}, moving, both, 55],
  ['all has landed', {}, {}, both, null],
  ['a service holds the second back', {}, replaced, both, 'available'],
  ['the first was paused: its card speaks', { ...moving, status: 'paused' }, {}, both, null],
  ['it was begun elsewhere', {}, moving, [], 50],
  ['a size isn’t known', { ...moving, file_size: null }, replaced, both, 25],
  ['the seller has withdrawn it', { ...replaced, content_removed_at: 1 }, {}, [], null],
])('tells of a song’s update when %s', (_, standard, full, begun, update) => {
  // Stems stand first on purpose: the pack that is next must be found by the order of `begun`, not
  // by that of the files.
  const files = [stems('a', full), song('a', standard)];
  expect(songUpdateOf({ files, begun, percentOf: () => 50 })).toBe(update);
});

it('fetches the song before its stems, and leaves what is paused', () => {
  const plan = (standard: Facts) =>
    packsToUpdate([stems('a', replaced), song('a', standard)]).map(({ file_id }) => file_id);
  // The paused song drops out of the plan, while its replaced stems stay in it.
  expect([plan(replaced), plan({ ...moving, status: 'paused' })]).toEqual([both, ['a-full']]);
});
