/*
 * Runs the local and remote engine clients against a fake window, pushing session messages in and
 * comparing the engine calls that come out. Most cases are about a mirror, whose copy has to keep
 * in step with the room. For these, open() starts a client on a hand-driven clock, and play()
 * moves room and copy on together with a chosen gap between them. Calls and log lines are drained
 * as they are read, so each expectation covers what came since the last reading, and the order of
 * readings matters.
 */
import { describe, expect, it } from 'vitest';
import type { PlaybackPublicState } from '../../shared/playback/session-records';
import { preparedSlide } from '../../shared/testing/prepared-slide';
import { publicState } from '../../shared/testing/public-state';
import { createLocalEngineClient, type LocalEngineClientOptions } from './local-engine-client';
import { createRemoteEngineClient } from './remote-engine-client';
import { createFakeWindow, settle } from './testing/fake-window';

const keyTempo = { keyOffset: 2, playbackRate: 1.05 };
const film = preparedSlide({ id: 'film', mediaType: 'video', slideType: 'media' });

// Both roles get the same push. The reporter hands offset and rate over in one call, while the
// mirror sets the rate and passes the offset on as the lyric key.
it.each([
  ['reporter', ['applyKeyTempo 2 1.05']],
  ['mirror', ['setPlaybackRate 1.05', 'setLyricKey 2']],
] as const)('a %s takes the operator’s key and tempo as far as it is heard', (role, expected) => {
  const window = createFakeWindow('controller');
  createLocalEngineClient({ ...window, role });
  window.push('playback:key-tempo-change', keyTempo);
  expect(window.asked()).toEqual(expected);
});

it('the output takes its level and its key at once', () => {
  const window = createFakeWindow('output');
  createRemoteEngineClient(window);
  window.push('playback:volume-change', { volume: 0 });
  window.push('playback:key-tempo-change', keyTempo);
  expect(window.all()).toEqual(['setVolume 0', 'applyKeyTempo 2 1.05']);
});

describe('a mirror', () => {
  /** The room plays on by 100 ms a step, and the copy with it, as far behind as it is told to be. */
  async function open(options: Partial<LocalEngineClientOptions> = {}) {
    const window = createFakeWindow('controller');
    let nowMs = 0;
    const client = createLocalEngineClient({ ...window, role: 'mirror', now: () => nowMs, ...options });
    const { push, clock, ready, asked } = window;

    function play(seconds: number, behindSec: number, state: Partial<PlaybackPublicState> = {}) {
      // Ten steps make a second, so play(0.7, 0.3) pushes seven states. The time runs on from one
      // call to the next.
      for (let step = 0; step < seconds * 10; step += 1) {
        nowMs += 100;
        const sec = nowMs / 1000;
        // Set before the push, so that the client meets exactly this gap. A positive one means
        // that the copy is late, a negative one that it is ahead. Each step writes it afresh, so
        // neither a seek nor a trim can close it.
        clock.time = { kind: 'media', currentSec: sec - behindSec, durationSec: 600 };
        const heard = {
          currentSlide: film,
          currentTime: sec,
          mediaCurrentTime: sec,
          slideDuration: 600,
          remaining: 60,
        };
        // The case's own fields come last and win: a fixed currentTime of 3 stays put while
        // mediaCurrentTime runs on.
        push('playback:state-update', publicState({ ...heard, ...state }));
      }
      return asked();
    }

    // One state has to name the film before its loading can end. The two seconds in step that
    // follow also drain the calls of the start.
    play(0.1, 0);
    ready();
    await settle();
    play(2, 0);
    return {
      ...window,
      client,
      play,
      lines: () => window.log.lines.splice(0).map(({ name, payload }) => [name, payload]),
    };
  }

  it('runs a little faster or slower until it is in step', async () => {
    const { play, lines } = await open();
    // Starting and stopping have different limits: 0.1 starts nothing and 0.11 does, yet at 0.05
    // the trim stays on and ends at 0.03. A gap that wavers around one value thus doesn't switch
    // it back and forth.
    expect([play(3, 0.04), play(3, 0.1), lines()]).toEqual([[], [], []]);
    expect(play(1, 0.11)).toEqual(['setRateTrim 1.05']);
    expect(play(1, 0.05)).toEqual([]);
    expect(play(1, 0.03)).toEqual(['setRateTrim 1']);
    expect(play(1, -0.3)).toEqual(['setRateTrim 0.95']);
    expect(lines()).toEqual([
      ['playback.mirror.follow.nudge-start', { occupancyId: '1', gapSec: 0.11, trim: 1.05 }],
      ['playback.mirror.follow.nudge-stop', { occupancyId: '1', reason: 'closed', gapSec: 0.03 }],
      ['playback.mirror.follow.nudge-start', { occupancyId: '1', gapSec: -0.3, trim: 0.95 }],
    ]);
  });

  it('seeks when it is far off, and ever more rarely while that doesn’t help', async () => {
    const { play } = await open();
    const seeksAt: number[] = [];
    for (let sec = 0; sec < 100; sec += 1) {
      if (play(1, 1.2).some((line) => line.startsWith('seek'))) seeksAt.push(sec);
    }
    // Dropping the first seek shifts the index by one, so seeksAt[at] is the seek before sec.
    const waits = seeksAt.slice(1).map((sec, at) => sec - (seeksAt[at] ?? 0));
    // The wait doubles from 4 seconds and is held at 30. These five waits add up to 88 seconds, so
    // a sixth doesn't fit into the 100.
    expect(waits).toEqual([4, 8, 16, 30, 30]);
  });

  it.each([
    ['the slide has a second left', { remaining: 0.9 }],
    ['nothing is heard', { mediaCurrentTime: null }],
    ['the slide loops', { currentSlide: { ...film, loop: true } }],
    ['a crossfade runs', { transitionState: 'transitioning' }],
    ['the room’s clock stands still', { currentTime: 3 }],
  ] as const)('is left alone while %s', async (_, state) => {
    const { play } = await open();
    play(1, 0.3);
    // The second before has set a trim, which must be taken back once and then not be touched
    // again.
    expect(play(0.7, 0.3, state)).toEqual(['setRateTrim 1']);
    expect(play(3, 0.3, state)).toEqual([]);
  });

  it('settles for a second after a seek, and waits out a fade', async () => {
    const { push, play, asked } = await open();
    play(1, 0.3);
    push('playback:seek', { time: 5 });
    expect(asked()).toEqual(['seek 5', 'setRateTrim 1']);
    // The gap is still 0.3, but the first second after the seek passes without a trim.
    expect([play(1, 0.3), play(1, 0.3)]).toEqual([[], ['setRateTrim 1.05']]);
    push('playback:pause-fade-start', { duration: 5 });
    asked();
    expect(play(3, 0.3)).toEqual([]);
    push('playback:pause-fade-cancel', {});
    asked();
    expect(play(2, 0.3)).toEqual(['setRateTrim 1.05']);
  });

  it('is left alone while its window is hidden, and tells the log in the end what it took', async () => {
    const { client, play, lines } = await open();
    play(1, 0.3);
    client.suspendFollow();
    expect(play(3, 0.3)).toEqual(['setRateTrim 1']);
    client.resumeFollow();
    expect(play(3, 0.3)).toEqual(['setRateTrim 1.05']);
    lines();
    client.dispose();
    expect(lines()).toEqual([
      ['playback.mirror.follow.summary', { occupancyId: '1', seeks: 0, nudges: 2, maxGapSec: 0.3 }],
    ]);
    expect(play(1, 0)).toEqual([]);
  });

  it('writes no more than twelve lines a slide', async () => {
    const { play, lines } = await open();
    for (let time = 0; time < 10; time += 1) {
      play(1, 0.3);
      play(1, 0);
    }
    // Ten rounds start and stop a nudge each, which would make 20 lines. The count goes on past
    // the limit: the summary, written when the occupancy changes, still tells of all 10 nudges.
    expect(lines()).toHaveLength(12);
    play(1, 0, { occupancyId: 2 });
    expect(lines()).toEqual([['playback.mirror.follow.summary', expect.objectContaining({ nudges: 10 })]]);
  });

  it('whose stage stands still isn’t followed', async () => {
    const { play } = await open({ followOutput: false });
    expect(play(3, 5)).toEqual([]);
  });
});
