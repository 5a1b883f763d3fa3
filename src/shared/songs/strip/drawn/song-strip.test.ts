/*
 * Checks what the strip shows at given moments, with the drawn order and the playing order each
 * spelled as a string of letters. The letters become orders, the orders and a moment become a
 * view, and the view is written back as one line of text to compare. Separate tables cover pads,
 * the lead-in, the run-out, short labels and when two moments look alike.
 */
import { expect, it } from 'vitest';
import type { SongOrder, SongPadState } from '../../../playback/song-on-air';
import { noPad } from '../../../testing/song-pad';
import { fullBandSong } from '../../package/fixtures/full-band';
import { shortLabel } from './short-label';
import { type SongStripView, type StripMoment, songStripOf } from './song-strip';
import { stripLook } from './strip-look';

/** Intro 8 s, verse 20 s, chorus 10 s sung half a second early, tag 4 s, end. A small letter is a copy; "+" holds a pad. */
const SECTIONS = new Map([
  ['I', 'intro'],
  ['V', 'verse-1'],
  ['C', 'chorus'],
  ['T', 'tag'],
  ['E', 'end'],
  ['X', 'gone'],
]);

/**
 * Each letter serves as the item's id, so a letter may stand only once in an order and a repeat
 * needs the small one. "IVvCT" gives five items and the origins { v: 'V' }.
 */
function orderOf(letters: string): SongOrder {
  const items = [...letters.matchAll(/(\w)(\+?)/g)].map(([, id = '', pad]) => ({
    id,
    sectionId: SECTIONS.get(id.toUpperCase()) ?? '',
    ...(pad && { padAfter: true }),
  }));
  const copies = items.filter(({ id }) => id !== id.toUpperCase());
  return { items, origins: Object.fromEntries(copies.map(({ id }) => [id, id.toUpperCase()])) };
}

/**
 * A null playing order means that no tap has changed anything, so the drawn order is also the one
 * that plays. The moment defaults to the top of the song with no pad.
 */
function strip(drawn: string, playing: string | null, moment: Partial<StripMoment> = {}): SongStripView {
  const { items } = orderOf(drawn);
  const source = { song: fullBandSong, recordingEndSec: 54, items, padAvailable: true };
  const view = songStripOf(source, playing === null ? null : orderOf(playing));
  if (!view) throw new Error('The song has no strip.');
  return view({ planSec: 0, pad: null, nextFixed: false, ...moment });
}

/** "I V*0.5 C> T": sounding and half played, then the one that comes next. A pad stands behind its block. */
function written({ blocks, badge }: SongStripView): string {
  // Only drawn blocks are written, so a copy never shows as an item of its own. A share of 0 is
  // left out, which is why a block without a number hasn't started.
  const all = blocks.map(({ itemId, played, sounding, next, pad }) =>
    [
      itemId,
      sounding && '*',
      played > 0 && Number(played.toFixed(2)),
      next && '>',
      pad && `(${pad.state}${pad.state === 'leading' ? ` ${pad.played}` : ''})`,
    ]
      .filter(Boolean)
      .join(''),
  );
  return [...all, ...(badge ? [badge] : [])].join(' ');
}

// Seconds count along the playing order. At 33 s of "IVvCT" the copy has run since 28 s, so its
// block V shows 5 of 20 s, or 0.25. At 10 s of "IT" the tag is 2 of 4 s in, and the skipped blocks
// before it count as played.
it.each<[what: string, drawn: string, playing: string | null, planSec: number, reads: string]>([
  ['in the middle', 'IVCT', null, 18, 'I1 V*0.5 C> T'],
  ['before its own start', 'CVT', null, -0.25, 'C* V> T'],
  ['a repeat that comes', 'IVCT', 'IVvCT', 18, 'I1 V*0.5> C T REPEAT'],
  ['the repeat goes back to the same block', 'IVCT', 'IVvCT', 33, 'I1 V*0.25 C> T'],
  ['a skip that comes', 'IVCT', 'IT', 4, 'I*0.5 V C T> NEXT'],
  ['what was skipped has been played', 'IVCT', 'IT', 10, 'I1 V1 C1 T*0.5'],
  ['a section that the song lacks', 'IXVT', 'IXVT', 18, 'I1 V*0.5 T>'],
  ['nothing after the last', 'IT', null, 10, 'I1 T*0.5'],
])('%s: %s playing %s at %f s', (_what, drawn, playing, planSec, reads) => {
  expect(written(strip(drawn, playing, { planSec }))).toBe(reads);
});

it('has no strip without a section of the song', () => {
  const source = { song: fullBandSong, recordingEndSec: null, items: orderOf('XX').items, padAvailable: true };
  expect(songStripOf(source, null)).toBeNull();
});

// A block whose pad holds or leads counts as fully played: at 7 s the intro reads 1, not 0.88,
// while its pad is halfway from 6 to 8 s. A played pad goes back to planned if its block comes
// again, as V does through v.
it.each<[what: string, drawn: string, playing: string, planSec: number, pad: Partial<SongPadState>, reads: string]>([
  ['the arrangement’s own', 'IV+CT', 'IV+CT', 4, { afterItemId: 'V' }, 'I*0.5 V>(planned) C T'],
  ['one asked for', 'IVCT', 'IVCT', 4, { afterItemId: 'I', asked: true, next: true }, 'I*0.5(waiting) V C T NEXT'],
  ['one that holds', 'IVCT', 'IVCT', 7.99, { afterItemId: 'I', holding: true }, 'I*1(holding) V> C T'],
  [
    'music that leads back out of one',
    'I+VCT',
    'I+VCT',
    7,
    { played: ['I'], returning: { fromSec: 6, toSec: 8 } },
    'I*1(leading 0.5) V C> T',
  ],
  ['one that has played', 'I+VCT', 'I+VCT', 18, { played: ['I'] }, 'I1(played) V*0.5 C> T'],
  ['one asked for that has played', 'IVCT', 'IVCT', 18, { played: ['I'] }, 'I1 V*0.5 C> T'],
  ['one that comes again', 'IV+CT', 'IV+Cv+ct', 30, { played: ['V'] }, 'I1 V1>(planned) C*0.2 T NEXT'],
  [
    'one after a copy',
    'IVCT',
    'IVvCT',
    30,
    { afterItemId: 'v', asked: true, next: true },
    'I1 V*0.1(waiting) C T NEXT',
  ],
])('a pad: %s', (_what, drawn, playing, planSec, pad, reads) => {
  expect(written(strip(drawn, playing, { planSec, pad: { ...noPad, ...pad } }))).toBe(reads);
});

// With a lead-in of 0.5 s, -0.25 s is halfway through it. Exactly 0 s reads as not started, and
// any later second as wholly sung.
it.each([
  ['CT', -0.5, 0],
  ['CT', -0.25, 0.5],
  ['CT', 0, 0],
  ['CT', 3, 1],
  ['IT', -1, undefined],
])('%s at %f s has sung %s of its lead-in', (drawn, planSec, played) => {
  expect(strip(drawn, null, { planSec }).lead?.played).toBe(played);
});

// The sections of "IV" end at 28 s and the recording runs on for 4 s, so 30 s gives 0.5. In "IVv"
// they end at 48 s, and the pad after V doesn't stop the run-out because the block is still to
// come again.
it.each<[drawn: string, playing: string | null, planSec: number, played: string[], share: number | undefined]>([
  ['IV', null, 27, [], 0],
  ['IV', null, 30, [], 0.5],
  ['IVE', null, 30, [], undefined],
  ['IV+', null, 30, [], undefined],
  ['IV', 'IV', 30, ['V'], undefined],
  ['IV', 'IVv', 30, ['V'], 0],
])('%s playing %s at %i s, with pads after %j, has run out by %s', (drawn, playing, planSec, played, share) => {
  expect(strip(drawn, playing, { planSec, pad: { ...noPad, played } }).runOut?.played).toBe(share);
});

// A number counts only at the very end and after a space or at the start, so "2b" is dropped. In
// "3" the name is empty and the number is the whole label.
it.each([
  ['verse', 'Verse 2', 'V2'],
  ['verse', 'Verse 2b', 'V'],
  ['ending', 'Ending 2', 'End'],
  ['outro', 'Outro', 'Out'],
  ['vamp', 'Vamp 12', 'Vam12'],
  ['prechorus', 'Pre-Chorus 1', 'Pre1'],
  ['other', 'A 2', 'A2'],
  ['other', '3', '3'],
])('a %s called %s is short for %s', (type, label, short) => expect(shortLabel({ type, label })).toBe(short));

// The verse starts at 8 s and moves in quarter-second steps: 18 s and 18.2 s both fall in step 40,
// 18.3 s in step 41. At 28 s it is complete and the chorus sounds.
it.each<[what: string, fromSec: number, toSec: number, looksSame: boolean]>([
  ['less than a pixel', 18, 18.2, true],
  ['a pixel', 18, 18.3, false],
  ['a border', 27.999, 28, false],
])('looks another when it has moved by %s', (_, fromSec, toSec, looksSame) => {
  const lookAt = (planSec: number) => stripLook(strip('IVCT', null, { planSec }));
  expect(lookAt(fromSec) === lookAt(toSec)).toBe(looksSame);
});
