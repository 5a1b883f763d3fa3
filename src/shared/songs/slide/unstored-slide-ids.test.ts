/*
 * Checks that an id answers to at most one of the three kinds, by running each test and the
 * arrangement lookup on the same id.
 */
import { expect, it } from 'vitest';
import {
  isNewArrangementSlideId,
  isSongEditPreviewSlideId,
  isStandaloneSongSlideId,
  newArrangementSlideId,
  songEditPreviewSlideId,
  standaloneArrangementId,
  standaloneSongSlideId,
} from './unstored-slide-ids';

// Only the start of an id counts: a preview of a standalone slide reads preview_arrangement_arr_1
// and so gives no arrangement id. A bare arrangement_ gives an empty string, not null.
it.each<[id: string, plays: 'standalone' | 'new' | 'preview' | null, arrangementId: string | null]>([
  [standaloneSongSlideId('arr_1'), 'standalone', 'arr_1'],
  ['arrangement_', 'standalone', ''],
  [newArrangementSlideId('song-1'), 'new', null],
  ['new_', 'new', null],
  [songEditPreviewSlideId('slide-1'), 'preview', null],
  [songEditPreviewSlideId(standaloneSongSlideId('arr_1')), 'preview', null],
  ['Arrangement_arr_1', null, null],
  ['slide_new_1', null, null],
])('tells what plays as %s', (id, plays, arrangementId) => {
  expect(isStandaloneSongSlideId(id)).toBe(plays === 'standalone');
  expect(isNewArrangementSlideId(id)).toBe(plays === 'new');
  expect(isSongEditPreviewSlideId(id)).toBe(plays === 'preview');
  expect(standaloneArrangementId(id)).toBe(arrangementId);
});

it('marks a preview once', () => expect(songEditPreviewSlideId('preview_slide-1')).toBe('preview_slide-1'));
