/*
 * Checks the cells that a row keeps beside its slide's document: the length in seconds, the file
 * that it plays and the normalised text. The first group feeds older-style columns straight into
 * the length rule; the second starts from documents and a lookup in place of the files table. No
 * database is opened, so a file counts as present only when that lookup answers for it.
 */
import { describe, expect, it } from 'vitest';
import { canonicalLegacy, LEGACY_COLUMN_DEFAULTS } from '../../../../shared/slides/legacy/columns';
import { normalise } from '../../../../shared/slides/normalise';
import { documentCells, type PlayedFile, storableDocument } from './document-cells';
import { resolveTimingSeconds } from './timing-cell';

describe('resolveTimingSeconds', () => {
  const row = (cells: object) => canonicalLegacy({ ...LEGACY_COLUMN_DEFAULTS, ...cells });

  // Each case gives the changed columns, the media type, the file's own length and the seconds
  // expected. The trimmed video runs from 10 to 40 at rate 2, so (40 - 10) / 2 = 15. The text '5'
  // counts as no length at all, which leaves a picture its 30 seconds.
  it.each([
    ['a picture held until the operator advances', { hold_until_advanced: 1 }, 'image', null, null],
    [
      'a hold stored as text, which says nothing',
      { hold_until_advanced: '1', frame_duration_seconds: 5 },
      'image',
      null,
      5,
    ],
    ['a length stored as text, which says nothing', { frame_duration_seconds: '5' }, 'image', null, 30],
    ['a video that was never probed', {}, 'video', null, null],
    ['a video', {}, 'video', 120, 120],
    ['a trimmed video, faster', { start_time_seconds: 10, end_time_seconds: 40, playback_rate: 2 }, 'video', 120, 15],
    ['a video that loops', { loop_media: 1 }, 'video', 120, null],
    ['a video that loops for a while', { loop_media: 1, frame_duration_seconds: 90 }, 'video', 120, 90],
    ['a colour', { slide_type: 'background', frame_duration_seconds: 12 }, null, null, 12],
  ])('times %s', (_, cells, mediaType, fileSeconds, seconds) => {
    expect(resolveTimingSeconds(row(cells), mediaType, fileSeconds)).toBe(seconds);
  });
});

describe('documentCells', () => {
  const video = normalise({ visual: { kind: 'video', file_id: 'film' } });
  const held: Record<string, PlayedFile> = { film: { mediaType: 'video', durationSeconds: 61.5 } };
  const fileOf = (fileId: string) => held[fileId] ?? null;

  it('keeps the file and the length beside the document, while this computer has the file', () => {
    expect(documentCells(video, fileOf)).toEqual({
      layers: JSON.stringify(video),
      primaryFileId: 'film',
      timingResolvedSeconds: 61.5,
    });
    // Without a row the media type is unknown too, so this video gets 30 seconds like a picture,
    // not null like a video that was never probed.
    expect(documentCells(video, () => null)).toMatchObject({ primaryFileId: null, timingResolvedSeconds: 30 });
    expect(documentCells(normalise({}), fileOf)).toMatchObject({ primaryFileId: null, timingResolvedSeconds: null });
  });

  it('has no file for a colour or a slideshow that only carries the id of one', () => {
    for (const visual of [{ kind: 'color', color: '#112233' }, { kind: 'children' }]) {
      expect(documentCells(normalise({ visual, legacy: { file_id: 'film' } }), fileOf).primaryFileId).toBeNull();
    }
  });

  it('stores a document in its normal form, or says all that is wrong with it', () => {
    expect(storableDocument({ visual: { kind: 'image', file_id: 'a' }, text: {}, later: 1 })).toMatchObject({
      v: 1,
      visual: { fit: 'contain' },
      later: 1,
    });
    // Both faults have to show in one message, as the errors are joined before the throw.
    expect(() => storableDocument({ visual: { kind: 'hologram' }, timing: { policy: 'never' } })).toThrow(
      'Invalid slide layers document — visual.kind: kind must be one of color|image|video|children; ' +
        'timing.policy: policy must be one of fixed|hold|loop|media|rotation',
    );
  });
});
