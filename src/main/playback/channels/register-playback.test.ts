/*
 * Drives the playback channels from the outside: a rig registers the handlers, the tests send
 * requests by channel name and then look at the answers, the session's state, the pushes to the
 * windows and the log. Most operator requests need a running session, so a test starts one first
 * unless the refusal is what it checks. The rig's done and news hand over what has gathered since
 * they were last asked and empty it, so where they are called decides what they show.
 */
import { expect, it } from 'vitest';
import { contract, reports } from '../../../shared/ipc';
import { createChannelRig } from '../testing/channel-rig';
import { connector, film, playlistOf, still } from '../testing/slides';

/**
 * Go-to-slide counts from 0, so index 2 is 'three'.
 */
const SERVICE = playlistOf([still('one'), still('two'), still('three')]);
const NO_SESSION = { success: false, error: 'No active session' };
const DONE = { success: true };

// The list below is the exact set of channels that need a session. A new request that refuses
// without one has to be added to it, in the order of the contract.
it('tells which requests did nothing for want of a session', () => {
  const { ask, channels, news } = createChannelRig();
  // Requests come first and reports after them, just as registerPlaybackIpc registers the two
  // tables. A channel left out, added or moved fails the comparison.
  const rows = Object.values({ ...contract.playback, ...reports });
  expect(channels()).toEqual(rows.map(({ channel }) => channel));
  // Every channel is asked once with two empty records, and a refusal is known by its exact JSON.
  // None of these calls may leave a session running, or channels asked later could stop refusing.
  const refusing = channels().filter((channel) => JSON.stringify(ask(channel, {}, {})) === JSON.stringify(NO_SESSION));
  expect(refusing.map((channel) => channel.replace('playback:', ''))).toEqual([
    ...['play', 'pause', 'next', 'previous', 'go-to-slide', 'advance', 'quick-crossfade', 'seek'],
    ...['tap-song-strip', 'tap-song-pad', 'seek-song', 'set-song-group', 'set-song-stem', 'take-song-mix'],
    ...['set-song-master', 'set-song-full-mixer', 'set-song-lyrics', 'reset-song-live', 'set-song-capo'],
    ...['set-volume', 'set-key-tempo', 'diff-against-snapshot', 'apply-live-changes', 'revert-to-snapshot'],
  ]);
  // Levels are the windows' own too, and Stop ends whatever they still show.
  expect(new Set(news())).toEqual(
    new Set(['volume-change', 'split-track-change', 'mono-output-change', 'audio-rigs-change']),
  );
  // Nothing asked above has started a session, and Stop succeeds even so.
  expect([ask('playback:get-state'), ask('playback:get-session')]).toEqual([null, null]);
  expect(ask('playback:stop')).toEqual(DONE);
});

it('brings the output to the top with each step but Pause and Seek', () => {
  const { ask, session, done, log } = createChannelRig();
  session.start(SERVICE);
  // Sends one step and tells whether it raised the output. Since done empties its list, a raise
  // from an earlier step can't count for this one.
  const raises = (channel: string, ...args: unknown[]) => {
    expect(ask(channel, ...args)).toEqual(DONE);
    return done().includes('raise');
  };
  expect(raises('playback:play')).toBe(true);
  expect(raises('playback:go-to-slide', 2)).toBe(true);
  expect(session.getState()).toMatchObject({ currentSlideId: 'three', isPlaying: true });
  expect(raises('playback:seek', 12)).toBe(false);
  expect(session.getPublicState()?.currentTime).toBe(12);
  expect(raises('playback:pause')).toBe(false);
  expect(session.getState().isPaused).toBe(true);
  // Without an index the step goes to the first slide.
  expect(raises('playback:go-to-slide')).toBe(true);
  expect(session.getState().currentSlideId).toBe('one');
  const steps = ['next', 'previous', 'advance', 'quick-crossfade'];
  expect(steps.map((step) => raises(`playback:${step}`))).toEqual([true, true, true, true]);
  // A press is a log line whose payload has atSec; other lines yield an empty array, which flatMap
  // drops. The nine steps above leave nine lines in order, with go-to-slide logged as 'goto'.
  const presses = log.lines.flatMap(({ payload }) => (payload && 'atSec' in payload ? payload.message : []));
  expect(presses).toEqual(['play', 'goto', 'seek', 'pause', 'goto', ...steps]);
});

it('does for a media key what the button does, and Next lets a hold go', () => {
  const { ask, session, time, done, logged } = createChannelRig();
  const press = (key: unknown) => ask('output:media-key', key);
  // With no session active the key is known but does nothing, so the output isn't raised either.
  press('play');
  expect(done()).toEqual([]);
  // The first slide runs for a frameDuration of 2 and its connector then waits for the operator.
  // After the 5000 that pass below, the session stands in waiting_advance.
  const holding = still('one', { frameDuration: 2, transition: connector({ type: 'pause_until_advanced' }) });
  session.start(playlistOf([holding, still('two')]));
  press('play');
  expect(done()).toEqual(['raise']);
  time.pass(5000);
  expect(session.getState().transitionState).toBe('waiting_advance');
  // During the hold, Next calls the session's advance directly instead of the transport verb, and
  // so raises nothing. The two presses after it meet no hold, go through the verbs and raise once
  // each.
  press('next');
  expect([session.getState().currentSlideId, done()]).toEqual(['two', []]);
  press('previous');
  press('next');
  expect([session.getState().currentSlideId, done()]).toEqual(['two', ['raise', 'raise']]);
  press('previous');
  press('pause');
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', isPaused: true });

  // None of these is a transport verb of its own. 'constructor' would be found on the prototype of
  // any plain object, so the lookup must ask for own properties only. The last value can't be
  // turned into a string, which is why the log gets the type of whatever isn't text.
  for (const key of ['stop', 'constructor', undefined, { toString: null }]) press(key);
  expect(logged()).toMatchObject(
    ['stop', 'constructor', 'undefined', 'object'].map((action) => ({
      name: 'playback.ipc.media-key-unknown',
      payload: { action },
    })),
  );
});

// The film on air has occupancyId '1'. A report with null is taken for whatever is on air, one
// that names '2' is ignored, and one without the field is unreadable. NaN is still a number by its
// type, so the first row moves the time to 12 although its duration is unknown.
it.each([
  [{ currentTime: 12, duration: Number.NaN, occupancyId: null }, 12],
  [{ currentTime: 12, duration: 60, occupancyId: '1' }, 12],
  [{ currentTime: 12, duration: 60, occupancyId: '2' }, null],
  [{ currentTime: 12, duration: 60 }, null],
  [{ currentTime: '12', duration: 60, occupancyId: null }, null],
  [null, null],
])('hears from a player %j', (report, mediaSec) => {
  const { ask, session } = createChannelRig({ withoutWindow: true });
  session.start(playlistOf([film('film')]));
  ask('playback:media-time', report);
  expect(session.getState().mediaCurrentTimeSec).toBe(mediaSec);
});

it('ends an item with its player', () => {
  const { ask, session } = createChannelRig({ withoutWindow: true });
  ask('playback:start-single', { item: { fileId: 'film', mediaUrl: 'qxmedia://play/film' } });
  // The report names occupancy '1', that of the item just started. A report of the end counts only
  // in the shape that media times have too.
  ask('playback:media-ended', { currentTime: 60, duration: 60, occupancyId: '1' });
  expect(session.getState().isPlaying).toBe(false);
});

/**
 * A complete report that passes unchanged; the rows below each alter one thing in it.
 */
const failure = { slideId: 'film', occupancyId: '7', reason: 'gone', door: 'media-error' };

// Extra fields are left behind, a reason of 800 characters is cut to 500, and a reason that isn't
// text becomes null without costing the report. A missing id or an unknown door does cost it: then
// the windows are told nothing and one warning is logged.
it.each([
  [{ ...failure, more: 'page' }, failure],
  [
    { ...failure, door: 'crossfade-error' },
    { ...failure, door: 'crossfade-error' },
  ],
  [
    { ...failure, reason: 'x'.repeat(800) },
    { ...failure, reason: 'x'.repeat(500) },
  ],
  [
    { ...failure, reason: 7 },
    { ...failure, reason: null },
  ],
  [{ ...failure, slideId: '' }, null],
  [{ ...failure, occupancyId: null }, null],
  [{ ...failure, door: 'media-stall' }, null],
  ['gone', null],
])("passes on the output's failure %j as it was read", (report, told) => {
  const { ask, pushed, logged } = createChannelRig();
  ask('output:media-error', report);
  expect(pushed).toEqual(told ? [['playback:output-media-error', told]] : []);
  expect(logged().map(({ name }) => name)).toEqual(told ? [] : ['playback.ipc.output-error-invalid']);
});

// These levels are taken without a session. A pad level comes in as a percentage and goes out as a
// fraction, so 40 becomes 0.4, and null stands for 0.25. The vocal level moves the right side
// only. For mono, nothing but true switches it on: the 1 reads as false.
it.each([
  ['playback:set-pad-level', { purpose: 'talk', level: null }, 'pad-level-change', { level: 0.25 }],
  ['playback:set-pad-level', { purpose: 'link', level: 40 }, 'pad-level-change', { level: 0.4 }],
  ['playback:set-vocal-level', { level: 0.5 }, 'split-track-change', { leftVolume: 1, rightVolume: 0.5 }],
  [
    'playback:set-mono-output',
    { enabled: true, oldAppStereo: true },
    'mono-output-change',
    { enabled: true, oldAppStereo: true },
  ],
  ['playback:set-mono-output', { enabled: 1 }, 'mono-output-change', { enabled: false, oldAppStereo: false }],
  ['playback:set-audio-rigs', { rigs: { speakers: {} } }, 'audio-rigs-change', { rigs: {} }],
] as const)('takes %s %j', (channel, asked, push, payload) => {
  const { ask, told } = createChannelRig();
  expect(ask(channel, asked)).toEqual(DONE);
  expect(told(`playback:${push}`)).toMatchObject([payload]);
});

it('changes the level, key and tempo of the item on air, and has the count-in read again', () => {
  const { ask, told, done } = createChannelRig();
  ask('playback:start-single', { item: { fileId: 'film', mediaUrl: 'qxmedia://play/film' } });
  // A volume that is left out means full volume, 1, not silence.
  for (const volume of [0.4, undefined]) ask('playback:set-volume', volume);
  expect(told('playback:volume-change')).toEqual([{ volume: 0.4 }, { volume: 1 }]);
  // An empty record puts the item back to its own key and tempo: offset 0, rate 1.
  for (const keyTempo of [{ keyOffset: 2, playbackRate: 0.95 }, {}]) ask('playback:set-key-tempo', keyTempo);
  expect(told('playback:key-tempo-change')).toEqual([
    { keyOffset: 2, playbackRate: 0.95 },
    { keyOffset: 0, playbackRate: 1 },
  ]);
  // The list holds this one entry, so neither the start nor the changes above raised the output.
  ask('playback:count-in-changed');
  expect(done()).toEqual(['count-in changed']);
});

it('hands the song on air what the operator sets, for a slide that has an id', () => {
  const heard: unknown[][] = [];
  // Builds a fake control that writes down its name and its arguments, so one list shows the calls
  // in order.
  const note =
    (name: string) =>
    (...values: unknown[]) =>
      void heard.push([name, ...values]);
  const { ask, session } = createChannelRig({
    features: {
      song: {
        tapStrip: note('strip'),
        tapPad: note('pad'),
        seekDrawn: note('seek'),
        setGroup: note('group'),
        setStem: note('stem'),
        takeStartingMix: note('mix'),
        setMaster: note('master'),
        setFullMixer: note('full mixer'),
        setLyrics: note('lyrics'),
        setCapo: note('capo'),
        resetLive: note('reset'),
      },
    },
  });
  // Without a running session each of these controls is refused before it reaches the song.
  session.start(SERVICE);
  ask('playback:tap-song-strip', 'verse');
  // An item id that isn't text is dropped, and so is the seek to '12' below: neither shows up in
  // what was heard.
  ask('playback:tap-song-strip', 7);
  ask('playback:tap-song-pad');
  ask('playback:seek-song', 12);
  ask('playback:seek-song', '12');
  const settings = [
    ['set-song-group', 'group'],
    ['set-song-stem', 'stem'],
    ['take-song-mix', 'mix'],
    ['set-song-master', 'master'],
    ['set-song-full-mixer', 'full mixer'],
    ['set-song-lyrics', 'lyrics'],
    ['set-song-capo', 'capo'],
    ['reset-song-live', 'reset'],
  ] as const;
  // Eight settings with three ids each make 24 calls, of which the eight for 'song' are heard. The
  // 3 reaches the reset as well, because all eight share one way of passing the value on.
  for (const [channel] of settings) for (const id of ['song', '', null]) ask(`playback:${channel}`, id, 3);
  expect(heard).toEqual([['strip', 'verse'], ['pad'], ['seek', 12], ...settings.map(([, name]) => [name, 'song', 3])]);
});

it('refuses levels that it cannot read', () => {
  const { ask, session, news } = createChannelRig();
  session.start(SERVICE);
  // Clears the pushes that the start caused, so that the last check sees only those of the refused
  // levels.
  news();
  expect([
    ask('playback:set-vocal-level', { level: '1' }),
    ask('playback:set-pad-level', { purpose: 'drone', level: 50 }),
  ]).toEqual([
    { success: false, error: 'No vocal level' },
    { success: false, error: 'Unknown pad purpose' },
  ]);
  // A volume that is given but unreadable changes nothing, unlike one that is left out.
  ask('playback:set-volume', 'loud');
  expect(news()).toEqual([]);
});

// The edits themselves are faked here, so what is tested is how their results and failures are
// turned into answers.
it('answers edits of the playlist on air', () => {
  const diff = { entries: [], anchorSlideId: null, currentSlideId: null, currentDeleted: false };
  const counts = { total: 0, upcoming: 0, current: 0, past: 0, notApplicable: 0 };
  const { ask, logged, session } = createChannelRig({
    loader: { prepareLivePlaylist: (saved) => (saved ? SERVICE : null) },
    features: {
      liveEdit: {
        pending: () => ({ ...diff, counts }),
        apply: () => ({ deferred: true }),
        revert() {
          throw new Error('disk I/O error');
        },
      },
    },
  });
  // No session runs yet, but the fake finds edits and the request succeeds: for this channel the
  // refusal comes from what pending returns. Applying, just below, is refused although its fake
  // would accept.
  expect(ask('playback:diff-against-snapshot')).toEqual({ success: true, ...diff, counts });
  const off = ask('playback:apply-live-changes', { playlist: { id: 'playlist-1' } });
  expect(off).toEqual({ success: false, error: 'No active session' });
  session.start(SERVICE);
  expect(ask('playback:apply-live-changes', { playlist: { id: 'playlist-1' } })).toEqual({
    success: true,
    deferred: true,
  });
  // Without a saved playlist the fake loader prepares null, and that is told apart from having no
  // session.
  expect(ask('playback:apply-live-changes')).toEqual({ success: false, error: 'No playlist' });
  // The window gets a fixed text; the reason for the failure goes to the log alone.
  expect(ask('playback:revert-to-snapshot')).toEqual({ success: false, error: 'Revert failed' });
  expect(logged()).toMatchObject([{ name: 'playback.ipc.revert-failed', payload: { reason: 'disk I/O error' } }]);
});
