/*
 * Checks one song's Full mix and the switch that depends on it, with a test bridge standing in for
 * the main process. The bridge tests change an answer or push a message, settle, and then read
 * what reached the state or which calls went out. How the switch looks is a plain function of its
 * facts, so a table covers it without a bridge.
 */
import { expect, it } from 'vitest';
import { FULL_MIXER_COPY, SONG_FULL_MIX_COPY } from '../../../../shared/customer-copy/songs';
import { type Answers, createTestBridge } from '../../testing/test-bridge';
import { createFullMix, percentOfShare } from './full-mix';
import { createFullMixerSwitch, fullMixerSwitchLook, type SwitchFacts } from './full-mixer-switch';
import { followArrangements } from './song-arrangements';

/**
 * Promise callbacks that are already queued run before setImmediate fires, so one wait lets the
 * bridge's answers reach the state.
 */
const settle = () => new Promise(setImmediate);

/**
 * A test's own answers are spread last and win over the default notHere.
 */
function open(answers: Answers = {}) {
  const bridge = createTestBridge({ answers: { 'full-mix:state': () => ({ kind: 'notHere' }), ...answers } });
  const fullMix = createFullMix(bridge.api, 'song');
  fullMix.follow();
  return { bridge, fullMix, shown: () => fullMix.state.getState() };
}

it('follows a song’s own Full mix, and tells a download that didn’t start', async () => {
  const { bridge, fullMix, shown } = open({ 'full-mix:download': () => false });
  // The mix reads notHere before anything was answered; only isKnown tells that apart from a real
  // answer.
  expect(shown()).toEqual({ mix: { kind: 'notHere' }, isKnown: false, refusal: null });
  await settle();
  fullMix.download();
  // Progress shows at once, before the bridge has answered the request.
  expect(shown().mix).toEqual({ kind: 'downloading', progress: 0 });
  bridge.push('full-mix:changed', { packageFileId: 'song', state: { kind: 'notHere' } });
  await settle();
  expect(shown()).toEqual({ mix: { kind: 'notHere' }, isKnown: true, refusal: SONG_FULL_MIX_COPY.notStarted });
  // ENOSPC is Node's code for a full disk, which earns a refusal of its own instead of notStarted.
  bridge.answer({ 'full-mix:download': () => Promise.reject(Object.assign(new Error(), { code: 'ENOSPC' })) });
  fullMix.download();
  await settle();
  expect(shown().refusal).toContain('not enough free space');
  // News of another package must leave this song's state alone.
  bridge.push('full-mix:changed', { packageFileId: 'other', state: { kind: 'here' } });
  expect(shown().mix.kind).toBe('notHere');
  bridge.answer({ 'full-mix:download': () => false });
  fullMix.download();
  // The mix arrives before the false answer is handled, so that late answer must not leave a
  // refusal beside a mix that is here.
  bridge.push('full-mix:changed', { packageFileId: 'song', state: { kind: 'here' } });
  await settle();
  expect(shown()).toEqual({ mix: { kind: 'here' }, isKnown: true, refusal: null });
});

it('stores a turn of the switch, and then fetches what it needs', async () => {
  const { bridge, fullMix } = open({ 'songs:set-full-mixer': () => undefined, 'full-mix:download': () => true });
  await settle();
  const { press, state } = createFullMixerSwitch(bridge.api, 'arrangement', fullMix);
  await press(true);
  expect(bridge.calls('songs:set-full-mixer')).toEqual([[{ arrangementId: 'arrangement', on: true }]]);
  // The choice is stored under the arrangement's id, but the download is asked for by the
  // package's file id.
  expect(bridge.calls('full-mix:download')).toEqual([['song']]);
  bridge.answer({ 'songs:set-full-mixer': () => Promise.reject(new Error('gone')) });
  await press(false);
  // After a failed save pressed is null again, so the look goes back to the stored reading, while
  // hasPressed stays true.
  expect(state.getState()).toEqual({ pressed: null, hasPressed: true, notSaved: FULL_MIXER_COPY.notSaved });
});

const notHere = { mix: { kind: 'notHere' }, isKnown: true, refusal: null } as const;
const here = { mix: { kind: 'here' }, isKnown: true, refusal: null } as const;
/**
 * Stored as on, with the mix here and nothing pressed; each row below overrides only the facts it
 * names.
 */
const FACTS: SwitchFacts = {
  reading: { on: true, onWithoutFullMix: false },
  fullMix: here,
  pressed: null,
  hasPressed: false,
  notSaved: null,
  heardUntilPlay: null,
};

it.each<[what: string, facts: Partial<SwitchFacts>, reads: string]>([
  ['as stored', {}, 'on'],
  ['nobody knows of the Full mix yet', { fullMix: { ...notHere, isKnown: false } }, 'on'],
  ['it isn’t here, and isn’t needed', { fullMix: notHere }, 'off'],
  ['it isn’t here, and is needed', { fullMix: notHere, reading: { on: true, onWithoutFullMix: true } }, 'on held'],
  ['pressed on without it', { fullMix: notHere, hasPressed: true }, 'on'],
  ['just pressed', { hasPressed: true, pressed: false }, 'off'],
  ['not stored', { notSaved: FULL_MIXER_COPY.notSaved }, "on: The switch couldn't be saved. Try again."],
  ['the other mix sounds', { heardUntilPlay: 'simple' }, 'on: Pause and play again to hear the Full mix.'],
  ['the same mix sounds', { heardUntilPlay: 'full' }, 'on'],
])('the switch, %s', (_what, facts, reads) => {
  const { isOn, playsSimple, note } = fullMixerSwitchLook({ ...FACTS, ...facts });
  // Folds the look into one string: "held" stands for playsSimple, and a note's text follows the
  // colon.
  expect(`${isOn ? 'on' : 'off'}${playsSimple ? ' held' : ''}${note ? `: ${note.text}` : ''}`).toBe(reads);
});

it('reads a song’s arrangements again when they have changed, and only then', async () => {
  const song = { songId: 'lanterns', title: '', author: null, ccli: null, copyright: null, key: 'D' };
  const { bridge } = open({ 'songs:arrangements': () => ({ ...song, offersFullMixer: true, arrangements: [] }) });
  const told: unknown[] = [];
  const stop = followArrangements(bridge.api, 'song', (arrangements) => told.push(arrangements?.songId));
  await settle();
  // The first read has settled, so the song's own id is known and 'other' is passed over. Before
  // that, any id would cause another read.
  for (const songId of ['other', 'lanterns']) bridge.push('songs:arrangements-changed', { songId });
  await settle();
  stop();
  bridge.push('songs:arrangements-changed', { songId: 'lanterns' });
  await settle();
  // One entry from the first read and one from the matching change; the push after stop adds none.
  expect(told).toEqual(['lanterns', 'lanterns']);
});

// 0.444 gives 44, while -1 and 2 are held to the ends of the range.
it('holds a share to whole per cents', () => expect([-1, 0.444, 2].map(percentOfShare)).toEqual([0, 44, 100]));
