/*
 * Checks how a video slide's row becomes settings for a song slide, and how those go onto the
 * song's content. Rows give just the columns under test, and expectations are laid over the
 * untouched settings, so a field that changes by accident fails too. What can't be carried is
 * compared in its log wording.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { naturalContent } from '../slide/natural-content';
import type { SongSlideContent } from '../slide/song-slot';
import {
  type CarriedSettings,
  carriedSettings,
  describeDropped,
  isTrimmed,
  withCarriedSettings,
} from './carried-settings';

const untouched: CarriedSettings = {
  volume: 1,
  vocalLevel: null,
  keyOffset: 0,
  tempoPercent: 0,
  holdUntilAdvanced: false,
  loopMedia: false,
  dropped: [],
};
/**
 * The right level becomes that of the vocals; the left one is the backing's and ends up among the
 * dropped settings.
 */
const split = { split_track_right_volume: 0.5, split_track_left_volume: 0.8 };

it.each<[row: Record<string, unknown>, carried: Partial<CarriedSettings>]>([
  [{}, {}],
  [
    { volume: 1.4, hold_until_advanced: 1, loop_media: true },
    { volume: 1.4, holdUntilAdvanced: true, loopMedia: true },
  ],
  [{ volume: '0.5', hold_until_advanced: '1', key_offset: '2', playback_rate: null }, {}],
  [
    { ...split, split_track_enabled: 1 },
    { vocalLevel: 0.5, dropped: [{ kind: 'backingLevel', level: 0.8 }] },
  ],
  [{ ...split, split_track_enabled: 0 }, {}],
  [{ split_track_enabled: true, split_track_right_volume: 1.0005 }, {}],
  [{ key_offset: 3.7 }, { keyOffset: 2 }],
  [{ key_offset: -2.9 }, { keyOffset: -2 }],
  [{ key_offset: 1.9 }, { keyOffset: 1 }],
  [{ key_offset: -0.5 }, { keyOffset: 0 }],
  [{ playback_rate: 1.25 }, { tempoPercent: 10 }],
  [{ playback_rate: 0.93 }, { tempoPercent: -7 }],
  [{ text_content: '' }, {}],
])('carries %j as %j', (row, carried) => expect(carriedSettings(row)).toEqual({ ...untouched, ...carried }));

// A negative end means none, and an end of 0 is no trim while the start is 0 too. Dropped settings
// come in a fixed order: trim, text, backing.
it.each<[row: Record<string, unknown>, dropped: string[], trimmed: boolean]>([
  [{ start_time_seconds: 12.5 }, ['trim 12.5–end'], true],
  [{ start_time_seconds: 12.5, end_time_seconds: -1 }, ['trim 12.5–end'], true],
  [{ start_time_seconds: 0, end_time_seconds: 95 }, ['trim 0–95'], true],
  [{ start_time_seconds: 0, end_time_seconds: -1 }, [], false],
  [{ start_time_seconds: 0, end_time_seconds: 0 }, [], false],
  [
    { ...split, split_track_enabled: 1, text_content: ' ', start_time_seconds: 3, end_time_seconds: 9 },
    ['trim 3–9', 'text overlay', 'backing level 0.8'],
    true,
  ],
])('drops from %j: %j', (row, dropped, trimmed) => {
  expect(carriedSettings(row).dropped.map(describeDropped)).toEqual(dropped);
  expect(isTrimmed(row)).toBe(trimmed);
});

describe('a song slide', () => {
  const natural = naturalContent(fullBandSong, () => '0f8fad5b-d9cb-469f-a165-70867728950e');
  // Master and key differ from the untouched settings, which shows what survives: a volume of
  // 1.0005 is too close to 1 to replace the 0.9, while a key offset of 0 does replace the 1.
  const content: SongSlideContent = {
    ...natural,
    arrangement: { ...natural.arrangement, master: 0.9 },
    keyOffset: 1,
    songId: fullBandSong.id,
    fileId: null,
    sourceId: null,
    sourceRevision: null,
    sourceName: null,
    basedOn: null,
  };

  it('plays in the key and tempo of the video, at its own volume where the video had none', () =>
    expect(withCarriedSettings(content, { ...untouched, volume: 1.0005 })).toEqual({ ...content, keyOffset: 0 }));

  it('takes the levels that were moved', () => {
    const { arrangement, tempoPercent } = withCarriedSettings(content, {
      ...untouched,
      volume: 0.8,
      vocalLevel: 0.5,
      tempoPercent: -7,
    });
    expect(arrangement.master).toBe(0.8);
    expect(arrangement.groups).toEqual({ vocals: { level: 0.5, muted: false, soloed: false } });
    expect(tempoPercent).toBe(-7);
  });
});
