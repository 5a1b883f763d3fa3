/*
 * Runs queues of slideshow rows and children through the expansion and checks the slots that
 * replace them: their number, transitions, titles, sound and log lines. `expand` builds a fresh
 * plugin and log around one shared map of files, so a test reads only the warnings of its own
 * runs. A row must come directly before its children, so the tests pass `entry` ahead of `picture`
 * and `video`. Many expected numbers rest on the 8 seconds that a picture lasts here by default.
 * `timedSlotCount` is also called alone, with bare numbers.
 */
import { describe, expect, it } from 'vitest';
import type {
  PlayableSlide,
  PreparedSlide,
  SlideshowEntry,
  StoredGroupBackground,
} from '../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { createRecordingLog } from '../../../../shared/testing/recording-log';
import { namedFile } from '../../testing/preparation';
import { connector, film, still } from '../../testing/slides';
import { createSlideshowExpansion } from './slideshow-expansion';
import { timedSlotCount } from './slot-count';

/**
 * `sea` and `track` are on this computer, while `coming` has a row but is still downloading. The
 * id `gone`, used further down, has no row at all.
 */
const files = new Map(
  [
    namedFile({ fileId: 'sea', filename: 'sea.jpg', localPath: '/media/sea.jpg' }),
    namedFile({ fileId: 'track', filename: 'track.mp3', localPath: '/media/track.mp3', stockKey: 'G' }),
    namedFile({ fileId: 'coming', filename: 'coming.mp4', status: 'downloading' }),
  ].map((file) => [file.fileId, file]),
);

function expand(...slides: PreparedSlide[]) {
  const log = createRecordingLog();
  // `filesOf` answers the whole map whatever ids it is asked for; the expansion itself turns an id
  // that isn't in it into null.
  const { expand: run } = createSlideshowExpansion({
    filesOf: () => files,
    keptCopy: () => null,
    packageBed: () => null,
    log,
  });
  return { slides: run(slides), log, run };
}

/**
 * What stands after `...changes` wins over it: the row keeps the `slideType` by which the
 * expansion recognises it, and a background left out becomes null instead of undefined.
 */
function entry(groupId: string, changes: Partial<SlideshowEntry> = {}): SlideshowEntry {
  return {
    ...preparedSlide({ id: groupId, groupId, groupKind: 'slideshow', groupIsEntry: true }),
    loopCrossfade: 2,
    groupEndMode: 'loop',
    ...changes,
    slideType: 'group',
    groupBackground: changes.groupBackground ?? null,
  };
}

const here = { mediaUrl: 'file:///picture.jpg', isGroupChild: true };
/**
 * `changes` comes last, so a test can take the `mediaUrl` away again and make the child
 * unplayable.
 */
const picture = (groupId: string, id: string, changes: Partial<PlayableSlide> = {}) =>
  still(id, { ...here, groupId, ...changes });
const video = (groupId: string, id: string, changes: Partial<PlayableSlide> = {}) =>
  film(id, { ...here, groupId, ...changes });

/**
 * Stored backgrounds are in snake case; the resolved one that the slots carry has `fileId` and
 * `crossfadeSeconds` instead.
 */
const bed = { file_id: 'track', volume: 0.5, crossfade_seconds: 3 };
const over = (background: Partial<StoredGroupBackground>): StoredGroupBackground => ({
  visual: null,
  audio: null,
  ...background,
});
const visual = (type: string, changes: Partial<StoredGroupBackground['visual']> = {}) => ({
  type,
  color: null,
  file_id: null,
  fit: null,
  loop_crossfade_seconds: null,
  ...changes,
});
/**
 * Compares the type and the length alone, whatever else a crossfade holds.
 */
const fade = (seconds: number) => expect.objectContaining({ type: 'crossfade', overlapDuration: seconds });

// The very same array must come back, not an equal copy: the expansion returns early when it finds
// neither a row nor a child.
it('answers a list without slideshows as it is', () => {
  const slides = [still('a'), still('b')];
  expect(expand().run(slides)).toBe(slides);
});

describe('a slideshow that', () => {
  const out = connector({ overlapDuration: 5 });
  const children = ['a', 'b', 'c'].map((id) => picture('G', id));

  // The last slot has no `transition`, because from there the slideshow returns to its first
  // slide. The row's connector is on every slot as `groupExitTransition`.
  it('loops goes from slide to slide, and leaves by its exit alone', () => {
    const { slides } = expand(entry('G', { transition: out }), ...children);
    expect(slides).toMatchObject(
      ['a', 'b', 'c'].map((groupChildSourceId, number) => ({
        id: `pseudo_group_G_${number}`,
        groupChildSourceId,
        groupChildNumber: number + 1,
        groupChildCount: 3,
        groupLoop: true,
        holdUntilAdvanced: false,
        frameDuration: 8,
        transition: number < 2 ? fade(2) : null,
        groupExitTransition: out,
        groupTitle: 'Slideshow',
      })),
    );
  });

  it('plays once leaves from its last slide', () => {
    const { slides } = expand(entry('G', { transition: out, groupEndMode: 'once' }), ...children);
    expect(slides.map(({ transition, groupLoop }) => [transition, groupLoop])).toEqual([
      [fade(2), false],
      [fade(2), false],
      [out, false],
    ]);
  });

  // Two pictures of 8 s share fades of 2 s, so the filled time goes 2, 8, 14, 20 and the third
  // slot reaches the total. That slot repeats `a`, and so doesn't report it again.
  it('stops after a time begins again until then, and reports each slide once', () => {
    const timed = { groupEndMode: 'timed', groupTotalSeconds: 20 } as const;
    const reported = children.slice(0, 2).map((child) => ({ ...child, reportPlayback: true }));
    const { slides } = expand(entry('G', timed), ...reported);
    expect(slides.map((slot) => [slot.groupChildSourceId, slot.groupChildNumber, slot.reportPlayback])).toEqual([
      ['a', 1, true],
      ['b', 2, true],
      ['a', 1, false],
    ]);
    // A single picture isn't repeated to fill the time; its one slot is stretched to the 45 s.
    const [alone] = expand(entry('G', { ...timed, groupTotalSeconds: 45 }), picture('G', 'a')).slides;
    expect(alone).toMatchObject({ frameDuration: 45, holdUntilAdvanced: false });
  });

  // Each slot adds 6 s after its fade, so 7200 of them fill 43,202 s, short of the total. The
  // `requested` in the log leaves the fades out: 100,000 / 8 = 12,500.
  it('asks for more than anyone could watch is cut, and says so', () => {
    const { slides, log } = expand(entry('G', { groupEndMode: 'timed', groupTotalSeconds: 100_000 }), ...children);
    expect(slides).toHaveLength(7200);
    expect(log.lines).toMatchObject([
      { name: 'playback.slideshow.timed-total-clamped', payload: { requested: 12_500, clamped: 7200 } },
    ]);
  });

  // A single child has no neighbour to fade into, so the limited fade goes to `loopCrossfade`.
  // With a clip of 10 s, 2 stays below the half of 5, and -1 is raised to 0.
  it.each([
    [2, 2],
    [-1, 0],
  ])('loops one video holds it over its own seam, with a crossfade of %d', (stored, loopCrossfade) => {
    expect(expand(entry('G', { loopCrossfade: stored }), video('G', 'a', { endTime: 10 })).slides).toMatchObject([
      { holdUntilAdvanced: true, loop: true, loopCrossfade, frameDuration: null, groupLoop: false },
    ]);
  });

  // The shortest half decides for the whole slideshow: of 6, 4 / 2 and 8 / 2, the smallest is 2.
  it('shows a short video fades no longer than half of it', () => {
    const { slides } = expand(entry('G', { loopCrossfade: 6 }), video('G', 'a', { endTime: 4 }), picture('G', 'b'));
    expect(slides[0]?.transition).toEqual(fade(2));
  });

  // `a` has no `mediaUrl` and is filtered out. `c` belongs to `H`, which has no row here, so it is
  // neither taken into `G` nor queued by itself.
  it('has slides that are not here counts only the others', () => {
    const { slides } = expand(entry('G'), picture('G', 'a', { mediaUrl: null }), picture('G', 'b'), picture('H', 'c'));
    expect(slides).toMatchObject([{ groupChildSourceId: 'b', groupChildCount: 1 }]);
  });
});

// With a fade, the count starts from the fade and each slide adds its length less the fade: 3 + 5
// × 7 = 38 is short of 40, so an eighth slide is needed. Slides of unequal length are added in
// turn: 8, 68, 76 passes 70 at the third. A total that is null or infinite falls back to one
// round.
it.each([
  [20, [8], 0, 1, 'cycle'],
  [null, [8, 8, 8], 0, 3, 'cycle'],
  [Number.POSITIVE_INFINITY, [8, 8, 8], 0, 3, 'unusable'],
  [5, [8, 8, 8], 0, 1, 'slots'],
  [40, [8, 8], 0, 5, 'slots'],
  [40, [8, 8], 3, 8, 'slots'],
  [70, [8, 60], 0, 3, 'slots'],
])(
  'fills %f s with slides of %j s and fades of %d s: %i slides',
  (totalSeconds, seconds, fadeSec, emitCount, reason) => {
    expect(timedSlotCount({ totalSeconds, seconds, fadeSec })).toEqual({ emitCount, reason });
  },
);

describe('the background', () => {
  const played = (background: StoredGroupBackground) => {
    const { slides, log } = expand(entry('G', { groupBackground: background }), video('G', 'a'), picture('G', 'b'));
    return { slides, log, background: slides[0]?.groupBackground };
  };

  // The background is resolved once for each row, hence `toBe` between the slots. Only children
  // with a clock of their own are muted under music; the picture keeps its volume of 1.
  it('is the same under every slide, and its music silences the videos', () => {
    const { slides, background } = played(over({ visual: visual('image', { file_id: 'sea' }), audio: bed }));
    expect(background).toMatchObject({
      visual: { type: 'image', mediaUrl: 'file:///media/sea.jpg', title: 'sea.jpg' },
      audio: { fileId: 'track', title: 'track.mp3', volume: 0.5, crossfadeSeconds: 3, key: 'G' },
    });
    expect(slides[1]?.groupBackground).toBe(background);
    expect(slides.map(({ volume }) => volume)).toEqual([0, 1]);
  });

  // `over` leaves the other half null, so once the file drops out nothing remains and the whole
  // background is null. The slides still play, with one warning.
  it.each([
    ['black', over({ visual: visual('video', { file_id: 'coming' }) }), 'background-visual-unavailable'],
    ['silent', over({ audio: { file_id: 'gone' } }), 'background-audio-unavailable'],
  ])('is %s where its file is not here', (_look, stored, line) => {
    const { background, log } = played(stored);
    expect(background).toBeNull();
    expect(log.lines.map(({ name }) => name)).toEqual([`playback.slideshow.${line}`]);
  });
});

describe('a slideshow without slides', () => {
  const colour = visual('color', { color: '#1A1A2E' });

  // The order of choice is the operator's trimmed title, the music, the visual, then the default
  // title. In the last case the background resolves to nothing, yet it was configured, so the slot
  // still holds.
  it.each([
    ['its own title', ' Arrival ', over({ visual: colour }), 'Arrival'],
    [
      'its music, under a title that nobody chose',
      'Pre-Service Music',
      over({ visual: colour, audio: bed }),
      'track.mp3',
    ],
    ['its colour, without a title', null, over({ visual: colour }), 'Midnight'],
    [
      'the title that nobody chose, for want of a better',
      'Pre-Service Music',
      over({ audio: { file_id: 'gone' } }),
      'Pre-Service Music',
    ],
  ])('holds its background under %s', (_name, groupTitle, groupBackground, title) => {
    const { slides } = expand(entry('G', { groupTitle, groupBackground }));
    expect(slides).toMatchObject([
      {
        id: 'pseudo_group_G_0',
        slideType: 'background',
        groupTitle: title,
        groupIsEntry: true,
        holdUntilAdvanced: true,
        transparentBackground: true,
      },
    ]);
  });

  // No slot comes out, so the slide before must not get an entry fade either: `a` stays as it was.
  it('and without a background is left out', () => {
    const { slides, log } = expand(still('a'), entry('G'));
    expect(slides).toEqual([still('a')]);
    expect(log.lines.map(({ name }) => name)).toEqual(['playback.slideshow.no-playable-slides']);
  });
});

describe('the way into a slideshow', () => {
  // The stored 5 s are cut to 4, half of a picture's 8 s, before the way in is worked out.
  const slideshow = (groupId: string, changes: Partial<SlideshowEntry> = {}) => [
    entry(groupId, { loopCrossfade: 5, ...changes }),
    picture(groupId, `${groupId}1`),
    picture(groupId, `${groupId}2`),
  ];

  // The fade is limited a second time by the slide it starts from: 4 s against half of 6 gives 3.
  it('fades from a slide without a connector, within half of it', () => {
    expect(expand(still('a', { frameDuration: 6 }), ...slideshow('G')).slides[0]?.transition).toEqual(fade(3));
  });

  it("keeps the operator's own cut", () => {
    const cut = connector({ type: 'cut' });
    expect(expand(still('a', { transition: cut }), ...slideshow('G')).slides[0]?.transition).toBe(cut);
  });

  // An operator may leave a looping slideshow from any slide, so the fade is written to each
  // `groupExitTransition`. The last slide's `transition` stays null while it loops; played once,
  // that slide gets the fade there too.
  it('is the way out of every slide of the slideshow before', () => {
    const looping = expand(...slideshow('G'), ...slideshow('H')).slides.slice(0, 2);
    expect(looping.map(({ groupExitTransition }) => groupExitTransition)).toEqual([fade(4), fade(4)]);
    expect(looping[1]?.transition).toBeNull();
    const once = expand(...slideshow('G', { groupEndMode: 'once' }), ...slideshow('H')).slides;
    expect(once[1]?.transition).toEqual(fade(4));
  });
});
