/*
 * Checks what a connector edit would store and what the user is told about a pad. The storing
 * cases run the real path: stored row to form, change with its followers, then back to changed
 * columns. The notice cases start from a set of facts with nothing amiss and override a few of
 * them.
 */
import { expect, it } from 'vitest';
import type { TransitionFacts } from '../../../../../../shared/playlists/editor/connectors/transition-facts';
import type { LegacyTransitionRow } from '../../../../../../shared/playlists/playlist-rows';
import { colourBackground } from '../../../../../../shared/slides/look/background-value';
import { connector, slideRow, songView } from '../../../../../../shared/testing/slide-rows';
import { type ConnectorForm, changedConnectorColumns, connectorFormOf, withConnectorFollowing } from './connector-form';
import { withPurpose } from './pad-form';
import { padNotice } from './pad-notice';

/** What is stored when a connector's fields are changed so. */
function written(stored: Partial<LegacyTransitionRow> | null, change: Partial<ConnectorForm>) {
  // Null stands for a slide without a transition. A stored connector that names no type becomes an
  // automatic pad, which the settings cases rely on.
  const row = { transition: stored && connector(stored.type ?? 'auto_pad', stored) };
  const known = connectorFormOf(row);
  // The followers are spread after the known form, so the change wins, and only what differs from
  // the known form comes back.
  return changedConnectorColumns({ ...known, ...withConnectorFollowing(change, known) }, known, row);
}
/**
 * Picks out the settings text alone; it would be undefined if the edit left them unchanged.
 */
const pad = (settings: string | null, change: Partial<ConnectorForm>) =>
  written({ auto_pad_config: settings }, change).auto_pad_config;

// Each case gives a name, the stored connector, the edit and all the columns expected, so a column
// written needlessly fails too. Open but blank fades store nothing, because blank reads as null,
// as before. A pad chosen again changes only its type: its timed mode is already there, and its
// settings come out the same on both sides.
it.each<[string, Partial<LegacyTransitionRow> | null, Partial<ConnectorForm>, object]>([
  ['a length beyond the longest', null, { overlap: '31' }, { overlap_duration_seconds: 30 }],
  ['no length', { overlap_duration_seconds: 5 }, { overlap: '' }, { overlap_duration_seconds: 2 }],
  ['fades that are open and blank', null, { ownFades: true }, {}],
  ['an instant fade', null, { ownFades: true, fadeIn: '0' }, { fade_in_duration_seconds: 0 }],
  ['a fade made blank', { fade_out_duration_seconds: 3 }, { fadeOut: '' }, { fade_out_duration_seconds: null }],
  ['fades that are closed', { fade_out_duration_seconds: 3 }, { ownFades: false }, { fade_out_duration_seconds: null }],
  ['notes without a word', { presenter_notes: 'Wait' }, { presenterNotes: ' \n' }, { presenter_notes: null }],
  ['notes as typed', null, { presenterNotes: 'Wait ' }, { presenter_notes: 'Wait ' }],
  [
    'a first pad',
    null,
    { type: 'auto_pad' },
    { type: 'auto_pad', auto_pad_config: '{"mode":"hold","pad1Duration":10}' },
  ],
  ['a pad again', { type: 'cut', auto_pad_config: '{"mode":"timed"}' }, { type: 'auto_pad' }, { type: 'auto_pad' }],
  ['notes of a pad without settings', {}, { presenterNotes: 'Wait' }, { presenter_notes: 'Wait' }],
])('stores %s', (_, stored, change, columns) => expect(written(stored, change)).toEqual(columns));

// Compared as exact text, so the order of members counts: foreign ones first, then purpose, mode,
// time, background and words. A held pad without a total gets 15 seconds when made a bridge. Times
// are brought into range and then cut to whole seconds: "700.5" gives 600, "45.9" gives 45. The
// unfamiliar mode, purpose and gradient survive an edit of the hold time, but give way once a
// purpose and colour are chosen.
it.each<[string, string | null, Partial<ConnectorForm>, string]>([
  ['that are broken', '{', { padMode: 'hold' }, '{"mode":"hold","pad1Duration":10}'],
  ['for a bridge', '{"mode":"hold"}', withPurpose('link'), '{"purpose":"link","mode":"timed","totalTime":15}'],
  [
    'of a bridge that is held',
    '{"mode":"timed","purpose":"link"}',
    { padMode: 'hold' },
    '{"purpose":"link","mode":"hold","pad1Duration":10}',
  ],
  ['with a time too short', '{"mode":"timed"}', { padTotal: '5' }, '{"mode":"timed","totalTime":10}'],
  ['with a time too long', '{"mode":"timed"}', { padTotal: '700.5' }, '{"mode":"timed","totalTime":600}'],
  ['with half a second', '{"mode":"timed"}', { padTotal: '45.9' }, '{"mode":"timed","totalTime":45}'],
  [
    'that another version has added to',
    '{"later":{"a":1},"mode":"timed","more":2}',
    { padMode: 'hold' },
    '{"later":{"a":1},"more":2,"mode":"hold","pad1Duration":10}',
  ],
  [
    'that only another version can choose',
    '{"purpose":"prayer","mode":"swell","background":{"type":"gradient","from":"#000"}}',
    { padHold: '4' },
    '{"purpose":"prayer","mode":"swell","pad1Duration":4,"background":{"type":"gradient","from":"#000"}}',
  ],
  [
    'chosen anew',
    '{"purpose":"prayer","mode":"swell","background":{"type":"gradient","from":"#000"}}',
    { ...withPurpose('link'), padBackground: colourBackground('#102030') },
    '{"purpose":"link","mode":"timed","totalTime":15,"background":{"type":"color","color":"#102030"}}',
  ],
  [
    'with a picture',
    '{"mode":"hold","background":{"type":"image","file_id":"sea"}}',
    { padHold: '4' },
    '{"mode":"hold","pad1Duration":4,"background":{"type":"image","file_id":"sea","image_fit":"cover"}}',
  ],
  [
    'with a colour that is none',
    '{"mode":"hold","background":{"type":"color"}}',
    { padHold: '4' },
    '{"mode":"hold","pad1Duration":4}',
  ],
  [
    'with words',
    '{"mode":"hold"}',
    { text_content: ' Please be seated ' },
    '{"mode":"hold","pad1Duration":10,"text_content":"Please be seated","text_font_size":64,"text_font_color":"#FFFFFF","text_font_family":"Inter","text_alignment":"center","text_vertical_alignment":"middle"}',
  ],
])('stores a pad’s settings %s', (_, stored, change, settings) => expect(pad(stored, change)).toBe(settings));

/**
 * Has a key of its own, unlike the colour slide below, which is what the keyless cases turn on.
 */
const song = slideRow({ id: 'song', slide_type: 'song', song: songView({ title: 'Lanterns', key: 'G' }) });
const colour = slideRow({ id: 'colour', slide_type: 'background', background_color: '#1A1A2E' });
/**
 * Both keys are known and no title points at a problem, so these facts alone give no notice. Every
 * case states only where it departs from them.
 */
const bridge: TransitionFacts = {
  outgoingKey: 'G',
  incomingKey: 'A',
  outgoingBinding: 'slide',
  incomingBinding: 'slide',
  thumbnails: { outgoing: null, incoming: null },
  missingPads: [],
  dormantTitle: null,
  unavailableTitle: null,
  holdTitle: null,
};
/**
 * Takes both keys away, for the cases where neither side offers one.
 */
const nothing = { outgoingKey: null, incomingKey: null };

// Each case gives the expected text, the facts that differ, the slide before the pad and the one
// after. Null expects no notice. The first case with a hold title sets a dormant title as well, to
// show that the waiting text is the one told.
it.each<[string | null, Partial<TransitionFacts>, typeof song, typeof song | null]>([
  [null, {}, song, song],
  [
    "'Background: Midnight' has no music key, so the pad plays in G and waits",
    { holdTitle: 'next slide', dormantTitle: 'x' },
    song,
    colour,
  ],
  ['in the service music’s key and waits', { holdTitle: 'next slide', outgoingKey: null }, song, colour],
  ['Service music chooses its track when it starts', { incomingBinding: 'runtime', incomingKey: null }, song, song],
  [
    "'Background: Midnight' has no music key, so the pad plays in G to lead into 'Lanterns'",
    { ...nothing, dormantTitle: 'current slide' },
    colour,
    song,
  ],
  ["Auto-pad paused — 'Background: Midnight'", { ...nothing, dormantTitle: 'current slide' }, colour, colour],
  ['key missing for Organ', { ...nothing, unavailableTitle: 'Organ' }, song, song],
])('tells of a pad: %s', (text, facts, row, next) => {
  // Later facts win, so a case can also set a key back to null.
  const notice = padNotice({ ...bridge, ...facts }, row, next);
  // Only a fragment of the text is compared. A missing notice still fails here, as undefined
  // contains nothing.
  if (text === null) expect(notice).toBeNull();
  else expect(notice?.text).toContain(text);
});
