/*
 * Gives a signed-in customer a short-lived address for a file, serves the file behind it, and
 * takes in reports of what became of it. Three kinds of ticket carry this along: the serve route
 * reads one of use `SERVE` and answers an address holding one of use `file`, while the `serve_` id
 * beside it holds one of use `report`, which the reporting route reads later. Files that belong to
 * no product go through the preview and media routes instead, without a sign-in or a ticket. No
 * list of grants is kept, since what a ticket is for stands signed inside it.
 */
import { randomUUID } from 'node:crypto';
import type { Accounts } from '../accounts';
import type { Catalogue } from '../catalogue/catalogue';
import type { Asset } from '../catalogue/content';
import { type Answer, json, notFound, problem } from '../http/answer';
import { membersOf, part, readMembers, textOf } from '../http/asked';
import type { Routes } from '../http/routes';
import type { Records } from '../records';
import type { Tickets } from '../tickets';
import type { Workshop } from '../workshop/workshop';
import { mayHave, SERVE } from './items';

export interface FilePorts {
  readonly catalogue: Catalogue;
  readonly accounts: Accounts;
  readonly records: Records;
  readonly tickets: Tickets;
  readonly workshop: Workshop;
  origin(): string;
  nowMs(): number;
}

/**
 * Used for the `file` ticket as well as for the `expires_at` that the client is told, so that both
 * end after the same 900 seconds.
 */
const ADDRESS_LIFE_SEC = 900;
/** Reports of a play may come after years without a connection. */
const REPORT_LIFE_SEC = 10 * 365 * 24 * 3600;

/** Hands out files: who may have one is given an address that soon runs out, and reports what became of it. */
export function fileRoutes({ catalogue, accounts, records, tickets, workshop, origin, nowMs }: FilePorts): Routes {
  // Waits until the workshop has the file, so the first request for one that isn't made yet lasts
  // as long as its making.
  const give = async (file: Asset): Promise<Answer> => ({ path: await workshop.obtain(file), filename: file.filename });

  function grant(file: Asset, address: string) {
    const id = catalogue.idOf(file);
    // The ticket itself becomes the serve id. A report can be checked by its signature alone,
    // without a stored record of the grant.
    const serve = tickets.issue('report', id, REPORT_LIFE_SEC);
    // Whole seconds, rounded down: at 1_000_900 ms this is 1000 + 900 = 1900.
    const expires_at = Math.floor(nowMs() / 1000) + ADDRESS_LIFE_SEC;
    return { id: `serve_${serve}`, url: address, expires_at, report_playback: file.type !== 'image' };
  }

  return {
    'GET /v2/me/serve/:file/:ticket': accounts.signedIn((asked, account) => {
      const asset = catalogue.asset(part(asked, 'file'));
      const product = asset && catalogue.productOf(asset);
      if (!asset || !product) return notFound('file');
      // Must equal the text that `endpointsOf` signs: user name, a space, and the file id just as
      // it stands in the path. A ticket of another account or file differs, and a late one is read
      // as null.
      const isGranted = tickets.read(SERVE, part(asked, 'ticket')) === `${account.username} ${part(asked, 'file')}`;
      // Access is checked again because the ticket lives for an hour, in which the account's
      // rights may change.
      if (!isGranted || !mayHave(account, product)) return REFUSED;
      const id = catalogue.idOf(asset);
      const address = `${origin()}${ticketAddress(asset, id, tickets)}`;
      // A file can be found under an id that isn't the one `idOf` gives. The client is then told
      // the id to use from now on.
      const replacement = id === part(asked, 'file') ? {} : { replaced_by: { file_id: id } };
      return json({ serve: { ...grant(asset, address), ...replacement } });
    }),

    'GET /v2/preview/:file'(asked) {
      const asset = catalogue.asset(part(asked, 'file'));
      // Nobody signs in here, so a file that belongs to a product is answered as if it didn't
      // exist.
      if (!asset || catalogue.productOf(asset)) return notFound('preview');
      return json({ preview: { ...grant(asset, catalogue.address(asset)), report_playback: false } });
    },

    'GET /files/:file/:name'(asked) {
      const asset = catalogue.asset(part(asked, 'file'));
      if (!asset) return notFound('file');
      // Compares with the asset's own id, not with the id in the path, because `ticketAddress`
      // signs the former and shows the latter.
      return tickets.read('file', asked.query.get('ticket') ?? '') === asset.id ? give(asset) : REFUSED;
    },

    'GET /media/:file/:name'(asked) {
      const asset = catalogue.asset(part(asked, 'file'));
      return asset && !catalogue.productOf(asset) ? give(asset) : notFound('file');
    },

    'POST /v2/me/reporting': accounts.signedIn(async (asked, { username }) => {
      const { events } = await readMembers(asked);
      const reports = (Array.isArray(events) ? events : []).map(membersOf);
      // `faultOf` gives at most one fault for a report, so `rejected` counts reports: three with
      // one unknown event among them give 3 processed, 2 accepted and 1 rejected.
      const errors = reports.flatMap((report) => faultOf(report, tickets));
      const faulty = new Set(errors.map(({ report }) => report));
      const accepted = reports.filter((report) => !faulty.has(report));
      // The random part keeps two batches of the same millisecond under separate names. A batch
      // without an accepted report writes nothing.
      if (accepted.length > 0) await records.write(`accounts/${username}/reports/${nowMs()}-${randomUUID()}`, accepted);
      return json({
        processed: reports.length,
        accepted: accepted.length,
        rejected: errors.length,
        errors: errors.map(({ id, error, message }) => ({ id, error, message })),
      });
    }),
  };
}

/** Where a sold file can be fetched for a while. */
export function ticketAddress({ id, filename }: Asset, shownId: string, tickets: Tickets): string {
  const ticket = tickets.issue('file', id, ADDRESS_LIFE_SEC);
  return `/files/${shownId}/${encodeURIComponent(filename)}?ticket=${ticket}`;
}

const REFUSED = problem(403, 'expired', 'No longer valid', 'This address has run out. Ask for a new one.');

const EVENTS = /^(download_(started|completed|failed)|playback_(started|progress|ended))$/;

function faultOf(report: ReturnType<typeof membersOf>, tickets: Tickets) {
  const id = textOf(report.id);
  // Looked at before the event, so a report with both faults is answered only with
  // `serve_not_found`.
  if (tickets.read('report', id.replace(/^serve_/, '')) === null)
    return [{ report, id, error: 'serve_not_found', message: 'Nothing was served under this id.' }];
  if (!EVENTS.test(textOf(report.event)))
    return [{ report, id, error: 'invalid_event', message: 'There is no such event.' }];
  return [];
}
