/*
 * Serves the front page and takes the two forms on it. `GET /` gathers files, people and accidents
 * from the ports anew for each request and hands them to `frontPage`. The two POST routes change
 * the accidents and lead back to `/`, where the next page shows the result. Nothing is kept
 * between requests here; the state lives in the ports.
 */
import type { Accidents } from '../accidents';
import { playlistsOf } from '../account/playlists';
import type { Account, Accounts } from '../accounts';
import type { Catalogue } from '../catalogue/catalogue';
import { type Asset, assetsOf } from '../catalogue/content';
import { html, redirect } from '../http/answer';
import { readForm } from '../http/asked';
import type { Routes } from '../http/routes';
import type { Records } from '../records';
import type { Workshop } from '../workshop/workshop';
import { ACCIDENT_MENU } from './accident-menu';
import { frontPage, type Person, type Shelf, type ShownFile } from './page';

export interface FrontPorts {
  readonly accidents: Accidents;
  readonly accounts: Accounts;
  readonly catalogue: Catalogue;
  readonly records: Records;
  readonly workshop: Workshop;
  /** Where a file can be opened for a while, sold or not. */
  openAddress(asset: Asset): string;
}

export function frontRoutes({ accidents, accounts, catalogue, records, workshop, openAddress }: FrontPorts): Routes {
  const { content } = catalogue;
  // An address opens a file for a while only, so a new one is asked for whenever the page is
  // built. A null size passes through and is shown as "soon".
  const fileOf = (asset: Asset): ShownFile => ({
    title: asset.filename,
    address: openAddress(asset),
    bytes: catalogue.sizeOf(asset),
  });
  // The set drops an asset that is listed twice and keeps its first place: [a, b, a] becomes [a,
  // b]. It compares objects, so two separate ones with equal contents would both stay.
  const shelf = (title: string, picture: Asset | undefined, files: readonly Asset[]): Shelf => ({
    title,
    picture: picture ? catalogue.address(picture) : null,
    files: [...new Set(files)].map(fileOf),
  });

  // The three readings don't need each other and run together; if one fails, so does the page.
  // Playlist data without an array of slides counts as 0 slides.
  async function personOf(account: Account): Promise<Person> {
    const folder = `accounts/${account.username}`;
    const [playlists, files, reports] = await Promise.all([
      playlistsOf(records, account),
      records.list(`${folder}/files`),
      records.list(`${folder}/reports`),
    ]);
    return {
      name: account.name,
      playlists: playlists.map(({ name, data }) => ({
        name,
        slides: Array.isArray(data.slides) ? data.slides.length : 0,
      })),
      files: files.length,
      reports: reports.length,
    };
  }

  return {
    async 'GET /'() {
      const assets = assetsOf(content);
      const music = { title: 'Service Music', items: content.serviceMusic };
      // An asset counts as made once its size is known. An id the catalogue has no asset for is
      // shown as it is, and a stock shelf borrows its first item's poster, if there is one.
      const page = frontPage({
        made: assets.filter((asset) => catalogue.sizeOf(asset) !== null).length,
        of: assets.length,
        busyWith: workshop.busyWith().map((id) => catalogue.asset(id)?.filename ?? id),
        products: catalogue
          .products()
          .map(({ title, thumbnail, files, looks }) =>
            shelf(title, thumbnail, [...files, ...looks.flatMap((look) => look.files)]),
          ),
        stock: [...content.stock, music].map(({ title, items }) => shelf(title, items[0]?.poster, items)),
        people: await Promise.all((await accounts.all()).map(personOf)),
        diagnostics: await records.list('diagnostics'),
        accidents: accidents.all(),
      });
      return html(page);
    },

    async 'POST /accidents'(asked) {
      const form = await readForm(asked);
      // "2" picks the third entry. Text that is no number becomes NaN and finds nothing, as does
      // an index past the end; then nothing is arranged.
      const chosen = ACCIDENT_MENU[Number(form.get('accident'))];
      // An untouched field arrives as an empty string, which `||` replaces with the entry's own
      // place where `??` would keep it. The spread makes a new object, so the menu entry stays as
      // it was.
      if (chosen) accidents.arrange({ ...chosen.accident, at: form.get('at') || chosen.accident.at });
      return redirect('/');
    },

    'POST /accidents/lift'() {
      accidents.lift();
      return redirect('/');
    },
  };
}
