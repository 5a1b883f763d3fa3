/*
 * Checks what counts as an edit of a running playlist and on which side of the service it falls. A
 * slide is one letter, so a playlist reads as a string, and `edits` turns two of them into short
 * lines. Their order is fixed: inserts, deletes, then edits and moves as the slides are stored. No
 * session runs here; the diff follows from its two readings and the place of the service.
 */
import { describe, expect, it } from 'vitest';
import type { PlayableSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { diffAgainstSnapshot } from './live-diff';

type Changes = Partial<PlayableSlide>;
const slides = (ids: string, changes: Readonly<Record<string, Changes>> = {}) =>
  [...ids].map((id) => preparedSlide({ id, ...changes[id] }));
const fade: PreparedTransition = {
  type: 'crossfade',
  overlapDuration: 2,
  fadeOutDuration: null,
  fadeInDuration: null,
  autoPadConfig: null,
};

/** The edits between two playlists while the third slide is on air, each as "type slide bucket". */
function edits(before: PlayableSlide[], after: PlayableSlide[], anchorSlideId: string | null = 'c') {
  // The anchor is also the slide on air, so null leaves the service without either.
  const { entries, ...diff } = diffAgainstSnapshot({
    baseline: before,
    persisted: after,
    anchorSlideId,
    currentSlideId: anchorSlideId,
  });
  return { ...diff, edits: entries.map(({ type, slideId, bucket }) => `${type} ${slideId} ${bucket}`), entries };
}

describe('the edits of a running playlist', () => {
  it('are told by where the service stands', () => {
    const loud = { volume: 0.5 };
    const { edits: told, counts } = edits(
      slides('abcdefg', { f: { groupId: 'c' } }),
      slides('abcxeg', { a: loud, c: loud, e: loud }),
    );
    // x goes by its stored place, d and f by their old ones. f belongs to the group on air, so it
    // is current although it comes after c. g isn't told: among the slides that both lists have it
    // is the fifth in each.
    expect(told).toEqual([
      'insert x upcoming',
      'delete d upcoming',
      'delete f current',
      'edit a past',
      'edit c current',
      'edit e upcoming',
    ]);
    expect(counts).toEqual({ total: 6, upcoming: 3, current: 2, past: 1, notApplicable: 3 });
  });

  // Where c goes behind e, d turns from fourth to third, e from fifth to fourth and c from third
  // to fifth. That makes three moves, told by where the slides were.
  it.each<[string, string, string[]]>([
    ['abcde', 'abcde', []],
    ['abcde', 'abdec', ['move d upcoming', 'move e upcoming', 'move c current']],
    ['abcde', 'xabcde', ['insert x past']],
    ['abcde', 'abde', ['delete c current']],
  ])('between %s and %s are %j', (before, after, expected) =>
    expect(edits(slides(before), slides(after)).edits).toEqual(expected),
  );

  it('tell when the slide on air has gone', () => {
    expect(edits(slides('abc'), slides('ab')).currentDeleted).toBe(true);
    expect(edits(slides('abc'), slides('abc')).currentDeleted).toBe(false);
  });

  it('count from the first slide where the service has no place', () => {
    expect(edits(slides('ab'), slides('ab', { a: { title: 'A' }, b: { title: 'B' } }), null).edits).toEqual([
      'edit a current',
      'edit b upcoming',
    ]);
  });

  it('leave time for another connector out of the slide on air, if nothing else of it has changed', () => {
    const leaving = edits(slides('abcd'), slides('abcd', { b: { transition: fade }, c: { transition: fade } }));
    // Both differ in their exit alone. b has been left already and stays past; c is still to be
    // left, so its `bucket` becomes upcoming while `persistedBucket` says where it stands.
    expect(leaving.entries).toEqual([
      { type: 'edit', slideId: 'b', bucket: 'past', persistedBucket: 'past' },
      { type: 'edit', slideId: 'c', bucket: 'upcoming', persistedBucket: 'current', transitionOnly: true },
    ]);
    expect(edits(slides('abc'), slides('abc', { c: { transition: fade, volume: 0.5 } })).edits).toEqual([
      'edit c current',
    ]);
  });

  it('count another backdrop or bed, and not what is known of its file since', () => {
    const film = { kind: 'video', loopCrossfadeSec: 0, fileId: 'film', mediaUrl: 'qxmedia://play/film' } as const;
    const bed = { fileId: 'bed', mediaUrl: 'qxmedia://play/bed', title: null };
    const playlist = (backdrop: object, under: object) =>
      slides('abcde', {
        d: { audioBackdrop: { ...film, ...backdrop } },
        e: { audioBackground: { ...bed, ...under } },
      });
    const landed = playlist({ title: 'Morning', thumbnailUrl: 'file:///morning' }, { title: 'Rain' });
    // Name, picture and address are blanked in both readings before they are compared, so it
    // doesn't matter that one of them lacks the keys.
    expect(edits(playlist({}, {}), landed).edits).toEqual([]);
    const another = { fileId: 'another' };
    expect(edits(playlist({}, {}), playlist(another, another)).edits).toEqual(['edit d upcoming', 'edit e upcoming']);
  });

  it('are none where only the queue has moved on', () => {
    const after = slides('abcd', { d: { index: 7, mediaUrl: 'file:///elsewhere', serveId: 'other', isPseudo: false } });
    expect(edits(slides('abcd'), after).entries).toEqual([]);
  });
});
