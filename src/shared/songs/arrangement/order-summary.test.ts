/*
 * Runs whole orders through `orderSummary` against one small song and checks its line, its rows
 * and the notes on them. Orders are written in shorthand, which `summaryOf` turns into items. The
 * song is built so that its choruses sound alike while its bridges differ, which decides whether a
 * change is counted, named or not mentioned.
 */
import { describe, expect, it } from 'vitest';
import { type OrderNote, orderSummary, type SummarySection } from './order-summary';

function section(label: string, ...words: string[]): SummarySection {
  // Replaces the first space alone, which is enough for labels of two words: "Verse 1" gives the
  // id `verse-1`, and the type is that id without its number, `verse`. "End" has no number, so its
  // id and type are both `end`.
  const id = label.toLowerCase().replace(' ', '-');
  const type = id.replace(/-\d$/, '');
  return { id, type, label, lines: words.map((text) => ({ text })) };
}

/**
 * The capitals in Chorus 2 are deliberate: words are compared in lower case, so any chorus can
 * stand for another without a change being reported. Start and End have no words and so sound like
 * nothing but themselves.
 */
const song = {
  sections: [
    section('Start'),
    section('Verse 1', 'Early one morning'),
    section('Chorus 1', 'Sing with me', 'Sing again'),
    section('Bridge 1', 'Over the river'),
    section('Chorus 2', 'SING with me', 'Sing again'),
    section('Bridge 2', 'Under the bridge'),
    section('Chorus 3', 'Sing with me', 'Sing again'),
    section('End'),
  ],
};
const RECORDED = 'V1 C1 B1 C2 B2 C3 End';
const names: Readonly<Record<string, string>> = { V: 'verse', C: 'chorus', B: 'bridge' };

/** Items named by letter and number, "*" being the pad after one; "-" marks a row left out. */
function summaryOf(order: string) {
  // Splitting an empty string gives one empty word, which would become an item of its own; without
  // it, '' is an order that plays nothing.
  const items = order.split(' ').filter((word) => word !== '');
  const { rows, line } = orderSummary(
    song,
    items.map((word) => {
      // The pattern isn't anchored at its end, so "C2*" still gives `chorus-2`. Words that don't
      // match, such as "End" or "gone*", become ids by losing the star and their capitals.
      const [, letter = '', number] = /^([VCB])(\d)/.exec(word) ?? [];
      const sectionId = number ? `${names[letter]}-${number}` : word.replace('*', '').toLowerCase();
      return { sectionId, ...(word.endsWith('*') && { padAfter: true }) };
    }),
  );
  const notes: [index: number, note: OrderNote][] = [];
  for (const row of rows) if (row.kind === 'played' && row.note) notes.push([row.index, row.note]);
  return { rows, line, notes };
}

const extra: OrderNote = { kind: 'extra' };
const moved: OrderNote = { kind: 'moved' };

// Extras in a run of the same sound share one note, at the first section played twice running: in
// "V1 C1 C3 C3 B1 …" the additions at 2 and 3 are both marked at 3, though the line names two
// places. Number words stop at four, hence "5 more".
it.each<[order: string, line: string | null, notes: [number, OrderNote][]]>([
  [RECORDED, null, []],
  ['V1 C1 B1 C1 B2 C3 End', null, []],
  ['V1 C1 B1 C2* B2 C3 End', 'Talk pad after Chorus 2', []],
  ['V1 C1 B2 C2 B2 C3 End', 'Bridge 2 instead of Bridge 1', [[2, { kind: 'insteadOf', label: 'Bridge 1' }]]],
  [
    'V1 C1* B1 C2 B2 C3 C3* C3 End',
    'Two more choruses after Chorus 3, talk pad after Chorus 1, talk pad after Chorus 3',
    [[6, extra]],
  ],
  ['End V1 C1 B1 C2 B2 C3', 'End moved to start', [[0, moved]]],
  ['V1 C1 C2 B2 C3 B1 B1 End', 'Bridge 1 moved after Chorus 3, one more bridge after Bridge 1', [[6, extra]]],
  [`${RECORDED} C3 C3 C3 C3 C3`, '5 more choruses to finish', [[8, extra]]],
  ['V1 C1 C3 C3 B1 C2 B2 C3 End', 'One more chorus after Chorus 1, one more chorus after Chorus 3', [[3, extra]]],
  [`C1 ${RECORDED}`, 'One more chorus to start', [[0, extra]]],
  ['V1 C1 V1 B1 C2 B2 C3 End', 'Verse 1 again after Chorus 1', [[2, extra]]],
  ['C1 B1 C2 B2 C3', 'Verse 1 and End left out', []],
  ['', 'Verse 1, Chorus 1, Bridge 1, Chorus 2, Bridge 2, Chorus 3 and End left out', []],
])('%s: %s', (order, line, notes) => expect(summaryOf(order)).toMatchObject({ line, notes }));

it('lists a row for every place, left-out ones where they were', () => {
  const played = (index: number, sectionId: string) => ({ kind: 'played', index, sectionId, note: null });
  expect(summaryOf('C1 B1 C2 B2 C3').rows).toEqual([
    { kind: 'leftOut', sectionId: 'verse-1' },
    played(0, 'chorus-1'),
    played(1, 'bridge-1'),
    played(2, 'chorus-2'),
    played(3, 'bridge-2'),
    played(4, 'chorus-3'),
    { kind: 'leftOut', sectionId: 'end' },
  ]);
});

// Such an item sounds like its bare id and has no label, so neither it nor its pad gets a clause.
// A place is named after the last known section before it, or "to start" if there is none.
describe('an item whose section the song lacks', () => {
  it.each([
    ['V1 gone* C1 B1 C2 B2 C3 End', null],
    ['V1 gone V1 C1 B1 C2 B2 C3 End', 'Verse 1 again after Verse 1'],
    ['gone B2 V1 C1 B1 C2 B2 C3 End', 'Bridge 2 again to start'],
  ])('says nothing of itself: %s', (order, line) => expect(summaryOf(order).line).toBe(line));

  it('is a row all the same', () => {
    const row = { kind: 'played', index: 1, sectionId: 'gone', note: extra };
    expect(summaryOf('V1 gone C1 B1 C2 B2 C3 End').rows[1]).toEqual(row);
  });
});
