/*
 * Tells a signed-in account whether it may have an item, and what the item consists of. Both
 * routes look the item up first and answer 404 when there is none. The access route then gives
 * each file an endpoint with a signed ticket in it, while the content route describes the item and
 * issues no tickets. `mayHave` is the rule for both, and the serve route applies it once more when
 * an endpoint is used.
 */
import type { Accidents } from '../accidents';
import type { Account, Accounts } from '../accounts';
import type { Catalogue, Item } from '../catalogue/catalogue';
import { fileOnWire, mediaOnWire } from '../catalogue/wire';
import { json, problem } from '../http/answer';
import { part } from '../http/asked';
import type { Routes } from '../http/routes';
import type { Tickets } from '../tickets';

export interface ItemPorts {
  readonly catalogue: Catalogue;
  readonly accounts: Accounts;
  readonly accidents: Accidents;
  readonly tickets: Tickets;
  nowMs(): number;
}

/** What a ticket to ask for a file's address is for. */
export const SERVE = 'serve';

/**
 * Longer than the 900 seconds of a file's address, so a client can fetch a new address from the
 * same endpoint without asking for access again.
 */
const ENDPOINT_LIFE_SEC = 3600;

/** What customers may do with an item, and what is in it. */
export function itemRoutes({ catalogue, accounts, accidents, tickets, nowMs }: ItemPorts): Routes {
  /** Support asks for this computer's diagnostics beside whatever the answer is. */
  function wish() {
    // Only the first arrangement counts. With none, the empty object adds no member to the answer
    // that it is spread into.
    const [wanted] = accidents.arranged('diagnostics-wanted');
    if (!wanted) return {};
    const { request, note } = wanted;
    return { diagnostics: { requested: true, request_id: request, note, requested_at: Math.floor(nowMs() / 1000) } };
  }

  // A function rather than a constant, so that `wish` is asked anew for each answer.
  const gone = () => problem(404, 'content-removed', 'No longer available', 'The seller has withdrawn it.', wish());

  // The same `fileId` goes into the path and the ticket, as the serve route compares the two. For
  // user `maren` and file `pad-g` the ticket holds `maren pad-g`; a change to this form has to be
  // made there too.
  function endpointsOf(fileId: string, { username }: Account) {
    const endpoint = `/v2/me/serve/${fileId}/${tickets.issue(SERVE, `${username} ${fileId}`, ENDPOINT_LIFE_SEC)}`;
    return {
      permissions: ['download'],
      endpoints: { download: endpoint, stream: endpoint },
      endpoints_expire: Math.floor(nowMs() / 1000) + ENDPOINT_LIFE_SEC,
    };
  }

  function accessOf({ product, files }: Item, account: Account) {
    // Leaves before any ticket is issued: without access the list of files is empty and only the
    // reason is given.
    if (!mayHave(account, product)) return { has_access: false, files: [], reason: SUBSCRIPTION_NEEDED };
    return {
      has_access: true,
      access: { type: product.access },
      files: files.map((file) => {
        // The id from `idOf` is both shown and signed, so the serve route names a replacement only
        // if the id changes after this answer.
        const id = catalogue.idOf(file);
        return { id, access: endpointsOf(id, account) };
      }),
    };
  }

  return {
    'GET /v2/me/access/:item': accounts.signedIn((asked, account) => {
      const item = catalogue.item(part(asked, 'item'));
      return item ? json({ access: accessOf(item, account), ...wish() }) : gone();
    }),

    'GET /v2/me/content/:item': accounts.signedIn((asked, account) => {
      const item = catalogue.item(part(asked, 'item'));
      if (!item) return gone();
      const { product, look, files } = item;
      const { store } = catalogue.content;
      const picture = catalogue.address(product.thumbnail);
      const aliases = catalogue.replaced(files);
      const content = {
        product: partOf(product),
        ...(look ? { variant: partOf(look) } : {}),
        store: { id: store.id, title: store.title },
        thumbnail: picture,
        banner: picture,
        files: files.map((file) => fileOnWire(file, catalogue)),
        media: mediaOnWire(files, catalogue),
        has_access: mayHave(account, product),
        access: { type: product.access },
        ...(Object.keys(aliases).length > 0 ? { file_aliases: aliases } : {}),
      };
      return json({ content });
    }),
  };
}

/**
 * A subscriber may have everything, anybody else only what is marked `free`.
 */
export const mayHave = ({ subscribes }: Account, { access }: Item['product']): boolean =>
  subscribes || access === 'free';

/**
 * Picks four members by name, so that the others of a product or look don't slip into the answer.
 */
const partOf = ({ id, title, description, specifications }: Item['product'] | NonNullable<Item['look']>) => ({
  id,
  title,
  description,
  specifications,
});

const SUBSCRIPTION_NEEDED = {
  code: 'subscription-required',
  title: 'Subscription needed',
  description: 'This song is part of the Lumaret subscription.',
  action: { url: 'https://www.lumaret.example/subscribe', title: 'Subscribe', description: 'See the plans.' },
};
