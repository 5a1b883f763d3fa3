/*
 * Tests moves and deletes through the repository against a test database, so that the SQL which
 * renumbers positions runs too. Fixed cases cover what counts as a change, targets that are no
 * place, scattered slideshows and other playlists. A property test then applies random steps both
 * to the stored playlist and to a plain array of cards, and after each step expects the same
 * sequence of ids. `store` writes the starting rows, and `insertedCard` is the array's own version
 * of the placement rules.
 */
import fc from 'fast-check';
import { beforeEach, describe, expect, it } from 'vitest';
import { createPlaylistRepository, type PlaylistRepository } from '../../playlists/playlist-repository';
import { openTestDatabase, type TestDatabase } from '../../testing/open-test-database';

let database: TestDatabase;
let repository: PlaylistRepository;
beforeEach(() => {
  database = openTestDatabase();
  repository = createPlaylistRepository(database.ports);
});

/** A playlist as a person sees it: cards in a row, some with slides in them. */
interface Card {
  readonly id: string;
  readonly role: 'pre' | 'post' | null;
  readonly children: readonly string[];
}

const flat = (cards: readonly Card[]) => cards.flatMap(({ id, children }) => [id, ...children]);

/** Stores the cards as an import would: the next gap stands before each slide. */
function store(cards: readonly Card[], gaps: readonly number[]): string {
  const { id: playlistId } = repository.create({ title: 'Sunday' });
  // Written straight to the table, because the repository would choose positions by its own rules
  // and the gaps would be lost.
  const insert = database.sqlite.prepare(
    'INSERT INTO playlist_slides (id, playlist_id, position, group_id, service_role, created_at, layers) VALUES (?, ?, ?, ?, ?, 1, ?)',
  );
  let position = -1;
  const add = (id: string, groupId: string | null, role: string | null, layers: object) => {
    // The gaps are used in a cycle, picked by the position that would come next. With gaps [0, 2]
    // the slides stand at 0, 3, 4 and 7; with none they stand at 0, 1, 2 and so on.
    position += 1 + (gaps[(position + 1) % Math.max(1, gaps.length)] ?? 0);
    insert.run(id, playlistId, position, groupId, role, JSON.stringify({ v: 1, ...layers }));
  };
  for (const { id, role, children } of cards) {
    add(id, null, role, children.length > 0 ? { visual: { kind: 'children' } } : {});
    for (const child of children) add(child, id, null, {});
  }
  return playlistId;
}

const stored = (playlistId: string) => repository.getSlides(playlistId).map(({ id }) => id);

describe('moving', () => {
  const cards: Card[] = ['a', 'b', 'c', 'd'].map((id) => ({ id, role: null, children: [] }));
  const updatedAt = (playlistId: string) => repository.getById(playlistId)?.updatedAt;

  it('touches the playlist when something moved, and only then', () => {
    const playlistId = store(cards, []);
    const made = database.time.nowSec;
    // The clock moves on so that a touch would show as a later time than the one the playlist was
    // made with.
    database.time.nowSec += 60;
    // Slide b already stands at index 1 and 'gone' doesn't exist, so both answer 0 and the time
    // stays.
    expect([repository.move('b', 1), repository.move('gone', 0), updatedAt(playlistId)]).toEqual([0, 0, made]);
    // The answer counts every slide whose position changed, not just the one dragged: a goes from
    // 0 to 2, b and c each move down by one, and d stays at 3.
    expect(repository.move('a', 2)).toBe(3);
    expect([stored(playlistId), updatedAt(playlistId)]).toEqual([['b', 'c', 'a', 'd'], made + 60]);
  });

  it('moves nothing to a place that is none', () => {
    const playlistId = store([{ id: 'show', role: null, children: ['c1', 'c2'] }, ...cards], []);
    const before = stored(playlistId);
    expect([repository.move('d', 1.5), repository.move('d', Number.NaN), repository.move('c2', Number.NaN)]).toEqual([
      0, 0, 0,
    ]);
    expect(stored(playlistId)).toEqual(before);
    // A negative index is still a whole number, so it isn't refused but taken as 0.
    repository.moveTopLevel('d', -1);
    expect(stored(playlistId)).toEqual(['d', 'show', 'c1', 'c2', 'a', 'b', 'c']);
  });

  it("gathers a slideshow's slides behind it, wherever they stood", () => {
    const playlistId = store([{ id: 'show', role: null, children: ['c1', 'c2'] }, ...cards], []);
    // By position the slides now run c1, a, b, c, d, show, c2, so the slideshow has one slide
    // before it and one behind it.
    database.sqlite.exec(`
      UPDATE playlist_slides SET position = 20 WHERE id = 'show'; UPDATE playlist_slides SET position = 30 WHERE id = 'c2'`);
    repository.move('show', 1);
    expect(stored(playlistId)).toEqual(['a', 'show', 'c1', 'c2', 'b', 'c', 'd']);
  });

  it('takes a slide of a slideshow without a name for one of the playlist', () => {
    const playlistId = store(cards, []);
    // An empty group id has to be read as no group at all, or these slides would count as children
    // and d could not be moved among them.
    database.sqlite.exec("UPDATE playlist_slides SET group_id = ''");
    repository.move('d', 1);
    repository.recalculateSlideCount(playlistId);
    expect([stored(playlistId), repository.getById(playlistId)?.slideCount]).toEqual([['a', 'd', 'b', 'c'], 4]);
    expect(repository.getGroupChildren('')).toEqual([]);
  });

  it('leaves other playlists alone', () => {
    const other = repository.create({ title: 'Evening' }).id;
    const slide = repository.addSlide({ playlistId: other, position: 7 });
    // The slides start at 2, 5, 8 and 11. The first move renumbers them from 0, and the delete
    // closes the place that b leaves.
    const playlistId = store(cards, [2]);
    repository.move('d', 0);
    repository.deleteSlide('b');
    expect(repository.getSlides(playlistId).map(({ id, position }) => [id, position])).toEqual([
      ['d', 0],
      ['a', 1],
      ['c', 2],
    ]);
    expect(repository.getSlides(other)).toEqual([slide]);
  });
});

describe('moves and deletes', () => {
  // Each number in `children` makes one card with that many slides in it, 0 for a plain slide.
  const shape = fc.record({
    children: fc.array(fc.integer({ min: 0, max: 3 }), { minLength: 1, maxLength: 6 }),
    pre: fc.boolean(),
    post: fc.boolean(),
    gaps: fc.array(fc.integer({ min: 0, max: 3 }), { maxLength: 4 }),
  });
  // Both numbers may lie beyond the playlist: `slide` is wrapped round to an existing one, while
  // `target` stays as it is, to try places past the end.
  const step = fc.record({
    kind: fc.constantFrom('drag', 'put', 'delete', 'append'),
    slide: fc.nat(30),
    target: fc.nat(12),
  });

  it('leave the playlist as they would leave a plain list, gaps or not', () => {
    fc.assert(
      fc.property(shape, fc.array(step, { minLength: 1, maxLength: 5 }), ({ children, pre, post, gaps }, steps) => {
        // The hook before each test runs once for all the runs of this property, and every run
        // stores the same ids again, so the earlier playlists have to go first.
        database.sqlite.exec('DELETE FROM playlists');
        let cards: Card[] = children.map((count, index) => ({
          id: `card ${index}`,
          role: pre && index === 0 ? 'pre' : post && index > 0 && index === children.length - 1 ? 'post' : null,
          children: Array.from({ length: count }, (_, child) => `child ${index}.${child}`),
        }));
        const playlistId = store(cards, gaps);

        for (const { kind, slide, target } of steps) {
          const ids = flat(cards);
          const id = ids[slide % Math.max(1, ids.length)];
          // Earlier deletes may have emptied the playlist, which leaves nothing to pick and ends
          // the run.
          if (id === undefined) return;
          const card = cards.find((each) => each.id === id || each.children.includes(id));
          if (!card) throw new Error('no such card');
          const isChild = card.id !== id;

          if (kind === 'append') {
            // A slide is appended to the slideshow that was picked, or that holds the picked
            // slide. A card whose slides have all been deleted counts as a plain one, so there the
            // new slide goes to the end of the playlist, before a post-service element.
            const groupId = card.children.length > 0 ? card.id : null;
            const { id: added } = repository.addSlide({ playlistId, groupId });
            cards = groupId
              ? cards.map((each) => (each === card ? { ...each, children: [...each.children, added] } : each))
              : insertedCard(cards, { id: added, role: null, children: [] }, Number.POSITIVE_INFINITY, true);
          } else if (kind === 'delete') {
            expect(repository.deleteSlide(id)).toBe(true);
            cards = isChild
              ? cards.map((each) => ({ ...each, children: each.children.filter((child) => child !== id) }))
              : cards.filter((each) => each !== card);
          } else if (isChild) {
            const slideshow = repository.getSlide(card.id);
            // A move inside a slideshow takes a position in the playlist, so the index among its
            // slides is counted from the slideshow: with that at 4, target 0 asks for 5, the first
            // place behind it. The position is read anew because gaps last until something is
            // renumbered.
            repository.move(id, (slideshow?.position ?? 0) + 1 + target);
            const moved = card.children.filter((child) => child !== id).toSpliced(target, 0, id);
            cards = cards.map((each) => (each === card ? { ...each, children: moved } : each));
          } else {
            // Only a drag is held between the pre- and post-service elements, which is why the
            // model gets the kind as its last argument.
            if (kind === 'drag') repository.move(id, target);
            else repository.moveTopLevel(id, target);
            const others = cards.filter((each) => each !== card);
            cards = insertedCard(others, card, target, kind === 'drag');
          }
          expect(stored(playlistId)).toEqual(flat(cards));
        }
      }),
      { numRuns: 300 },
    );
  });
});

/** Puts a card before the first one that starts at the index or later, and `between` the pre- and post-service elements. */
function insertedCard(others: readonly Card[], card: Card, index: number, between: boolean): Card[] {
  const placeOf = (role: Card['role'], otherwise: number) => {
    const place = others.findIndex((other) => other.role === role);
    return place < 0 ? otherwise : place;
  };
  // The index each card has in the flat list. For a slideshow with two slides and then a and b
  // these are 0, 3 and 4, so index 1 or 2 falls inside the slideshow and gives the place behind
  // it.
  const starts = others.map((_, place) => flat(others.slice(0, place)).length);
  let place = starts.findIndex((start) => start >= index);
  if (place < 0) place = others.length;
  // Without a pre-service element the lower bound is 0, from -1 + 1; without a post-service one
  // the upper bound is the end.
  if (between) place = Math.max(placeOf('pre', -1) + 1, Math.min(place, placeOf('post', others.length)));
  // A dragged pre- or post-service element ignores the index and goes to its own end of the
  // playlist.
  if (between && card.role) place = card.role === 'pre' ? 0 : others.length;
  return others.toSpliced(place, 0, card);
}
