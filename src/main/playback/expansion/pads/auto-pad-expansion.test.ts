/*
 * Checks how a connector that asks for a pad becomes music between two slides: which keys sound,
 * for how long, and how each part fades into the next. padsIn builds the step over a chosen set of
 * pad keys, and its queue and logged helpers shorten the outcome so that a table can compare it.
 * Later tests look at what the table leaves out: the pads' picture, text and level, slideshows,
 * and the pad that a song itself carries.
 */
import { expect, it } from 'vitest';
import { noGroupVisual } from '../../../../shared/playback/blank-slide';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { createRecordingLog } from '../../../../shared/testing/recording-log';
import { namedFile } from '../../testing/preparation';
import { connector, film, songSlide, still } from '../../testing/slides';
import { createAutoPadExpansion } from './auto-pad-expansion';

function padsIn(...keys: string[]) {
  const log = createRecordingLog();
  // 'hall' has a file on disk and can be a backdrop; 'coming' is still downloading and can't.
  const files = new Map([
    ['hall', namedFile({ fileId: 'hall', localPath: '/hall.jpg', previewImagePath: '/hall small.jpg' })],
    ['coming', namedFile({ fileId: 'coming', status: 'downloading' })],
  ]);
  let bridges = 0;
  const step = createAutoPadExpansion({
    pads: {
      getAvailablePadKeys: () => keys,
      // Only the keys handed to padsIn have a pad, which is how the cases make one missing.
      getPadByKey: (key) =>
        keys.includes(key)
          ? { fileId: `pad-${key}`, localPath: `/pads/${key}.mp3`, previewImagePath: null, extension: null }
          : null,
    },
    filesOf: () => files,
    keptCopy: () => null,
    // The two gains tell the purposes apart. The 1.5 lies above full volume on purpose: a pad must
    // come out at 1.
    padGain: (purpose) => (purpose === 'talk' ? 0.25 : 1.5),
    // Counts up, so that each id asked for differs from the last.
    mintId: () => `${++bridges}`,
    log,
  });
  return {
    ...step,
    /** The queue in short: each slide's id, how long a pad sounds, and how it is left. */
    queue: (...slides: PreparedSlide[]) =>
      step.expand(slides).map(({ id, isPseudo, frameDuration, transition }) => {
        const exit = transition && [transition.overlapDuration, transition.fadeInDuration];
        // The third part of a pad's id is its key, which makes a row such as G, 15, [5, 5]; a
        // stored slide shows only its id and exit.
        return isPseudo ? [id.split('_')[2], frameDuration, exit] : [id, exit];
      }),
    // Takes the lines out of the log, so a second call gives only what was logged since.
    logged: () => log.lines.splice(0).map(({ name, payload }) => [name.replace('playback.auto-pad.', ''), payload]),
  };
}

/**
 * A string is stored as it stands, so a case can hand over settings that are no object; null
 * stores none. The empty object leaves every choice to the defaults, which hold the pad.
 */
const bridged = (settings: object | string | null = {}) =>
  connector({
    type: 'auto_pad',
    autoPadConfig: settings === null || typeof settings === 'string' ? settings : JSON.stringify(settings),
  });
const keyed = (id: string, musicKey: string | null, settings: object | string | null = {}) =>
  film(id, { musicKey, transition: bridged(settings) });
const plain = (id: string, musicKey: string | null) => film(id, { musicKey });

// A length of null is a pad that holds. Two timed pads share their overlap, so their lengths add
// up to more than the time asked for: 17.5 + 17.5 - 5 is 30, and 5.835 + 5.835 - 1.67 is 10. Em
// and G share one pad, as G is the relative major of Em. The last pad usually leaves with a
// fade-in of 0, so the next slide starts at full level. A timed pad before a picture without music
// holds instead, and that is logged.
it.each<[string, PreparedSlide[], unknown[], unknown[]]>([
  [
    'two keys, held',
    [keyed('one', 'G'), plain('two', 'C')],
    [
      ['one', [5, 5]],
      ['G', 15, [5, 5]],
      ['C', null, [5, 0]],
    ],
    [],
  ],
  [
    'two keys for 30 seconds',
    [keyed('one', 'G', { mode: 'timed' }), plain('two', 'C')],
    [
      ['one', [5, 5]],
      ['G', 17.5, [5, 5]],
      ['C', 17.5, [5, 0]],
    ],
    [],
  ],
  [
    'two keys for 10 seconds',
    [keyed('one', 'G', { mode: 'timed', totalTime: 10 }), plain('two', 'C')],
    [
      ['one', [1.67, 1.67]],
      ['G', 5.835, [1.67, 1.67]],
      ['C', 5.835, [1.67, 0]],
    ],
    [],
  ],
  [
    'one key, held',
    [keyed('one', 'G'), plain('two', 'G')],
    [
      ['one', [5, 5]],
      ['G', null, [5, 0]],
    ],
    [],
  ],
  [
    'one key for a time',
    [keyed('one', 'Em', { mode: 'timed', totalTime: 40 }), plain('two', 'G')],
    [
      ['one', [5, 5]],
      ['G', 40, [5, 0]],
    ],
    [],
  ],
  [
    'a picture next',
    [keyed('one', 'G', { mode: 'timed' }), still('two', { musicKey: 'C' })],
    [
      ['one', [5, 5]],
      ['G', null, [5, 0]],
    ],
    [['keyless-next-hold', { key: 'G', mode: 'timed' }]],
  ],
  [
    'a picture before',
    [still('one', { transition: bridged() }), plain('two', 'C')],
    [
      ['one', [5, 5]],
      ['C', null, [5, 0]],
    ],
    [],
  ],
  [
    'nothing after it',
    [keyed('one', 'G', { mode: 'timed', totalTime: 20 })],
    [
      ['one', [5, 5]],
      ['G', 20, [5, 0]],
    ],
    [],
  ],
  [
    'no pad for the next',
    [keyed('one', 'G'), plain('two', 'B')],
    [
      ['one', [5, 5]],
      ['G', 15, [5, 5]],
    ],
    [['unresolved-incoming-key', { key: 'B', bridgedWith: 'G' }]],
  ],
  ['no pad for the first', [keyed('one', 'B'), plain('two', 'G')], [['one', null]], [['no-pad-cut', { key: 'B' }]]],
  ['no keys at all', [keyed('one', null), plain('two', null)], [['one', null]], [['no-keys-cut', {}]]],
  ['no settings', [keyed('one', 'G', null), plain('two', 'C')], [['one', null]], []],
  [
    'a list for settings',
    [keyed('one', 'G', '[]'), plain('two', 'G')],
    [
      ['one', [5, 5]],
      ['G', null, [5, 0]],
    ],
    [],
  ],
  ['null for settings', [keyed('one', 'G', 'null'), plain('two', 'C')], [['one', null]], []],
])('bridges %s', (_case, slides, queue, logged) => {
  const pads = padsIn('C', 'G');
  // The rows list only the first slide and its pads; the slides behind them must come through with
  // no exit.
  const rest = slides.slice(1).map(({ id }) => [id, null]);
  expect(pads.queue(...slides)).toEqual([...queue, ...rest]);
  expect(pads.logged()).toEqual(logged);
});

it('cuts where the settings do not read, and says so', () => {
  const pads = padsIn('G');
  expect(pads.queue(keyed('one', 'G', ''))).toEqual([['one', null]]);
  // The parser's wording may differ, so only the presence of a reason is checked.
  expect(pads.logged()).toMatchObject([['config-unreadable', { reason: expect.any(String) }]]);
  // Settings that don't read, or none, give null here and don't throw.
  expect([pads.runtimeBridgeEntry('no'), pads.runtimeBridgeEntry(null)]).toEqual([null, null]);
  expect(pads.runtimeBridgeEntry(pads.runtimeBridgeConfig())).toMatchObject({ type: 'crossfade', overlapDuration: 5 });
});

it('plays the pads of one bridge over one picture, at the level of what they are for', () => {
  const pads = padsIn('C', 'G');
  const settings = {
    mode: 'timed',
    purpose: 'talk',
    background: { type: 'image', file_id: 'hall', image_fit: 'contain' },
    text_content: 'Welcome',
  };
  const stored = JSON.stringify(settings);
  // The settings move word for word from autoPadConfig to entersPadConfig, so the rewritten exit
  // still says what it enters but no longer asks for a pad.
  const [first, one, two] = pads.expand([keyed('one', 'G', stored), plain('two', 'C')]);
  expect(first?.transition).toMatchObject({ entersPadConfig: stored, autoPadConfig: null });
  // Local paths become file addresses, with the space written as %20.
  const backdrop = {
    kind: 'image',
    fit: 'contain',
    mediaUrl: 'file:///hall.jpg',
    thumbnailUrl: 'file:///hall%20small.jpg',
  };
  const shared = { volume: 0.25, padPurpose: 'talk', audioBackdrop: backdrop, textContent: 'Welcome', loop: true };
  expect([one, two]).toMatchObject([
    { ...shared, title: 'Talk pad G', mediaUrl: 'file:///pads/G.mp3', extension: 'mp3', accessType: 'stock' },
    { ...shared, title: 'Talk pad C' },
  ]);
  // One background group over both pads keeps the picture the same across the change of key, while
  // each pad stays a slide with its own id.
  expect(one?.sharedBackgroundGroup).toBe(two?.sharedBackgroundGroup);
  expect(one?.id).not.toBe(two?.id);

  // A backdrop that isn't on disk is left out and the pad still plays. The gain of 1.5 for this
  // purpose is held to a volume of 1.
  const absent = { background: { type: 'video', file_id: 'coming' }, purpose: 'link' };
  expect(pads.expand([keyed('one', 'G', absent)])[1]).toMatchObject({ audioBackdrop: null, volume: 1 });
  const colour = { background: { type: 'color', color: '#102030' } };
  // A plain colour needs no file, so there is neither a backdrop nor a group to share.
  expect(pads.expand([keyed('one', 'G', colour)])[1]).toMatchObject({
    backgroundColor: '#102030',
    audioBackdrop: null,
    sharedBackgroundGroup: null,
  });
});

it('leaves the way out of a slideshow with a package for the moment that the operator takes it', () => {
  const bed = { source: 'stock_pool', pool: { theme: 'warm', piano: true, christmas: false }, mediaUrl: null } as const;
  const audio = { ...bed, tracks: [], title: '', artworkImage: null, volume: 1, crossfadeSeconds: 0 };
  const groupBackground = { visual: noGroupVisual, audio };
  // Without the package this would be the case of a picture before a keyed slide, which gets a pad
  // in C. Here the last slide comes back unchanged, its request for a pad still on it, and only
  // the next slide follows.
  const last = still('last', { isGroupChild: true, groupId: 'show', groupBackground, transition: bridged() });
  const [slide, ...rest] = padsIn('C').expand([last, plain('two', 'C')]);
  expect([slide, rest.length]).toEqual([last, 1]);
});

it('gives a song the pad in the key that it sounds in', () => {
  const pads = padsIn('A', 'C');
  const padOf = (changes: object) => {
    const { padUrl, padKey, padLevel } = pads.expand([songSlide(changes)])[0]?.song ?? {};
    return [padUrl, padKey, padLevel];
  };
  // G raised by two semitones sounds in A, so the pad is in A. Am takes the pad of its relative
  // major, C. D is a key without a pad here, so the key stays and the address is null; H is not
  // read as a key, so both are null. The level is the gain for talk.
  expect(padOf({ musicKey: 'G', keyOffset: 2 })).toEqual(['file:///pads/A.mp3', 'A', 0.25]);
  expect(padOf({ musicKey: 'Am' })).toEqual(['file:///pads/C.mp3', 'C', 0.25]);
  expect(padOf({ musicKey: 'D' })).toEqual([null, 'D', 0.25]);
  expect(padOf({ musicKey: 'H' })).toEqual([null, null, 0.25]);
  // Only A has a pad among these; a slide without a key is never covered.
  expect(['G', 'A', null].map((musicKey) => pads.padCoversSlide?.(plain('one', musicKey)))).toEqual([
    false,
    true,
    false,
  ]);
});

it('lets the pad rise under the last chord of a song', () => {
  // The song's last chord gives the pad its lead, measured in playing time: 4 seconds at normal
  // speed become 4 / 1.1, or 3.64, when the song runs faster.
  const ending = (playbackRate: number) => {
    const song = songSlide({ musicKey: 'G', playbackRate, transition: bridged({ mode: 'timed', totalTime: 10 }) });
    return padsIn('G').expand([song])[0]?.transition;
  };
  // The verse runs out over two bars of two seconds.
  expect(ending(1)).toMatchObject({ overlapDuration: 1.67, naturalEndLeadSec: 4 });
  expect(ending(1.1)?.naturalEndLeadSec).toBe(3.64);
  // A held pad gets no lead at all; the property must be absent, not null.
  const held = songSlide({ musicKey: 'G', transition: bridged() });
  expect(padsIn('G').expand([held])[0]?.transition).not.toHaveProperty('naturalEndLeadSec');
});
