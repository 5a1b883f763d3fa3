/*
 * Answers the application's requests for stock media, service music and included playlists with
 * JSON made from the catalogue. The content is picked out once, when the routes are built, and
 * turned into its wire form at each request.
 */
import type { Accidents } from '../accidents';
import { TOO_NEW } from '../account/playlists';
import type { Catalogue } from '../catalogue/catalogue';
import { stockOnWire } from '../catalogue/wire';
import { json } from '../http/answer';
import type { Handler, Routes } from '../http/routes';

/** The brand's site publishes these for every version of the application. */
export function siteFeedRoutes({ catalogue, accidents }: { catalogue: Catalogue; accidents: Accidents }): Routes {
  const { stock, serviceMusic, includedPlaylists } = catalogue.content;
  // One handler serves both the v2 and the v3 address, so a change to its form reaches both.
  const music: Handler = () =>
    json({ items: serviceMusic.map((track) => stockOnWire(track, 'service_music', catalogue)) });

  return {
    'GET /app/:environment/:application/v3/stock-media.json': () =>
      json({
        categories: stock.map(({ id, title, layout, items }) => ({
          id,
          title,
          item_layout: layout,
          // The files of pads are known by this word on customers' computers.
          items: items.map((item) => stockOnWire(item, id === 'pads' ? 'warm_pads' : id, catalogue)),
          sub_folders: [],
        })),
      }),
    'GET /app/:environment/:application/v3/service-music.json': music,
    'GET /app/:environment/:application/v2/service-music.json': music,
    'GET /app/:environment/:application/included-playlists.json'({ path }) {
      // When this accident happens, every playlist in the answer carries the minimum version
      // TOO_NEW; being spread last, it replaces a value the playlist already had.
      const tooNew = accidents.happens('too-new', path) ? { min_app_version: TOO_NEW } : {};
      return json({ version: 1, playlists: includedPlaylists.map((playlist) => ({ ...playlist, ...tooNew })) });
    },
  };
}
