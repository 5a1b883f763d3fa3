/*
 * Checks how facts are drawn from a playlist's rows: where a connector leads, which provider is
 * asked about it, how coverage answers merge, and which slide gives the picture. Each test works
 * on its own rig. The connector and coverage tests take their rows from `service()`, while the
 * picture tests add slides themselves and stub the song view.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { SongSlideView } from '../../../shared/playlists/playlist-rows';
import { createPlaylistRows } from '../rows/playlist-rows';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { listThumbnail } from './list-thumbnail';
import { mediaCoverageFor } from './media-coverage';
import { nextTopLevelSlide, type TransitionFactsProvider, transitionFactsFor } from './transition-facts';

let rig: PlaylistRig;
beforeEach(() => {
  rig = createPlaylistRig();
});

/** A card, a slideshow of two, and a card. */
function service() {
  // Reads `rig` when called, so it has to run inside a test, after `beforeEach` has set it.
  const { playlists, files, playlistId } = rig;
  const ids = rig.addCards('first', 'show', ' one', ' two', 'last');
  // Rows are built anew on each call, so transitions set after `service()` returns still show up.
  const rows = () =>
    createPlaylistRows({ playlists, files, songs: { withViews: (all) => all } }).rowsWithTransitions(playlistId);
  return { first: ids.first ?? '', show: ids.show ?? '', last: ids.last ?? '', ids: Object.values(ids), rows };
}

describe('the facts of a connector', () => {
  it('follow it past the slides of a slideshow', () => {
    const { ids, rows } = service();
    const next = [...ids, 'gone'].map((id) => nextTopLevelSlide(rows(), id)?.custom_title);
    // The slides ' one' and ' two' are looked up through their group, 'show', and so lead to
    // 'last' as it does. Nothing follows 'last', and 'gone' has no row.
    expect(next).toEqual(['show', 'last', 'last', 'last', undefined, undefined]);
  });

  it('are told by the one that knows its type', () => {
    const { first, show, rows } = service();
    const { playlists, playlistId } = rig;
    playlists.setTransition({ playlistId, fromSlideId: first, type: 'auto_pad' });
    playlists.setTransition({ playlistId, fromSlideId: show, type: 'crossfade' });
    const asked: unknown[] = [];
    const provider: TransitionFactsProvider = {
      transitionType: 'auto_pad',
      facts({ slide, neighbour, outgoingKey, incomingKey }) {
        asked.push([slide.custom_title, neighbour?.custom_title, outgoingKey, incomingKey]);
        return null;
      },
    };
    const keys = { outgoingKey: 'C', incomingKey: null };
    for (const id of [first, show, 'gone']) expect(transitionFactsFor(rows(), id, [provider], keys)).toBeNull();
    // All three calls return null, so only this record tells them apart: 'show' has a type without
    // a provider, and 'gone' has no row.
    expect(asked).toEqual([['first', 'show', 'C', null]]);
  });
});

it('coverage joins what is told of the top-level slides', () => {
  const { first, show, last, rows } = service();
  const every = {
    coverage: (given: readonly { id: string }[]) => ({
      uncoveredSlideIds: given.map(({ id }) => id),
      queueableItems: ['C'],
    }),
  };
  const one = { coverage: () => ({ uncoveredSlideIds: [last], queueableItems: ['D'] }) };
  // Ids keep their first place, so the second 'last' drops out; items are joined as they come,
  // without removing duplicates.
  expect(mediaCoverageFor(rows(), [{ coverage: () => null }, one, every])).toEqual({
    uncoveredSlideIds: [last, first, show],
    queueableItems: ['D', 'C'],
  });
});

describe("a playlist's picture", () => {
  const song = { title: null, keepsake: null, background: null } as SongSlideView;
  const pictured = (view: SongSlideView | null = null) =>
    listThumbnail(rig.playlistId, { playlists: rig.playlists, songs: { viewOf: () => view } });

  it('is that of its first media slide alone', () => {
    const { playlists, playlistId } = rig;
    playlists.addBackgroundSlide({ playlistId, color: '#102030' });
    expect(pictured()).toBeNull();
    playlists.addSlide({ playlistId, fileId: rig.addFile('plain', 'image'), customTitle: 'plain' });
    const fileId = rig.addFile('hall', 'image', { previewImagePath: '/hall.jpg' });
    const hall = playlists.addSlide({ playlistId, fileId });
    // 'plain' comes first and has no preview, so the result is null although 'hall' behind it has
    // one.
    expect(pictured()).toBeNull();
    playlists.move(hall.id, 0);
    expect(pictured()).toEqual({ kind: 'image', url: '/hall.jpg' });
  });

  it('is a song as far as anything of it is known', () => {
    rig.playlists.addSlide({ playlistId: rig.playlistId, layers: { song: { songId: 'grace' } } });
    const kept = { ...song, keepsake: { title: 'Grace', posterUrl: null } };
    // A view with nothing but nulls gives no picture; a keepsake's title is enough, even without a
    // poster.
    expect([pictured(), pictured(song), pictured(kept)]).toEqual([null, null, { kind: 'song', song: kept }]);
  });
});
