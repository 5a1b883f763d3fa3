/*
 * Checks the live changes a song holds over its slide: how they are made, laid over the slide's
 * own settings and compared. The `with…` functions take the changes held so far and the slide's
 * own values, and keep just what differs, down to null when nothing does. `liveMix`,
 * `liveSwitched` and `liveDisplay` then put the changes back over the slide, and a generated test
 * ties both halves together.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import type { SongLive } from '../../playback/song-on-air';
import type { LyricDisplay } from '../lyrics/lyric-choices';
import { type ArrangementMix, channelOf, levelsDiffer } from '../mix/channels';
import { capoOver, NO_SONG_LIVE, withFullMixer, withGroup, withLyrics, withMaster, withMix, withStem } from './changes';
import { liveDisplay, liveMix, liveSwitched } from './over-slide';
import { sameLiveGroups, sameSongLive } from './same-live';

const asRecorded = { level: 1, muted: false, soloed: false };
/**
 * Strings, vocals and other channels missing here count as recorded: full level, neither muted nor
 * soloed.
 */
const own = {
  groups: { drums: { ...asRecorded, level: 0.8 }, bass: { ...asRecorded, muted: true } },
  stems: { kit: { ...asRecorded, level: 0.5 } },
  master: 1.2,
} satisfies ArrangementMix;
const display: LyricDisplay = { linesPerPage: 4, chords: 'inline', musiciansView: 'pages' };
/**
 * Fills in the parts a test doesn't name from `NO_SONG_LIVE`, so that an expected value is a whole
 * `SongLive`.
 */
const live = (held: Partial<SongLive>): SongLive => ({ ...NO_SONG_LIVE, ...held });

describe('a channel', () => {
  // Each change is measured against the slide's own channel, or against the recorded state if the
  // slide has none. A level 0.0005 off counts as unchanged, one 0.002 off is held. The group named
  // `constructor` guards the lookup: a plain object inherits a property of that name, which
  // mustn't be taken for a channel.
  it.each<[group: string, change: object, held: object | null]>([
    ['drums', { level: 0.8005 }, null],
    ['drums', { level: 0.802 }, { level: 0.802 }],
    ['bass', { muted: true }, null],
    ['bass', { muted: false }, { muted: false }],
    ['strings', { level: 1, soloed: false }, null],
    ['strings', { level: 0.5 }, { level: 0.5 }],
    ['constructor', { soloed: true }, { soloed: true }],
  ])('of %s changed by %j holds %j', (group, change, held) =>
    expect(withGroup(null, own, group, change)).toEqual(held && live({ groups: { [group]: held } })),
  );

  it('gathers its changes, and lets go of each that returns', () => {
    const faded = withGroup(null, own, 'drums', { level: 0.5 });
    const muted = withGroup(faded, own, 'drums', { muted: true });
    expect(muted).toEqual(live({ groups: { drums: { level: 0.5, muted: true } } }));
    // Going back to the slide's 0.8 drops the level but keeps the mute, which still differs; once
    // that is undone too, nothing is held and the result is null.
    const returned = withGroup(muted, own, 'drums', { level: 0.8 });
    expect(returned).toEqual(live({ groups: { drums: { muted: true } } }));
    expect(withGroup(returned, own, 'drums', { muted: false })).toBeNull();
  });

  it('of the last stem takes the stems with it', () => {
    const held = withStem(live({ master: 0.5 }), own, 'kit', { soloed: true });
    expect(held).toEqual(live({ master: 0.5, stems: { kit: { soloed: true } } }));
    // `toStrictEqual` also tells a missing key from one set to undefined, so emptied stems must
    // leave the same shape as if none had been changed. The master stays held.
    expect(withStem(held, own, 'kit', { soloed: false })).toStrictEqual(live({ master: 0.5 }));
  });
});

it("holds a master, a switch and a capo only off the slide's own", () => {
  // A slide without a master of its own counts as having 1.
  expect(withMaster(null, {}, 1)).toBeNull();
  expect(withMaster(live({ master: 0.7 }), own, 1.2005)).toBeNull();
  expect(withMaster(null, {}, 0.7)).toEqual(live({ master: 0.7 }));
  // The second argument is the slide's own switch and the third the wanted one. Off is a change
  // worth holding here, so false must not be treated like null.
  const off = withFullMixer(null, true, false);
  expect(off).toEqual(live({ fullMixer: false }));
  expect(withFullMixer(off, true, true)).toBeNull();
  // The chosen capo comes first, the slide's second. Capo 0 over a slide with 2 is a real choice
  // and stays 0, while null means that the slide's own applies.
  expect([capoOver(3, 3), capoOver(0, 2)]).toEqual([null, 0]);
});

it('replaces the whole lyric choice', () => {
  const choose = (held: SongLive | null, choice: Partial<SongLive['lyrics']>) =>
    withLyrics(held, display, { ...NO_SONG_LIVE.lyrics, ...choice });
  const corner = choose(null, { chords: 'corner' });
  expect(corner).toEqual(live({ lyrics: { linesPerPage: null, chords: 'corner', musiciansView: null } }));
  // The corner chords held before are gone, because this choice leaves chords at null: nothing is
  // merged from the earlier one.
  const two = choose(corner, { linesPerPage: 2 });
  expect(two).toEqual(live({ lyrics: { linesPerPage: 2, chords: null, musiciansView: null } }));
  expect(choose(two, display)).toBeNull();
});

describe('a whole mix', () => {
  // Holds something in the groups, the stems and the master, so that a part which survives a new
  // mix by mistake shows up.
  const held = live({ groups: { strings: { soloed: true } }, stems: { kit: { muted: true } }, master: 0.3 });

  it("equal to the slide's own leaves nothing", () => expect(withMix(held, own, own)).toBeNull());

  // Drums and kit are missing from the mix taken, so they must sound as recorded, and level 1 is
  // held against the slide's 0.8 and 0.5. The strings' solo held before is dropped, and a master
  // of 1.2 equals the slide's and isn't held. The full mixer switch is no part of a mix and
  // survives.
  it('decides every channel, also those it leaves out', () =>
    expect(
      withMix({ ...held, fullMixer: true }, own, {
        groups: { vocals: { ...asRecorded, muted: true } },
        stems: {},
        master: 1.2,
      }),
    ).toEqual(
      live({
        groups: { drums: { level: 1 }, bass: { muted: false }, vocals: { muted: true } },
        stems: { kit: { level: 1 } },
        fullMixer: true,
      }),
    ));
});

it('heard over any slide, a whole mix is the mix taken', () => {
  const channel = fc.record({
    level: fc.double({ min: 0, max: 1, noNaN: true }),
    muted: fc.boolean(),
    soloed: fc.boolean(),
  });
  // `__proto__` and `constructor` are ids that a careless lookup or assignment on a plain object
  // would confuse with its prototype.
  const channels = fc.dictionary(fc.constantFrom('drums', 'bass', 'constructor', '__proto__'), channel);
  const mixes = fc.record({ groups: channels, stems: channels, master: fc.double({ min: 0, max: 1, noNaN: true }) });
  fc.assert(
    fc.property(mixes, mixes, (slide, mix) => {
      // The round trip: whatever the slide's mix, laying the held changes over it must give the
      // mix that was taken.
      const heard = liveMix(slide, withMix(null, slide, mix));
      // Levels are compared with `levelsDiffer`, not for equality, since a difference too small to
      // be held leaves the slide's own level in place.
      expect(levelsDiffer(heard.master, mix.master)).toBe(false);
      for (const kind of ['groups', 'stems'] as const) {
        // Takes the ids of both mixes: a channel that only the slide has must come out as
        // recorded, and one that only the mix has must be added. Spreading copies `__proto__` as
        // an ordinary key, so that id is checked too.
        for (const id of Object.keys({ ...slide[kind], ...mix[kind] })) {
          const { level, ...switches } = channelOf(mix[kind], id);
          expect(channelOf(heard[kind], id)).toMatchObject(switches);
          expect(levelsDiffer(channelOf(heard[kind], id).level, level)).toBe(false);
        }
      }
    }),
  );
});

describe('over the slide', () => {
  const items = ['verse'];
  const arrangement = { ...own, items };

  it('lies part by part', () => {
    const changes = live({ groups: { drums: { muted: true }, strings: { level: 0.5 } }, master: 0.4, fullMixer: true });
    // A changed field replaces just that field, so the drums keep their level of 0.8 when muted.
    // Strings, which the slide lacks, start from the recorded state. The full mixer switch isn't
    // applied here but by `liveSwitched`, which in turn leaves the mix alone.
    expect(liveMix(arrangement, changes)).toEqual({
      ...arrangement,
      groups: {
        ...own.groups,
        drums: { level: 0.8, muted: true, soloed: false },
        strings: { ...asRecorded, level: 0.5 },
      },
      master: 0.4,
    });
    expect(liveSwitched(arrangement, changes)).toEqual({ ...arrangement, fullMixer: true });
    expect(liveMix(arrangement, live({ stems: { kit: { soloed: true } } })).stems).toEqual({
      kit: { level: 0.5, muted: false, soloed: true },
    });
  });

  // `toBe` asks for the very same object, not an equal copy, when the changes held don't concern
  // that function.
  it("leaves alone what it doesn't change", () => {
    const lyrics = { linesPerPage: null, chords: 'corner', musiciansView: null } as const;
    for (const changes of [null, live({ fullMixer: true, lyrics })])
      expect(liveMix(arrangement, changes)).toBe(arrangement);
    for (const changes of [null, live({ master: 0.4 })]) expect(liveSwitched(arrangement, changes)).toBe(arrangement);
    expect(liveDisplay(display, null)).toBe(display);
    // The null fields of a held lyric choice leave the slide's own in place, so the chords alone
    // change.
    expect(liveDisplay(display, live({ lyrics }))).toEqual({ ...display, chords: 'corner' });
  });
});

// The first flag is for what is heard, groups, stems and master, and the second for the whole. A
// full mixer switch therefore breaks only the second. The order of keys doesn't matter, but which
// field is held does: `muted: false` and `soloed: false` differ.
it.each<[a: SongLive | null, b: SongLive | null, heardAlike: boolean, same: boolean]>([
  [null, null, true, true],
  [null, live({ fullMixer: true }), true, false],
  [live({ fullMixer: false }), live({ fullMixer: true }), true, false],
  [live({ groups: { a: { level: 1 }, b: {} } }), live({ groups: { b: {}, a: { level: 1 } } }), true, true],
  [live({ groups: { a: { muted: false } } }), live({ groups: { a: { soloed: false } } }), false, false],
  [live({ stems: { a: { level: 1 } } }), live({ groups: { a: { level: 1 } } }), false, false],
  [live({ master: 0.5 }), null, false, false],
])('compares %j and %j', (a, b, heardAlike, same) => {
  // Both ways round, because a comparison that goes through the keys of one side alone would miss
  // a channel held only by the other.
  expect([sameLiveGroups(a, b), sameLiveGroups(b, a)]).toEqual([heardAlike, heardAlike]);
  expect([sameSongLive(a, b), sameSongLive(b, a)]).toEqual([same, same]);
});
