/*
 * Tests how a plan of a song becomes steps for the band and the vocals. Small hand-made songs go
 * through one helper that builds song, plan and options, and their steps are turned into short
 * texts, so that a table row can state exact frames. Random songs then check what has to hold for
 * any order and start: both lists are equally long, the band's plain segments lie where the plan
 * puts them, and a schedule asked for again halfway sings on like the first. The tables reckon
 * with 48000 frames a second, where a beat is 24000 frames and an edge 256.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { barLineSec, plan, position } from '../../../shared/songs/plan/song-plan';
import type { PadEnvelope } from '../pads/envelope';
import { pieceAudio } from '../pieces/piece-audio';
import { totalFrames, zip } from '../pieces/piece-list';
import { EDGE_FRAMES, endFrame, type StemStep } from '../pieces/stem-piece';
import { numberedStem } from '../testing/numbered-stem';
import { pieceText } from '../testing/piece-text';
import { type RandomSong, randomSong } from '../testing/random-songs';
import { songOf, type TestSection } from '../testing/test-song';
import { layOut } from './lay-out';
import { SECTION_JOIN } from './recorded-song';
import type { ScheduleOptions } from './schedule-options';
import { NOTHING, stemSchedule } from './stem-schedule';

/**
 * Its 1.5 s are 72000 frames, laid over the end of the item before the pad: an item that ends at
 * 672000 starts to fall at 600000. Where the vocals ramp out over the last 720 frames, the band's
 * fall is told in two steps, split at 671280 or 1.485 s.
 */
const fall: PadEnvelope = { kind: 'down', sec: 1.5, db: -19, closeSec: 0.015 };
/**
 * Its two seconds are 96000 frames: music led back in at 288000 has risen by 384000.
 */
const rise: PadEnvelope = { kind: 'up', sec: 2, db: -9, openSec: 0.005 };

/** Sections of two bars, 192000 frames: Start lasts to 96000, the first of them to 288000, and so on. */
const silent: TestSection = { bars: 2, pickupBeats: 0, sung: false, lastWordSec: 0, tailSec: 0 };
/**
 * The tail counts in seconds from the section's end, below 0 for before it. With 1, the first
 * section's note dies at 336000, 48000 frames past the bar line at 288000; with -1 nothing of it
 * is left to sound over the next item.
 */
const sung: TestSection = { ...silent, sung: true, lastWordSec: -1, tailSec: -1 };

type Step = string | [band: string, vocals: string];

/** What plays of an order of the sections, counted from 0. */
function scheduled(
  sections: TestSection[],
  order: readonly (number | 'end')[],
  options: Partial<ScheduleOptions> = {},
) {
  const song = songOf(sections);
  // The last section is End, which gets five seconds. After four sections it starts at 864000, so
  // the recording stops 240000 frames later, at 1104000.
  const endSec = (song.sections.at(-1)?.startSec ?? 0) + 5;
  // The id comes from the place in the order and not from the section, so that one section can be
  // played several times, as in the order 1, 1, 1.
  const items = order.map((section, index) => ({
    id: `item-${index}`,
    sectionId: section === 'end' ? section : `part-${section}`,
  }));
  // The row's options are spread last, so they win over these defaults, the start at 0 included.
  return stemSchedule(song, plan(song, items, endSec), {
    fromPlanSec: 0,
    sampleRate: 48_000,
    fileLength: endSec * 48_000,
    join: SECTION_JOIN,
    ...options,
  });
}

function told({ band, vocals }: StemStep): Step {
  // Texts are compared, not objects: two pieces that read the same count as one, and a pair in a
  // row means that band and vocals differ.
  const [played, heard] = [pieceText(band), pieceText(vocals)];
  return played === heard ? played : [played, heard];
}

describe('a song', () => {
  // A join of 30 ms is 1440 frames, 720 on either side of both bar lines: leaving at 288000 for
  // 480000 gives 287280-288720 with 479280-480720. The cut in the second row comes from starting
  // 976 frames before the bar line, at 287024. The first rise then ends at 287280, just where the
  // join would begin, and a join after a fresh start must begin later than that.
  it.each<[string, TestSection[], order: (number | 'end')[], Partial<ScheduleOptions>, Step[]]>([
    [
      'crosses at a jump, plays on where it was recorded on, and fades with its End',
      [silent, silent, silent, silent],
      [0, 2, 3, 'end'],
      {},
      [
        'rise 96000-96256',
        '96256-287280',
        'join 287280-288720 with 479280-480720',
        '480720-672000',
        '672000-864000',
        '864000-1080000',
        'fall 1080000-1104000',
      ],
    ],
    [
      'cuts where there is no room for a join',
      [silent, silent, silent],
      [0, 2],
      { fromPlanSec: 4 - 976 / 48_000 },
      [
        'rise 287024-287280',
        '287280-288000',
        '480000-671744',
        ['671744-672000', 'ramp 671744-672000 from 0 to 1'],
        ['down 672000-864000 from 0 s to 4 s', 'silence 192000'],
      ],
    ],
    [
      'sings the pickup of the next section under the last beats of the band',
      [{ ...sung, tailSec: -3 }, silent, { ...sung, pickupBeats: 4 }],
      [0, 2],
      { stopAfter: 1 },
      [
        'rise 96000-96256',
        '96256-191744',
        ['191744-192000', 'fall 191744-192000'],
        ['192000-192256', 'rise 384000-384256'],
        ['192256-287280', '384256-479280'],
        ['join 287280-288720 with 479280-480720', '479280-480720'],
        '480720-671744',
        ['fall 671744-672000', 'ramp 671744-672000 from 0 to 1'],
      ],
    ],
    [
      'leaves out what is sung there for the section recorded next',
      [{ ...sung, tailSec: -3 }, { ...sung, pickupBeats: 4 }, silent],
      [0, 2],
      { stopAfter: 1 },
      [
        'rise 96000-96256',
        '96256-191744',
        ['191744-192000', 'fall 191744-192000'],
        ['192000-287280', 'silence 95280'],
        ['join 287280-288720 with 479280-480720', '479280-480720'],
        '480720-671744',
        ['fall 671744-672000', 'ramp 671744-672000 from 0 to 1'],
      ],
    ],
    [
      'lets a held note die over what nobody sings',
      [{ ...sung, tailSec: 1 }, silent, silent],
      [0, 2],
      { stopAfter: 1, intoPad: fall },
      [
        'rise 96000-96256',
        '96256-287280',
        ['join 287280-288720 with 479280-480720', 'note 287280-288720 from 0 to 0.03 over 479280-480720'],
        ['480720-528000', 'note 288720-336000 from 0.03 to 1 over 480720-528000'],
        '528000-600000',
        ['down 600000-671280 from 0 s to 1.485 s', '600000-671280'],
        ['down 671280-672000 from 1.485 s to 1.5 s', 'ramp 671280-672000 from 0 to 1'],
      ],
    ],
    [
      'takes a held note away a while after the next singing begins',
      [{ ...sung, tailSec: 3 }, silent, sung],
      [0, 2],
      {},
      [
        'rise 96000-96256',
        '96256-287280',
        ['join 287280-288720 with 479280-480720', 'note 287280-288720 from 0 to 0 over 479280-480720'],
        ['480720-499200', 'note 288720-307200 from 0 to 0 over 480720-499200'],
        ['499200-525600', 'note 307200-333600 from 0 to 1 over 499200-525600'],
        '525600-671744',
      ],
    ],
    [
      'takes words away at once',
      [{ ...sung, lastWordSec: 1, tailSec: 3 }, silent, sung],
      [0, 2],
      {},
      [
        'rise 96000-96256',
        '96256-287280',
        ['join 287280-288720 with 479280-480720', 'note 287280-288720 from 0 to 0.667 over 479280-480720'],
        ['480720-481440', 'note 288720-289440 from 0.667 to 1 over 480720-481440'],
        '481440-671744',
      ],
    ],
    [
      'holds a note on over a whole section, and has it fall from where the next one is joined',
      [
        { ...sung, bars: 1, tailSec: 1.6 },
        { ...sung, bars: 1, tailSec: 3 },
      ],
      [1, 1, 1],
      { fromPlanSec: 1.9 },
      [
        'rise 283200-283456',
        '283456-287280',
        ['join 287280-288720 with 191280-192720', 'note 287280-288720 from 0 to 0 over silence'],
        ['192720-268800', 'note 288720-364800 from 0 to 0 over silence'],
        ['268800-269056', 'note 364800-365056 from 0 to 0 over 268800-269056'],
        ['269056-287280', 'note 365056-383280 from 0 to 0 over 269056-287280'],
        ['join 287280-288720 with 191280-192720', 'note 383280-384720 from 0 to 0.053 over silence'],
        ['192720-218400', 'note 384720-410400 from 0.053 to 1 over silence'],
        ['218400-268800', 'silence 50400'],
      ],
    ],
    [
      'hushes the note of a section that it never played',
      [silent, { ...sung, tailSec: 1.5 }, silent],
      [0, 2],
      {},
      [
        'rise 96000-96256',
        '96256-287280',
        ['join 287280-288720 with 479280-480720', 'ramp 287280-288720 from 0 to 1'],
        ['480720-552000', 'silence 71280'],
        ['552000-552256', 'ramp 552000-552256 from 1 to 0'],
        '552256-671744',
      ],
    ],
    [
      'comes back from a pad on the way into the next section',
      [silent, { ...sung, pickupBeats: 2 }, { ...sung, pickupBeats: 4 }],
      [0, 2],
      { leadIn: { rise, begunSec: 0, recordedRun: true } },
      [
        ['up 288000-384000 from 0 s to 2 s', 'silence 96000'],
        ['384000-384256', 'rise 384000-384256'],
        '384256-480000',
        '480000-671744',
      ],
    ],
    [
      'fades past its last bar line, over a note that dies',
      [{ ...sung, tailSec: 1.5 }, silent],
      [0],
      {},
      [
        'rise 96000-96256',
        '96256-288000',
        ['down 288000-360000 from 0 s to 1.5 s', 'note 288000-360000 from 0 to 1 over silence'],
        ['down 360000-480000 from 1.5 s to 4 s', 'silence 120000'],
      ],
    ],
    [
      'starts inside that fade as it stands',
      [{ ...sung, tailSec: 1.5 }, silent],
      [0],
      { fromPlanSec: 5 },
      [['down 336000-480000 from 1 s to 4 s', 'silence 144000']],
    ],
    [
      'opens with what is sung before it, and no second rise',
      [{ ...sung, pickupBeats: 1 }, silent],
      [0],
      { fromPlanSec: -0.5 },
      [
        ['silence 256', 'rise 72000-72256'],
        ['silence 23744', '72256-96000'],
        ['rise 96000-96256', '96000-96256'],
        '96256-287744',
      ],
    ],
  ])('%s', (_what, sections, order, options, steps) => {
    const { steps: played, ringOut } = scheduled(sections, order, options);
    // A row gives only the opening steps and may leave out the rest; a schedule with fewer steps
    // than the row still fails.
    expect(played.map(told).slice(0, steps.length)).toEqual(steps);
    expect(ringOut).toEqual([]);
  });

  // The fall covers the last 72000 frames, from 216000 on. A note that rings keeps the vocals
  // whole up to the bar line and goes on in the ring-out. A pickup of four beats would begin at
  // 192000, before the fall, so the vocals are silent for all of the last step.
  it.each<[string, TestSection, TestSection, last: Step, ring: string[]]>([
    ['rings on', { ...sung, tailSec: 1.5 }, silent, '216000-288000', ['note 288000-360000 from 0 to 1 over silence']],
    ['makes room for singing at once', { ...sung, tailSec: 6 }, sung, 'ramp 287280-288000 from 0 to 1', []],
    ['is over', sung, silent, 'ramp 287280-288000 from 0 to 1', []],
    ['gives way to a pickup', { ...sung, tailSec: 6 }, { ...sung, pickupBeats: 4 }, 'silence 72000', []],
  ])('falls into a pad where its last note %s', (_what, section, next, last, ring) => {
    const { steps, ringOut } = scheduled([section, next], [0, 1], { stopAfter: 0, intoPad: fall });
    // The steps fill the item's four seconds and no more: a ringing note is kept apart, since the
    // plan's clock stands still meanwhile.
    expect(steps.reduce((total, { band }) => total + band.count, 0)).toBe(192_000);
    expect(pieceText(steps.at(-1)?.vocals ?? { kind: 'silence', count: 0 })).toBe(last);
    expect(ringOut.map(({ vocals }) => pieceText(vocals))).toEqual(ring);
  });

  it('is nothing from its end on, and without an order', () => {
    // The item lasts four seconds and its run-out four more, so second 8 is the very end. The
    // check is for the same object, so a schedule that merely has empty lists would fail.
    expect(scheduled([silent], [0], { fromPlanSec: 8 })).toBe(NOTHING);
    expect(scheduled([silent], [])).toBe(NOTHING);
  });
});

describe('what the deck holds', () => {
  const sections = [silent, { ...sung, pickupBeats: 4 }, silent, { ...sung, pickupBeats: 2 }];
  // The order has to begin with section 0, for only there does plan second 0 lie at frame 96000:
  // 1.9 s is frame 187200.
  const carriedOn = (order: number[], fromPlanSec: number, queued: [after: number | null, before: number | null]) => {
    const [queuedAfter, queuedBefore] = queued.map((section) => (section === null ? null : `part-${section}`));
    return scheduled(sections, order, {
      fromPlanSec,
      continuingFrom: 96_000 + fromPlanSec * 48_000,
      queuedAfter: queuedAfter ?? null,
      queuedBefore: queuedBefore ?? null,
    }).steps.length;
  };

  // Section 1 is recorded after section 0 with a pickup of four beats, two seconds, so it begins
  // at plan second 2 of an item of four. The times tried lie just before and just after that. Once
  // it is passed, only a deck that was already heading for section 2 can carry on.
  it('leads into another next section until the vocals of either have begun', () => {
    expect(carriedOn([0, 2], 1.9, [null, 3])).toBeGreaterThan(0);
    expect(carriedOn([0, 2], 2.1, [null, 3])).toBe(0);
    expect(carriedOn([0, 2], 2.1, [null, 2])).toBeGreaterThan(0);
  });
});

describe('any order from anywhere', () => {
  // A place of 0 starts one second before the plan, in the lead; the highest, 1.1, can lie past
  // the plan's end, where nothing is left to play.
  const optionsOf = ({ plan: order, endSec }: RandomSong, at: number, sampleRate = 44_100): ScheduleOptions => ({
    fromPlanSec: order.durationSec * at - 1,
    sampleRate,
    fileLength: Math.round(endSec * sampleRate),
    join: SECTION_JOIN,
  });
  const place = fc.integer({ min: 0, max: 1100 }).map((part) => part / 1000);
  // Null for no pad, else an entry counted from 0 to 7.
  const pad = fc.option(fc.nat(7));
  const leadIn = fc.option(fc.boolean().map((recordedRun) => ({ rise, begunSec: 0, recordedRun })));

  it('gives the vocals as much as the band, in pieces that fit', () =>
    fc.assert(
      fc.property(randomSong, place, pad, leadIn, (random, at, stopAfter, back) => {
        const options = { ...optionsOf(random, at), stopAfter, intoPad: fall };
        // Asks for the layout itself, because the schedule falls back to the band's pieces for the
        // vocals when the two don't fit, which would hide the very failure looked for here. A
        // lead-in from a pad is given only to starts inside the plan, not to those that open with
        // a lead.
        const parts = layOut(
          random.song,
          random.plan,
          options.fromPlanSec < 0 ? options : { ...options, leadIn: back },
        );
        // No layout means that nothing is played from there, so there is nothing to compare.
        if (!parts) return;
        expect(totalFrames(parts.vocals)).toBe(totalFrames(parts.band));
        // Equal totals aren't enough: the pieces must also be divisible at each other's borders,
        // and null says that they are not.
        expect(zip(parts.band, parts.vocals)).not.toBeNull();
      }),
      { numRuns: 2000 },
    ));

  it('plays each moment of the plan from its own place in the recording', () =>
    fc.assert(
      fc.property(randomSong, place, (random, at) => {
        // Without a pad or a lead-in the band follows the plan throughout, which the sums below
        // rely on.
        const options = optionsOf(random, at);
        const { steps } = stemSchedule(random.song, random.plan, options);
        let planSec = options.fromPlanSec;
        for (const { band } of steps) {
          // A piece may be shorter than what frames round away.
          const withinSec = planSec + Math.min(1e-3, band.count / options.sampleRate / 2);
          // Looks slightly ahead of the clock, so that a piece at the start of an entry isn't
          // counted to the entry before it when rounding leaves the clock a little short.
          const entry = random.plan.entries.findLast(({ planStartSec }) => planStartSec <= withinSec);
          // Joins, fades and other shaped pieces aren't checked for their place, but they still
          // move the clock on below.
          if (band.kind === 'segment' && entry) {
            // An entry that starts at plan second 4 and recording second 10 should play recording
            // second 11 at plan second 5. Fewer than three frames of difference are left to
            // rounding.
            const recordedSec = entry.recordingStartSec + planSec - entry.planStartSec;
            expect(Math.abs(band.start - recordedSec * options.sampleRate)).toBeLessThan(3);
          }
          planSec += band.count / options.sampleRate;
        }
        // The band has to last to the plan's end, to within half a millisecond; a start past the
        // end has no steps and is let off.
        if (steps.length > 0) expect(planSec).toBeCloseTo(random.plan.durationSec, 3);
      }),
    ));

  it('carries on from what the deck holds as if it had never been asked again', () =>
    fc.assert(
      fc.asyncProperty(randomSong, fc.nat(30), async (random, skipped) => {
        const { song, plan: order } = random;
        // A held note is carried on into one item, and lasts up to four seconds; a rise may be left out where it begins.
        fc.pre(order.entries.every(({ durationSec }) => durationSec >= 4));
        const options = { ...optionsOf(random, 0, 8000), fromPlanSec: 0 };
        const { steps } = stemSchedule(song, order, options);
        // Holds at least one step and at most all of them. With no steps the remainder is NaN, the
        // slice comes out empty, and the run ends at the check for a last step.
        const held = steps.slice(0, 1 + (skipped % steps.length));
        const last = held.at(-1);
        const heldSec = held.reduce((total, { band }) => total + band.count, 0) / options.sampleRate;
        if (!last || heldSec < 0.1 || heldSec >= barLineSec(order) - 0.001) return;

        // The millionth of a second puts the position into the item that begins here even if the
        // sum of steps falls just short of it. At 8000 frames a second it is less than a hundredth
        // of a frame.
        const index = position(order, heldSec + 1e-6).itemIndex;
        // The names tell where the playing section stands: it is queued after the entry before it,
        // and before the entry that follows. At either end of the order there is no neighbour,
        // hence null.
        const rest = stemSchedule(song, order, {
          ...options,
          fromPlanSec: heldSec + 1e-6,
          continuingFrom: endFrame(last.band),
          queuedAfter: order.entries[index - 1]?.sectionId ?? null,
          queuedBefore: order.entries[index + 1]?.sectionId ?? null,
        });
        // Compares sound and not steps, so the second schedule may divide the same singing into
        // other pieces.
        const [carriedOn, expected] = [await sungIn(rest.steps), await sungIn(steps.slice(held.length))];
        expect(carriedOn.length).toBe(expected.length);
        // The first edge is left out, as a rise may be missing there. After it, samples may lie up
        // to 1000 apart.
        const differing = carriedOn.findIndex(
          (sample, at) => at >= EDGE_FRAMES && Math.abs(sample - (expected[at] ?? 0)) > 1000,
        );
        // When all samples agree the index is -1, both look-ups give undefined, and toEqual passes
        // over undefined fields. Otherwise the failure shows the place and both samples.
        expect({ differing, at: carriedOn[differing], not: expected[differing] }).toEqual({ differing: -1 });
      }),
      { numRuns: 100 },
    ));

  /** Some of the frames that the vocals sing. */
  async function sungIn(steps: readonly StemStep[]) {
    const stem = numberedStem();
    // Promise.all keeps the order of the steps, whichever piece is ready first.
    const sounds = await Promise.all(steps.map(({ vocals }) => pieceAudio(vocals, stem)));
    // Only the first plane of each piece is read, and a piece without one adds no length, here as
    // in the loop below, so the copies fill the array exactly.
    const whole = new Float32Array(sounds.reduce((total, [plane]) => total + (plane?.length ?? 0), 0));
    let at = 0;
    for (const [plane] of sounds) {
      whole.set(plane ?? [], at);
      at += plane?.length ?? 0;
    }
    return whole;
  }
});
