/*
 * Pins what a save of settings stores, leaves out or refuses, for one small document of each kind.
 * Each case runs through `save`, which plans the patch and projects the planned document back to
 * columns, so that the tables can state both sides in columns. Cases that leave something out
 * check the flags that tell of it, and those that can't be stored check the message.
 */
import { describe, expect, it } from 'vitest';
import type { SlideDocument } from '../../../shared/slides/document';
import { project } from '../../../shared/slides/legacy/project';
import { normalise } from '../../../shared/slides/normalise';
import { write } from '../../../shared/songs/slide/song-slot';
import { vocalLevelColumns } from './levels';
import { buildSlidePatch } from './save-plan';

/**
 * Both channels are at 1 and the split is off, so a level or a flag that appears in a result came
 * from the case itself.
 */
const file = { source: 'file', file_id: 'track', split: { enabled: false, left: 1, right: 1 } };
const docs = {
  image: { visual: { kind: 'image', file_id: 'hall' } },
  video: {
    visual: { kind: 'video', file_id: 'film' },
    audio: { primary: { ...file, source: 'visual', file_id: undefined } },
  },
  audio: { audio: { primary: { ...file, seam_crossfade_seconds: 0 } } },
  audioOverPicture: {
    visual: { kind: 'image', file_id: 'hall' },
    audio: { primary: { ...file, seam_crossfade_seconds: 0 } },
  },
  colour: { visual: { kind: 'color', color: '#102030' } },
  slideshow: { visual: { kind: 'children' } },
} satisfies Record<string, SlideDocument>;
const song = write({
  songId: 'grace',
  arrangement: { items: [], groups: {}, stems: {}, master: 1 },
  background: null,
  keyOffset: 0,
  tempoPercent: 0,
  capoFret: 0,
  lyrics: { linesPerPage: null, chords: null, musiciansView: null },
});

/**
 * A bare slideshow projects to 8 seconds for each picture. Were that to change, the replacement
 * would find nothing and the case would no longer change the slideshow.
 */
const slower = String(project(docs.slideshow).group_config).replace('"each_seconds":8', '"each_seconds":20');

/**
 * The trip through JSON drops keys that are undefined, such as the video's `file_id`, and keeps
 * the shared fixtures from being altered. `columns` is null whenever no document is written.
 */
const save = (doc: SlideDocument, patch: object) => {
  const { layers, ...told } = buildSlidePatch(normalise(JSON.parse(JSON.stringify(doc))), { ...patch });
  return { columns: layers && project(layers), layers, ...told };
};

describe('a save of settings', () => {
  // The last two differ in what was stored: a level of 0.4 without its flag turns the split on
  // with the next save, while an empty level counts as 1 and leaves it off.
  it.each([
    ['stores what the document holds', docs.video, { volume: 0.5, loop_media: 1 }, { volume: 0.5, loop_media: 1 }],
    ['gives a text its slot', docs.image, { text_content: 'Hi' }, { text_content: 'Hi', file_id: 'hall' }],
    [
      'keeps the fit of a backdrop',
      docs.audioOverPicture,
      { audio_background_image_fit: 'cover' },
      { audio_background_image_fit: 'cover' },
    ],
    ['changes a slideshow', docs.slideshow, { group_config: slower }, { group_config: slower }],
    [
      'splits the track for its vocals',
      docs.video,
      vocalLevelColumns(0.4),
      { split_track_enabled: 1, split_track_right_volume: 0.4 },
    ],
    [
      'splits a track whose level was stored without',
      { ...docs.video, legacy: { split_track_right_volume: 0.4 } },
      { volume: 0.5 },
      { split_track_enabled: 1, split_track_right_volume: 0.4, volume: 0.5 },
    ],
    [
      'leaves a track whole whose levels were stored empty',
      { ...docs.video, legacy: { split_track_left_volume: null, split_track_right_volume: null } },
      { volume: 0.5 },
      { split_track_enabled: 0, volume: 0.5 },
    ],
  ])('%s', (_, doc, patch, columns) => {
    expect(save(doc, patch)).toMatchObject({ columns, fitCollision: null, groupConfigIgnored: false });
  });

  // The colour has no picture, so both fits collide; `image_fit` is told because the search
  // follows the fixed list of columns and not the patch.
  it.each([
    ['the fit of another picture', docs.audioOverPicture, { image_fit: 'cover' }, { fitCollision: 'image_fit' }],
    [
      'the fit of no picture',
      docs.colour,
      { audio_background_image_fit: 'cover', image_fit: 'cover' },
      { fitCollision: 'image_fit' },
    ],
    ["a slideshow's settings", docs.image, { group_config: '{}' }, { groupConfigIgnored: true }],
    ['settings that say nothing', docs.image, { group_config: '{' }, { groupConfigIgnored: false }],
  ])('leaves out %s, and tells so', (_, doc, patch, told) => {
    // A `{` that can't be parsed isn't counted as ignored and stays among the changes, so this
    // case does write a document. In the others nothing is left to change.
    const layers = Object.values(told).includes(false) ? expect.anything() : null;
    expect(save(doc, patch)).toMatchObject({ ...told, layers });
  });

  // The first two fail on the list of accepted columns, which is checked before the song. In the
  // third the split is off and 0.4 is neither 1 nor the stored level, so it would be lost.
  it.each([
    ['a key', docs.image, { music_key: 'C' }, 'pl:update-slide: music_key is not writable through this route'],
    [
      'a file of a song',
      { song },
      { volume: 1, file_id: 'x' },
      'pl:update-slide: file_id is not writable through this route',
    ],
    [
      'a level that nothing would keep',
      docs.video,
      { split_track_right_volume: 0.4 },
      'pl:update-slide: split_track_right_volume cannot be set while split_track_enabled is off',
    ],
  ])('refuses %s', (_, doc, patch, reason) => {
    expect(() => save(doc, patch)).toThrow(reason);
  });

  it('writes nothing for settings that stand, and titles beside the document', () => {
    // A level of 1 passes with the split off, since it loses nothing.
    expect(save(docs.video, { volume: 1, split_track_right_volume: 1 }).layers).toBeNull();
    // Notes that are named but undefined are cleared to null; leaving out the key would leave them
    // alone.
    expect(save(docs.video, { custom_title: 'Advent', presenter_notes: undefined })).toMatchObject({
      layers: null,
      meta: { customTitle: 'Advent', presenterNotes: null },
    });
  });

  it('stores of a song slide its title and notes alone', () => {
    // The volume is an accepted column, so it is dropped without an error.
    expect(save({ song }, { volume: 0.2, custom_title: 'Grace' })).toMatchObject({
      layers: null,
      meta: { customTitle: 'Grace' },
      fitCollision: null,
    });
  });

  it('keeps a length that the operator has typed', () => {
    const typed = save(docs.image, { frame_duration_seconds: 12 }).layers ?? {};
    expect(typed).toMatchObject({ timing: { seconds: 12, authored: true } });
    // The second patch names no length: the mark has to come from the document that the first one
    // made.
    expect(save(typed, { image_fit: 'cover' }).layers).toMatchObject({ timing: { seconds: 12, authored: true } });
  });
});
