/*
 * Plays the session's part against an engine client in a fake window, and checks the calls that
 * reach a fake engine. `push` brings a message in, `emit` stands for an event of the engine, and
 * `sent` holds what the client reports. `ready` lets a pending load finish, and `settle` waits for
 * what follows from it. `asked` hands over the engine's calls as lines and empties its list, so a
 * bare `asked()` drops what came before the step under test.
 */
import { describe, expect, it } from 'vitest';
import type { PlaybackPublicState } from '../../shared/playback/session-records';
import { preparedSlide } from '../../shared/testing/prepared-slide';
import { publicState } from '../../shared/testing/public-state';
import { NotSeekable } from '../players/not-seekable';
import { createEngineClient } from './engine-client';
import type { ClientRole } from './subscriptions';
import { createFakeWindow, settle } from './testing/fake-window';

const a = preparedSlide({ id: 'a' });
const b = preparedSlide({ id: 'b' });
/**
 * Announces `b` as occupancy '8': a later change to `b` with 8 is its landing, one with 9 isn't.
 */
const start = {
  type: 'crossfade',
  duration: 2,
  fadeInDuration: 2,
  fadeOutDuration: 3,
  fadeOutDelay: 0,
  nextSlide: b,
  nextOccupancyId: '8',
} as const;

function open(role: ClientRole = 'reporter') {
  const window = createFakeWindow('output');
  const client = createEngineClient({ ...window, role });
  const { push } = window;
  const tell = (state: Partial<PlaybackPublicState> = {}) =>
    push('playback:state-update', publicState({ occupancyId: 7, currentSlide: a, isPlaying: false, ...state }));
  const change = (slide: typeof a, occupancyId: number) =>
    push('playback:slide-change', { index: 0, slide, anchorSlideId: null, occupancyId });
  return {
    ...window,
    client,
    tell,
    change,
    // Drops the calls that the load took, so that a test begins with the slide up and an empty
    // list.
    async show(state: Partial<PlaybackPublicState> = {}) {
      tell(state);
      window.ready();
      await settle();
      window.asked();
    },
  };
}

describe('the slide on air', () => {
  // The occupancy tells one showing from another: state and change both name 7 and cost one load,
  // while the same slide as 8 is loaded anew.
  it('is loaded once, and plays when it is up', async () => {
    const { tell, change, ready, asked } = open();
    tell({ isPlaying: true });
    change(a, 7);
    expect(asked()).toEqual(['load a 7']);
    ready();
    await settle();
    expect(asked()).toEqual(['play']);
    change(a, 8);
    expect(asked()).toEqual(['load a 8']);
  });

  // The state goes on naming its resume point, but the first start uses it up. Otherwise a pause
  // and a `play` would throw the room back to 42.
  it('opens at its resume point, and only once', async () => {
    const { tell, ready, asked } = open();
    tell({ startAtSec: 42 });
    ready();
    await settle();
    expect(asked()).toEqual(['load a 7']);
    for (const isPlaying of [true, false, true]) tell({ startAtSec: 42, isPlaying });
    expect(asked()).toEqual(['play 42', 'pause', 'play']);
  });

  // The slide is at 20, and its media, which starts at 5, is at 25. The window joins at the
  // media's 25, by `play 25` or, at rest, by `seek 25`. Without a media time, or on a loop, it
  // starts plainly. A row's `state` is spread last, so it overrides the common fields.
  it.each([
    ['playing', { isPlaying: true }, ['play 25']],
    ['at rest', {}, ['seek 25']],
    ['that no player has told of yet', { isPlaying: true, mediaCurrentTime: null }, ['play']],
    ['that loops', { isPlaying: true, currentSlide: { ...a, loop: true } }, ['play']],
  ])('is joined where the room hears it: one %s', async (_, state, expected) => {
    const { tell, ready, asked } = open();
    const currentSlide = { ...a, startTime: 5 };
    tell({ currentSlide, currentTime: 20, mediaCurrentTime: 25, nextSlide: b, lapIsSlideEnd: true, ...state });
    ready();
    await settle();
    expect(asked()).toEqual(['load a 7', 'setLoopArmed false', ...expected, 'preload b']);
  });

  // A fade of 0 seconds is dark at once, and is asked for without waiting for the load.
  it('is joined in the dark where it has faded to black', () => {
    const { tell, asked } = open();
    tell({ isBlack: true, transitionState: 'waiting_advance' });
    expect(asked()).toEqual(['load a 7', 'pauseFade 0']);
  });

  // The seek to 40 is newer than the 20 that the state told, so nothing may lead back to 20 when
  // the slide is up.
  it.each([
    ['playing', true, ['seek 40', 'play']],
    ['at rest', false, ['seek 40']],
  ])('stays where the operator moves it while it loads: one %s', async (_, isPlaying, expected) => {
    const { tell, push, ready, clock, asked } = open();
    tell({ isPlaying, currentTime: 20, mediaCurrentTime: 20 });
    asked();
    push('playback:seek', { time: 40 });
    clock.time = { kind: 'media', currentSec: 40, durationSec: 60 };
    ready();
    await settle();
    expect(asked()).toEqual(expected);
  });

  // The state's volume of 1 is older than the mute, and mustn't be applied when the load ends. The
  // 7 after the level is the occupancy.
  it('stays muted when it was muted while it loaded', async () => {
    const { tell, client, ready, all } = open();
    tell({ isPlaying: true, volume: 1 });
    client.setVolume(0);
    all();
    ready();
    await settle();
    expect(all().filter((line) => line.startsWith('setVolume'))).toEqual(['setVolume 0 7']);
  });

  // While the mute is held, a state with 0.8 still ends in level 0; after `unmute`, the next state
  // brings 0.8.
  it('stays silent through what the session tells meanwhile, until its mute is over', async () => {
    const { client, tell, show, all } = open();
    await show({ isPlaying: true, volume: 0.8 });
    const unmute = client.mute();
    tell({ isPlaying: true, volume: 0.8 });
    expect(all().at(-1)).toBe('setVolume 0');
    unmute();
    tell({ isPlaying: true, volume: 0.8 });
    expect(all().at(-1)).toBe('setVolume 0.8 7');
  });

  // The session has landed `b`, but the engine hasn't: nothing here calls `land`. The slide must
  // stay on stage without playing on.
  it('that still comes in stays when the service ends', async () => {
    const { show, push, change, onStage } = open();
    await show({ isPlaying: true });
    push('playback:transition-start', start);
    change(b, 8);
    push('playback:ended', { action: 'exit' });
    expect(onStage()).toEqual({ slideId: 'b', plays: false });
  });

  // What counts is the wish to play when the load ends, not the one that it began with. A bare
  // `tell()` pauses, and a null state stops.
  it('stays silent when a pause, a stop or the end of the window came while it loaded', async () => {
    for (const meanwhile of ['pause', 'stop', 'dispose']) {
      const { tell, push, client, ready, asked } = open();
      tell({ isPlaying: true });
      if (meanwhile === 'pause') tell();
      else if (meanwhile === 'stop') push('playback:state-update', null);
      else client.dispose();
      ready();
      await settle();
      expect(asked()).not.toContain('play');
    }
  });

  // `isPlaying` is meant for occupancy 8 while `a` is still up as 7, so `a` mustn't start. The
  // wish isn't lost: after the change, `b` plays without another state.
  it('isn’t started for the next one, which the state names before it is sent', async () => {
    const { show, tell, change, ready, asked } = open();
    await show();
    tell({ currentSlide: b, occupancyId: 8, isPlaying: true });
    expect(asked()).toEqual([]);
    change(b, 8);
    ready();
    await settle();
    expect(asked()).toEqual(['load b 8', 'play']);
  });
});

describe('a crossfade', () => {
  // The fade has brought `b` in, so its landing adds no `load` and no `play`. `duration` becomes
  // `overlapDuration`, and the 3 of `fadeOutDuration` also times the group's exit. The options are
  // compared as text, so the order of their keys counts.
  it('is neither loaded nor started again when it lands', async () => {
    const { show, push, change, tell, asked } = open();
    await show({ isPlaying: true });
    push('playback:transition-start', start);
    change(b, 8);
    tell({ currentSlide: b, occupancyId: 8, isPlaying: true });
    const fades = { type: 'crossfade', overlapDuration: 2, fadeOutDuration: 3, fadeInDuration: 2, fadeOutDelaySec: 0 };
    expect(asked()).toEqual(['exitGroup 3', `crossfadeTo b 8 ${JSON.stringify({ ...fades, autoPadConfig: null })}`]);
  });

  // With its load refused, `a` can't be faded from, yet `b` must end up on stage and playing.
  it('from a slide that couldn’t be loaded leaves the next one to be started', async () => {
    const { tell, change, push, ready, refuse, land, onStage } = open();
    refuse('load', new Error('No player.'));
    tell({ isPlaying: true });
    ready();
    await settle();
    push('playback:transition-start', start);
    await settle();
    change(b, 8);
    land();
    tell({ currentSlide: b, occupancyId: 8, isPlaying: true });
    expect(onStage()).toEqual({ slideId: 'b', plays: true });
  });

  // The fade is announced while `a` is still loading. Letting go before that load ends must drop
  // the fade too.
  it('isn’t begun any more in a window that has let go', async () => {
    const { tell, push, client, ready, asked } = open();
    tell({ isPlaying: true });
    push('playback:transition-start', start);
    asked();
    client.dispose();
    ready();
    await settle();
    expect(asked()).toEqual([]);
  });

  // A change to `b` as 8 looks like a landing, but no fade has brought `b` in, so it must be
  // loaded. That holds even where the failure comes after the session's landing.
  it.each(['cancelled', 'failed', 'failed after the session’s landing'])('that was %s is cut to', async (how) => {
    const { show, push, tell, change, failIncoming, asked } = open();
    await show({ isPlaying: true });
    push('playback:transition-start', start);
    if (how === 'cancelled') push('playback:transition-cancel', {});
    if (how === 'failed') failIncoming();
    tell({ currentSlide: b, occupancyId: 8, isPlaying: true });
    change(b, 8);
    if (how.startsWith('failed after')) failIncoming();
    expect(asked()).toContain('load b 8');
  });

  // The session counts `b` as landed while the engine is still fading. The client therefore tells
  // the engine to finish, and holds the seek to 12 back until the landing, so that it can't move
  // `a`.
  it('that is late lands for a seek, which means its slide', async () => {
    const { engine, push, ready, asked, ...window } = createFakeWindow('output');
    let land = (): void => undefined;
    const landed = new Promise<void>((resolve) => {
      land = resolve;
    });
    let toldToFinish = false;
    const finishCrossfade = () => {
      toldToFinish = true;
    };
    const late = { ...engine, crossfadeTo: () => landed, finishCrossfade };
    createEngineClient({ ...window, engine: late, role: 'reporter' });
    push('playback:state-update', publicState({ occupancyId: 7, currentSlide: a }));
    ready();
    await settle();
    asked();
    push('playback:transition-start', start);
    push('playback:slide-change', { index: 1, slide: b, anchorSlideId: null, occupancyId: 8 });
    push('playback:seek', { time: 12 });
    await settle();
    expect([toldToFinish, asked()]).toEqual([true, ['exitGroup 3']]);
    land();
    await settle();
    expect(asked()).toEqual(['seek 12']);
  });

  // The fade announced '8' and this change says 9, so it is another showing of `b` and needs a
  // load of its own.
  it('of a session before doesn’t land as the first slide of the next one', async () => {
    const { show, push, change, asked } = open();
    await show({ isPlaying: true });
    push('playback:transition-start', start);
    change(b, 9);
    expect(asked()).toContain('load b 9');
  });
});

describe('the background of a group', () => {
  const visual = { type: 'color', color: 'red', mediaUrl: null, fit: null, loopCrossfade: 0 } as const;
  const groupBackground = { visual: { ...visual, title: null, thumbnailUrl: null }, audio: null };

  // A slide's `groupId` decides first: it brings its `groupBackground` or nothing, even if a
  // shared group has a backdrop, as in the last row. Without a `groupId`, the shared group counts
  // if there is a backdrop. The group is entered before the load is asked for.
  it.each([
    ['a slideshow', { groupId: 'show', groupBackground }, ['enterGroup show']],
    [
      'a bridge of pads',
      { sharedBackgroundGroup: 'pads', audioBackdrop: { kind: 'color', colour: 'red' } },
      ['enterGroup pads'],
    ],
    ['a bridge without a picture', { sharedBackgroundGroup: 'pads' }, []],
    [
      'a slideshow without one, whatever else it shares',
      { groupId: 'show', sharedBackgroundGroup: 'pads', audioBackdrop: { kind: 'color', colour: 'red' } },
      [],
    ],
  ] as const)('comes with a slide of %s, if there is any', (_, slide, expected) => {
    const { tell, asked } = open();
    tell({ currentSlide: preparedSlide(slide) });
    expect(asked()).toEqual([...expected, 'load slide-1 7']);
  });

  // An exception from `enterGroup` is logged with its group, and must not keep the slide from
  // loading.
  it('costs only itself when it can’t be built', () => {
    const { engine, push, log, asked, ...window } = createFakeWindow('output');
    const enterGroup = () => {
      throw new Error('No picture.');
    };
    createEngineClient({ ...window, log, engine: { ...engine, enterGroup }, role: 'mirror' });
    push('playback:state-update', publicState({ currentSlide: preparedSlide({ groupId: 'show', groupBackground }) }));
    expect(asked()).toEqual(['load slide-1 1']);
    expect(log.lines).toMatchObject([
      { level: 'error', payload: { msg: 'engineClient: group background refused', groupId: 'show' } },
    ]);
  });
});

// The engine's clock stands at 20. Being off by 0.75 is let be, and 0.76 brings a seek, so the
// limit itself still counts as in step. A loop is left alone even at 10 seconds.
it.each([
  ['0.75 seconds', 20.75, {}, []],
  ['more', 20.76, {}, ['seek 20.76']],
  ['more on a loop', 30, { currentSlide: { ...a, loop: true } }, []],
])('a window that is seen again moves its slide when it is off by %s', async (_, currentTime, state, expected) => {
  const { client, tell, show, clock, asked } = open();
  await show({ isPlaying: true });
  clock.time = { kind: 'media', currentSec: 20, durationSec: 60 };
  tell({ isPlaying: true, mediaCurrentTime: 20, currentTime, ...state });
  await client.resyncFromLastState();
  expect(asked()).toEqual(expected);
});

// `NotSeekable` is the expected answer of a slide without a position, so it leaves no line;
// another failure is logged with its reason.
it('logs a refused seek, but not that of a slide without a position', async () => {
  const { push, refuse, log } = open();
  refuse('seek', new NotSeekable('ImagePlayer'));
  push('playback:seek', { time: 3 });
  await settle();
  expect(log.lines).toEqual([]);
  refuse('seek', new Error('Gone.'));
  push('playback:seek', { time: 3 });
  await settle();
  expect(log.lines).toMatchObject([{ level: 'warn', payload: { msg: 'engineClient: seek refused', reason: 'Gone.' } }]);
});

// Pausing at the end disarms the loop. `bindDeskPushes` passes on a pad level for `talk` alone, so
// the last push leaves no line.
it('takes the end of a lap, the speakers and the Talk pad to the engine, and no link pad', () => {
  const { push, asked } = open();
  push('playback:pause-at-end-change', { pauseAtEnd: true, lapIsSlideEnd: true });
  push('playback:mono-output-change', { enabled: true, oldAppStereo: false });
  push('playback:pad-level-change', { purpose: 'talk', level: 0.4, onAir: null });
  push('playback:pad-level-change', { purpose: 'link', level: 0.4, onAir: null });
  expect(asked()).toEqual([
    'setLoopArmed false',
    'setSpeakers {"mono":true,"oldAppStereo":false}',
    'setTalkPadLevel 0.4',
  ]);
});

describe('reports', () => {
  const stamp = { slideId: 'a', occupancyId: '7' };
  const time = { kind: 'media', currentSec: 3, durationSec: 60 } as const;

  // `a` is on air as 7 and `b` arrives as 8, so both may report, while what comes from 6 is
  // dropped. The end is emitted without a time, and its report has 0, not the 3 that was told
  // last.
  it('tell what is on air or arrives, and nothing of a slide that has left', async () => {
    const { show, push, emit, sent } = open();
    await show();
    push('playback:transition-start', start);
    for (const occupancyId of ['6', '7', '8']) emit('media-time', { ...stamp, ...time, occupancyId });
    emit('media-ended', stamp);
    emit('media-error', { ...stamp, message: 'No picture.' });
    emit('media-stall', { ...stamp, buffering: true });
    emit('bed-track', { ...stamp, groupId: 'show', trackId: 'one', musicKey: 'G' });
    emit('song-mix', { ...stamp, heard: 'full', onPlay: null });
    emit('song-mix', { ...stamp, occupancyId: '6', heard: 'full', onPlay: null });
    expect(sent).toEqual([
      ['playback:media-time', { currentTime: 3, duration: 60, occupancyId: '7' }],
      ['playback:media-time', { currentTime: 3, duration: 60, occupancyId: '8' }],
      ['playback:media-ended', { currentTime: 0, duration: 60, occupancyId: '7' }],
      ['playback:media-error', { code: null, message: 'No picture.', occupancyId: '7' }],
      ['playback:media-stall', { buffering: true, occupancyId: '7' }],
      ['playback:bed-track', { groupId: 'show', id: 'one', key: 'G' }],
      ['playback:song-mix', { heard: 'full', onPlay: null, occupancyId: '7' }],
    ]);
  });

  // Were a mirror to report too, the session would hear of the same slide twice. Neither window
  // may hand the tap to the engine either.
  it('come from no mirror, and from no window that has let go', async () => {
    const mirror = open('mirror');
    const closed = open();
    await closed.show();
    closed.client.dispose();
    for (const { push, emit, sent, asked } of [mirror, closed]) {
      emit('media-time', { ...stamp, ...time });
      push('playback:song-strip-tap', { itemId: 'item' });
      expect([sent, asked()]).toEqual([[], []]);
    }
  });
});

describe('a song', () => {
  const song = preparedSlide({
    id: 'a',
    mediaType: 'stems',
    song: {
      content: null,
      download: null,
      durationSec: 200,
      credits: { logoImage: null, licenceLine: null },
      display: { linesPerPage: 2, chords: 'off', musiciansView: 'pages' },
      lyricSpelling: null,
      plays: { songDownloads: null },
      padUrl: null,
      padKey: null,
      padLevel: 1,
    },
  });
  const songOrder = { items: [], origins: {} };

  // The two taps and the release each lead to a report of the order, while new content leads to
  // none: three reports for four pushes. A mirror takes the content but not the taps.
  it('takes taps only where it sounds, and says there what it then plays', () => {
    const reporter = open();
    const mirror = open('mirror');
    for (const { push } of [reporter, mirror]) {
      push('playback:song-strip-tap', { itemId: 'item' });
      push('playback:song-pad-tap', {});
      push('playback:song-pad-release', {});
      push('playback:song-content', { slide: song });
    }
    expect(reporter.asked()).toEqual([
      'song.tapStrip item',
      'song.tapPad ',
      'song.releasePad {}',
      'song.applyContent a',
    ]);
    expect(mirror.asked()).toEqual(['song.applyContent a']);
    const order = { items: [{ id: 'item', sectionId: 'verse' }], origins: {}, occupancyId: '1' };
    expect(reporter.sent).toEqual(Array(3).fill(['playback:song-order', order]));
    expect(mirror.sent).toEqual([]);
  });

  // Either role takes the order from the state when it joins. Later a mirror goes on following it,
  // while the reporter, which takes the taps and tells the order, isn't given it again. The first
  // `asked` empties the list, so the last line judges the second state alone.
  it.each(['reporter', 'mirror'] as const)('hears of its order when it has missed the taps: a %s', async (role) => {
    const { tell, ready, asked } = open(role);
    tell({ currentSlide: song, songOrder });
    ready();
    await settle();
    const order = 'song.setOrder a {"items":[],"origins":{}}';
    expect(asked().filter((line) => line === order).length).toBeGreaterThan(0);
    tell({ currentSlide: song, songOrder });
    expect(asked().includes(order)).toBe(role === 'mirror');
  });

  // A mirror that is told of a count-in while its song runs loads the slide again, once, though
  // the state comes twice. With a media time of 3 it plays on, as the reporter does. `show` has
  // dropped the first load, so `loads` counts later ones.
  it.each([
    ['a mirror', 'mirror', null, 1],
    ['a mirror of one that is heard', 'mirror', 3, 0],
    ['the window that is heard', 'reporter', null, 0],
  ] as const)('begins anew where it ran ahead of a late count: in %s', async (_, role, mediaCurrentTime, loads) => {
    const { show, tell, asked } = open(role);
    const playing = { isPlaying: true, currentSlide: song, mediaCurrentTime };
    await show(playing);
    for (const bars of [2, 2]) tell({ ...playing, songCountIn: { slideId: 'a', bars } });
    expect(asked().filter((line) => line === 'load a 7')).toHaveLength(loads);
  });
});
