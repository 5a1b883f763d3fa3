/*
 * Checks the text on a connector, the ways to leave a card that are offered, and what a pad shows.
 * Small helpers build the rows: left puts a transition on a row, and pad does so with an automatic
 * pad's settings. Both copy the row they get, so the constants below can be shared by cases in
 * whatever order they run.
 */
import { expect, it } from 'vitest';
import { connector, slideRow, songView } from '../../../testing/slide-rows';
import type { LegacySlideWithTransition, LegacyTransitionRow } from '../../playlist-rows';
import type { SlideRow } from '../slide-row';
import { isKeylessConnector } from './connector-keys';
import { transitionLabel } from './connector-label';
import { autoPadPreview } from './pad-preview';
import { transitionOptionsFor } from './transition-options';

const song = (key: string, keyOffset = 0) =>
  slideRow({ id: key, slide_type: 'song', song: songView({ key, keyOffset }) });
const picture = (more: Partial<LegacySlideWithTransition> = {}) =>
  slideRow({ id: 'picture', media_type: 'image', ...more });
const colour = slideRow({ id: 'colour', slide_type: 'background', hold_until_advanced: 1 });
const bed = (audio: object) => JSON.stringify({ background: { audio } });
/**
 * Music from a pool has no key until it plays, so this row should read "Auto". The next one
 * carries its key in bed_key, and the silent one has no music to lend a key.
 */
const pool = slideRow({ id: 'pool', slide_type: 'group', group_config: bed({ source: 'stock_pool', pool: {} }) });
const oneTrack = slideRow({ id: 'one', slide_type: 'group', group_config: bed({ file_id: 'x' }), bed_key: 'D' });
const silent = slideRow({ id: 'silent', slide_type: 'group' });

const left = (row: SlideRow, type: LegacyTransitionRow['type'], more?: Partial<LegacyTransitionRow>): SlideRow => ({
  ...row,
  transition: connector(type, more),
});
const pad = (row: SlideRow, settings: string | null = null) => left(row, 'auto_pad', { auto_pad_config: settings });

// The expected label comes first because it also names the test. Am plays the pad of its relative
// major, C, and two semitones up gives D. Db comes out as C#, the published name. A timed pad
// without a totalTime lasts 30s, yet before a picture it reads "Hold", since a slide without a key
// makes it wait. Settings that can't be parsed lose the mode but still show the key.
it.each<[string, SlideRow, SlideRow | null]>([
  ['Auto-advance', song('G'), null],
  ['Hold → Cut', colour, null],
  ['Hold → Crossfade: 2s', left(colour, 'crossfade'), null],
  ['Crossfade: 2s', left(song('G'), 'crossfade'), null],
  ['Crossfade: 2s→3s', left(song('G'), 'crossfade', { fade_in_duration_seconds: 3 }), null],
  [
    'Crossfade: 0s→1.5s',
    left(song('G'), 'crossfade', { fade_out_duration_seconds: 0, overlap_duration_seconds: 1.5 }),
    null,
  ],
  ['Pause until advanced', left(song('G'), 'pause_until_advanced'), null],
  ['Talk pad: G→A: Hold', pad(song('G')), song('A')],
  ['Talk pad: C→D: Hold', pad(song('Am')), song('Am', 2)],
  ['Link pad: G→A: 45s', pad(song('G'), '{"mode":"timed","totalTime":45}'), song('A')],
  ['Talk pad: C: Hold', pad(picture()), song('C')],
  ['Link pad: G: Hold', pad(song('G'), '{"mode":"timed"}'), picture()],
  ['Pad: G', pad(song('G'), 'not json'), picture()],
  ['Link pad: Auto→C#: 30s', pad(pool, '{"mode":"timed"}'), song('Db')],
  ['Talk pad: D→G: Hold', pad(oneTrack), song('G')],
  ['Talk pad: G→?: Hold', pad(song('G')), null],
  ['Talk pad: Hold', pad(slideRow({ id: 'unknown', media_type: 'audio' })), null],
  ['Pad — paused', pad(picture()), picture()],
  ['Pad — paused', pad(silent), null],
])('reads "%s"', (label, row, next) => expect(transitionLabel(row, next)).toBe(label));

it('takes the main process’s word for the keys, unless a slide is in its way', () => {
  // The row's own key is G, but a null outgoingKey with a runtime binding must read "Auto". The
  // const assertion keeps the bindings as literals, which the KeyBinding type needs.
  const facts = {
    outgoingKey: null,
    incomingKey: 'E',
    outgoingBinding: 'runtime',
    incomingBinding: 'slide',
    thumbnails: { outgoing: null, incoming: null },
    missingPads: [],
    dormantTitle: null,
    unavailableTitle: null,
    holdTitle: null,
  } as const;
  const row = pad(song('G'));
  expect(transitionLabel(row, song('A'), facts)).toBe('Talk pad: Auto→E: Hold');
  // One dormant title sets all the facts aside, so E goes too and both keys come from the rows
  // again.
  expect(transitionLabel(row, song('A'), { ...facts, dormantTitle: 'Welcome' })).toBe('Talk pad: G→A: Hold');
});

it('offers a pad only where it has something to play, or is chosen already', () => {
  const offered = (row: SlideRow, next: SlideRow | null) =>
    transitionOptionsFor(row, next).map(({ value, title }) => `${value}: ${title}`);
  expect(offered(song('G'), picture())).toEqual([
    'cut: Auto-advance',
    'crossfade: Crossfade',
    'pause_until_advanced: Pause until advanced',
    'auto_pad: Pad',
  ]);
  expect(offered(colour, song('G'))).toEqual(['cut: Cut', 'crossfade: Crossfade']);
  // A picture has no key to give, so this pad is listed only because the row has it already.
  expect(offered(pad(picture()), song('G')).at(-1)).toBe('auto_pad: Pad');
  expect([pool, oneTrack, silent].map((row) => isKeylessConnector(row, song('G')))).toEqual([false, false, true]);
});

// A null preview means that the pad has nothing of its own to show: a picture without a file id
// and words that are only a space both count as nothing.
it.each<[string | null, object | null]>([
  ['{"background":{"type":"color","color":"#FEF3E2"}}', { fill: '#FEF3E2', file: null, text: null }],
  [
    '{"background":{"type":"image","file_id":"sea","image_fit":"contain"}}',
    { fill: null, file: { id: 'sea', kind: 'image', fit: 'contain' }, text: null },
  ],
  ['{"text_content":"Please be seated"}', { fill: null, file: null, text: { text_content: 'Please be seated' } }],
  ['{"background":{"type":"image"},"text_content":" "}', null],
  ['not json', null],
  [null, null],
])('shows of a pad with %s', (auto_pad_config, preview) => {
  const shown = autoPadPreview(connector('auto_pad', { auto_pad_config }));
  if (preview) expect(shown).toMatchObject(preview);
  else expect(shown).toBeNull();
});
