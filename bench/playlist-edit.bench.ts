/*
 * Sets the playlist's own slide move against two prepared statements on the same database. The
 * shape repair feeds the order upkeep, and that feeds the slide places, so the three are created
 * in this order over one shared ground. Either side ends with the first slide back in front, so a
 * round can follow another.
 */
import { createShapeRepair } from '../src/main/cloud/link/repair-shapes';
import { createOrderUpkeep } from '../src/main/playlists/order/order-upkeep';
import { editedDocument } from '../src/main/playlists/save/edited-document';
import { createSlidePlaces } from '../src/main/playlists/slides/place-slides';
import { silentLog } from '../src/shared/log';
import { compare } from './compare';
import { storedPlaylist } from './support/stored-playlist';

// The first slide of a long playlist dragged to its end and back, with the upkeep of the order after it, against the same
// rows written by bare statements.
const { sqlite, ports, repository: playlists, playlistId } = storedPlaylist(1000);
const ground = { playlists, transact: ports.db.transaction, log: silentLog };
const shapes = createShapeRepair({ ...ground, editDocument: editedDocument });
const { reconcilePlaylistOrder } = createOrderUpkeep({ ...ground, ...shapes });
const { moveSlide } = createSlidePlaces({ ...ground, reconcilePlaylistOrder });

const [first = '', ...rest] = playlists.getSlides(playlistId).map(({ id }) => id);
const orders = [
  [...rest, first],
  [first, ...rest],
].map((order) => order.map((id, position) => ({ id, position })));
/**
 * Mirrors the positions below zero, 0 to -1 and 999 to -1000, so that no slide is placed where
 * another still stands.
 */
const park = sqlite.prepare('UPDATE playlist_slides SET position = -1 - position WHERE playlist_id = ?');
const place = sqlite.prepare('UPDATE playlist_slides SET position = @position WHERE id = @id');

compare(
  'playlist-edit',
  () => {
    moveSlide(first, 1000);
    moveSlide(first, 0);
  },
  () => {
    for (const order of orders) {
      sqlite.transaction(() => {
        park.run(playlistId);
        for (const slide of order) place.run(slide);
      })();
    }
  },
);
