/*
 * Checks how typed slideshow fields become stored columns, how the slides inside a slideshow are
 * listed, and how dropped sounds are divided. The saving tests make a form from a row, change part
 * of it, and pass both forms and the row on, getting back just the columns that differ. The
 * settings come back as one JSON string, so they are parsed before they are compared.
 */
import { expect, it } from 'vitest';
import { playsServiceMusic, poolOf, slideshowConfig } from '../../../../../../shared/slides/slideshow/healed-settings';
import { slideRow } from '../../../../../../shared/testing/slide-rows';
import { childLine, childThumb } from './child-row';
import { planSlideshowDrop } from './drop-plan';
import { changedSlideshowColumns, type SlideshowForm, slideshowFormOf } from './slideshow-form';

/**
 * The stored pace of 900 lies above the 600 that typing allows. That shows the limit bearing on
 * typed numbers only: '4000' is stored as 600, while 'x' is no number and leaves 900 as it was.
 */
const STORED = {
  each_seconds: 900,
  end_mode: 'loop',
  text: { text_content: 'Welcome', letter_spacing: 2 },
  background: { visual: { type: 'image', file_id: 'sea', fit: 'contain' }, audio: { file_id: 'organ', volume: 0.6 } },
};
const row = slideRow({ id: 'show', slide_type: 'group', group_config: JSON.stringify(STORED) });

it.each<[string, Partial<SlideshowForm>, object]>([
  ['the title alone', { title: ' Welcome ' }, { custom_title: 'Welcome' }],
  ['no title', { title: ' ', presenterNotes: 'Stand' }, { custom_title: null, presenter_notes: 'Stand' }],
  ['a pace within its limits', { eachSeconds: '4000', crossfade: '0' }, { each_seconds: 600, crossfade_seconds: 0 }],
  ['the stored pace for no number', { eachSeconds: 'x' }, { each_seconds: 900 }],
  ['a set time', { endMode: 'timed', totalTime: '15:00' }, { end_mode: 'timed', total_seconds: 900 }],
  ['some time for none', { endMode: 'timed', totalTime: '0' }, { end_mode: 'timed', total_seconds: 300 }],
])('stores %s, and leaves what nobody touched as it stands', (_, typed, expected) => {
  const known = slideshowFormOf(row);
  const { group_config, ...columns } = changedSlideshowColumns({ ...known, ...typed }, known, row);
  const settings = group_config ? JSON.parse(String(group_config)) : {};
  expect({ ...columns, ...settings }).toMatchObject(expected);
  // The settings are written whole, so a change of pace must still carry the words, their letter
  // spacing and the backdrop along unchanged.
  if (group_config) expect(settings).toMatchObject({ text: STORED.text, background: STORED.background });
  // Title and notes have columns of their own. The cases that type a title must therefore leave
  // the settings column out altogether.
  expect(group_config !== undefined).toBe(!('title' in typed));
});

it('keeps the words’ other settings when they are changed', () => {
  const known = slideshowFormOf(row);
  const changed = { ...known, text_content: 'Good morning' };
  const { group_config } = changedSlideshowColumns(changed, known, row);
  expect(JSON.parse(String(group_config)).text).toMatchObject({ text_content: 'Good morning', letter_spacing: 2 });
});

it('writes back what only a later version knows, until another choice is made', () => {
  const bed = { source: 'stock_pool', file_id: null, pool: { theme: 'gospel', choir: 'large' }, crossfade_seconds: 4 };
  const background = { ...STORED.background, audio: { ...bed, volume: 0.2 } };
  const later = { ...row, group_config: JSON.stringify({ ...STORED, end_mode: 'fade_out', background }) };
  const known = slideshowFormOf(later);
  const stored = (form: SlideshowForm) =>
    JSON.parse(String(changedSlideshowColumns({ ...known, ...form }, known, later).group_config));
  // The form can't hold 'fade_out' as it stands, yet a new pace must write it back. It gives way
  // only once the end mode itself is changed, as with 'once' below.
  expect(stored({ ...known, eachSeconds: '5' })).toMatchObject({ end_mode: 'fade_out', background });
  expect(stored({ ...known, bed: { ...known.bed, volume: 0.4 } })).toMatchObject({
    background: { audio: { ...bed, volume: 0.4 } },
  });
  expect(stored({ ...known, endMode: 'once' })).toMatchObject({ end_mode: 'once' });
  // Reading gives no pool for these settings but still counts them as service music, so what is
  // kept in storage and what is made of it are tested apart.
  expect([poolOf(slideshowConfig(later)), playsServiceMusic(slideshowConfig(later))]).toEqual([null, true]);
});

// The 8s comes from the settings of a slideshow that has none stored. The third slide has both
// words and a colour: it is named for its words but drawn on its colour.
it.each([
  ['Video · plays in full · 0:24', { media_type: 'video', duration_seconds: 24 }, { icon: 'play' }],
  ['Image · 8s', { media_type: 'image', preview_image_path: '/sea.jpg' }, { kind: 'poster' }],
  ['Text · 8s', { text_content: 'Tea', background_color: '#7c9cb4' }, { kind: 'colour', icon: 'font' }],
  ['Colour · 8s', { background_color: '#7c9cb4' }, { kind: 'colour', icon: 'image' }],
] as const)('lists a slide as “%s”', (line, slide, thumb) => {
  const child = slideRow({ id: 'a', media_type: null, ...slide });
  expect(childLine(child, slideshowConfig({ group_config: null }))).toBe(line);
  expect(childThumb(child)).toMatchObject(thumb);
});

it('takes one sound of a drop, and none where there is music', () => {
  // Only sounds can be refused here: the picture and the PDF pass through in both cases, in the
  // order they were dropped.
  const paths = ['a.jpg', 'b.mp3', 'c.wav', 'd.pdf'];
  expect(planSlideshowDrop(paths, false)).toEqual({
    paths: ['a.jpg', 'b.mp3', 'd.pdf'],
    refused: [{ path: 'c.wav', error: 'the slideshow already has audio' }],
  });
  expect(planSlideshowDrop(paths, true).paths).toEqual(['a.jpg', 'd.pdf']);
});
