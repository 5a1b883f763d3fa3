/*
 * Checks how arranged items become one time line and how a moment in it is found. `planOf` builds
 * plans over the shared full-band song, and the expected figures come from that song's section
 * times and the recording end passed in. The first group covers laying out the entries and the
 * run-out after the last one; the second looks up moments in a finished plan, including moments
 * outside its bounds.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { barLineSec, endingSec, plan, pointInItem, position } from './song-plan';

/** Items named after the section they play, `section.2` being its second placing. */
function planOf(items: string, recordingEndSec: number | null = 54) {
  // Splitting an empty text gives one empty id, so the filter is what makes `planOf('')` a plan of
  // no items.
  const ids = items.split(' ').filter((id) => id !== '');
  return plan(
    fullBandSong,
    ids.map((id) => ({ id, sectionId: id.split('.')[0] ?? '' })),
    recordingEndSec,
  );
}

describe('a plan', () => {
  it('lays the items end to end, leaving out a section the song lacks', () => {
    const { entries, durationSec, runOutSec } = planOf('chorus gone verse-1 chorus.2 end');
    expect(entries).toEqual([
      { itemId: 'chorus', sectionId: 'chorus', recordingStartSec: 30, planStartSec: 0, durationSec: 10 },
      { itemId: 'verse-1', sectionId: 'verse-1', recordingStartSec: 10, planStartSec: 10, durationSec: 20 },
      { itemId: 'chorus.2', sectionId: 'chorus', recordingStartSec: 30, planStartSec: 30, durationSec: 10 },
      { itemId: 'end', sectionId: 'end', recordingStartSec: 44, planStartSec: 40, durationSec: 10 },
    ]);
    expect([durationSec, runOutSec]).toEqual([50, 0]);
  });

  // The run-out is two bars, 4 s here, cut off where the recording ends. The tag reaches its bar
  // line at 44, so an end at 45.5 leaves 1.5. With the length unknown, the latest section end
  // stands in for it: nothing is left after the tag, while verse-1 ends at 30 and still gets its 4
  // s.
  it.each<[items: string, recordingEndSec: number | null, runOutSec: number, endingSec: number]>([
    ['verse-1 tag', 54, 4, 4],
    ['verse-1 tag', 45.5, 1.5, 1.5],
    ['verse-1 tag', null, 0, 0],
    ['tag verse-1', null, 4, 4],
    ['verse-1 end', 54, 0, 10],
    ['verse-1 end', null, 0, 0],
    ['gone', 54, 0, 0],
  ])('of %j in a recording of %s s runs out for %s s', (items, recordingEndSec, runOutSec, ending) => {
    const made = planOf(items, recordingEndSec);
    expect(made.runOutSec).toBe(runOutSec);
    expect(endingSec(fullBandSong, made)).toBe(ending);
    expect(barLineSec(made)).toBe(made.entries.reduce((sum, { durationSec }) => sum + durationSec, 0));
  });

  // The bar is found by nearness: counting from the bar that contains 44.200 would start one bar
  // early and stop at 46.2004.
  it('runs out to a downbeat, also when the last section ends beside one', () => {
    const slowed = { ...fullBandSong, tempoChanges: [{ bar: 22, beatMs: [500, 500, 500, 700.4] }] };
    // The tag's bar line is rounded to 44.200, the downbeat two bars on lies at 48.2004.
    expect(plan(slowed, [{ id: 'a', sectionId: 'tag' }], 60).runOutSec).toBeCloseTo(4.0004, 9);
  });
});

describe('a moment', () => {
  // The entries start at 0, 20 and 30, and the run-out stretches the last one from 40 to 44.
  const song = planOf('verse-1 chorus chorus.2');
  it.each([
    [-5, 0, 0, 10],
    [19.5, 19.5, 0, 29.5],
    [20, 20, 1, 30],
    [33, 33, 2, 33],
    [42, 42, 2, 42],
    [99, 44, 2, 44],
  ])('%s s into the plan is held at %s s, in item %s', (asked, planSec, itemIndex, recordingSec) =>
    expect(position(song, asked)).toMatchObject({ planSec, planDurationSec: 44, itemIndex, recordingSec }),
  );

  // Without a recording length an End lasts 0 s, so both Ends and the chorus start at 20, and the
  // chorus is the last entry to do so.
  it('on the border of items without length belongs to the last of them', () => {
    expect(position(planOf('verse-1 end end.2 chorus end.3 end.4', null), 20).itemIndex).toBe(3);
  });

  it('of an empty plan is its zero', () => {
    const nowhere = { planSec: 0, planDurationSec: 0, itemIndex: 0, sectionId: '', recordingSec: 0 };
    expect(position(planOf(''), 7)).toEqual(nowhere);
  });

  it('in an item is held to its reach', () => {
    expect([-1, 3, 99].map((offset) => pointInItem(song, 1, offset))).toEqual([20, 23, 30]);
    expect(pointInItem(song, 2, 99)).toBe(44);
  });
});
