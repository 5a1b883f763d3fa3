import { createPrivateKey, createPublicKey, generateKeyPairSync, randomBytes } from 'node:crypto';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Accidents, createAccidents } from './accidents';
import { diagnosticsRoutes } from './account/diagnostics';
import { playlistRoutes } from './account/playlists';
import { userFileRoutes } from './account/user-files';
import { createAccounts } from './accounts';
import { createCatalogue } from './catalogue/catalogue';
import { assetsOf, type Content } from './catalogue/content';
import { siteFeedRoutes } from './feeds/site-feeds';
import { type PackagedRelease, updateRoutes } from './feeds/updates';
import { frontRoutes } from './front/requests';
import { listen } from './http/server';
import { brandRoutes } from './pages/brand';
import { createRecords, orNothing } from './records';
import { signInRoutes } from './sign-in/requests';
import { browsingRoutes } from './store/browsing';
import { fileRoutes, ticketAddress } from './store/files';
import { itemRoutes } from './store/items';
import { createTickets } from './tickets';
import { tinyContent } from './tiny/tiny-content';
import { createWorkshop, type Progress } from './workshop/workshop';

export interface ServiceOptions {
  /** Absent, any free one. */
  readonly port?: number;
  /** What it is given and what it makes is kept here; absent, in a folder that is deleted at the end. */
  readonly folder?: string;
  /** Absent, a little of everything that needs no rendering. */
  readonly content?: Content;
  /** The version of the application that is published. */
  readonly version?: string;
  readonly accessTokenSec?: number;
  readonly nowMs?: () => number;
  /** Takes what went wrong in answering a request. */
  readonly tell?: (trouble: unknown) => void;
}

/** The brand's online service, on this computer. */
export interface Service {
  /** What `CORVANE_API_BASE` is set to. */
  readonly origin: string;
  readonly accidents: Accidents;
  /** The publisher's key in PEM form, by which the application knows its updates. */
  readonly updateKey: string;
  /** Offers a release that can be installed. */
  publish(release: PackagedRelease): void;
  /** Makes all that isn't made yet, and tells how far it has come. */
  makeAll(tell: (progress: Progress) => void): Promise<void>;
  close(): Promise<void>;
}

export async function startService(options: ServiceOptions = {}): Promise<Service> {
  const { port = 0, content = tinyContent, version = '3.0.0', accessTokenSec = 3600, nowMs = Date.now } = options;
  const { tell = console.error } = options;
  const folder = options.folder ?? (await mkdtemp(join(tmpdir(), 'service-')));
  const keys = await readKeys(folder);
  let packaged: PackagedRelease | null = null;
  const origin = () => `http://127.0.0.1:${server.port}`;

  const accidents = createAccidents();
  const records = createRecords(folder);
  const tickets = createTickets(keys.tickets, nowMs);
  const accounts = createAccounts(records, tickets);
  const workshop = createWorkshop(await madeFolder(folder, content.edition));
  const catalogue = createCatalogue(content, { origin, accidents, workshop });
  const ports = { accidents, accounts, catalogue, folder, nowMs, origin, records, tickets, workshop };

  const routes = {
    ...brandRoutes,
    ...frontRoutes({ ...ports, openAddress: (asset) => ticketAddress(asset, asset.id, tickets) }),
    ...signInRoutes({ ...ports, accessTokenSec }),
    ...browsingRoutes(catalogue),
    ...itemRoutes(ports),
    ...fileRoutes(ports),
    ...siteFeedRoutes(ports),
    ...updateRoutes({ ...ports, version, packaged: () => packaged, key: createPrivateKey(keys.updates) }),
    ...playlistRoutes(ports),
    ...userFileRoutes(ports),
    ...diagnosticsRoutes(ports),
  };
  const server = await listen(port, { routes, accidents, tell });

  return {
    origin: origin(),
    accidents,
    updateKey: createPublicKey(keys.updates).export({ type: 'spki', format: 'pem' }).toString(),
    publish(release) {
      packaged = release;
    },
    makeAll: (tellProgress) => workshop.makeAll(assetsOf(content), tellProgress),
    async close() {
      workshop.stop();
      await server.close();
      if (!options.folder) await rm(folder, { recursive: true, force: true });
    },
  };
}

/** What was made for other editions is deleted. */
async function madeFolder(folder: string, edition: string): Promise<string> {
  const made = join(folder, 'made');
  const others = ((await orNothing(readdir(made))) ?? []).filter((name) => name !== edition);
  await Promise.all(others.map((name) => rm(join(made, name), { recursive: true, force: true })));
  return join(made, edition);
}

/** What sessions, addresses and updates are signed with stays, as the application remembers them. */
async function readKeys(folder: string): Promise<{ tickets: string; updates: string }> {
  const path = join(folder, 'keys.json');
  const stored = await orNothing(readFile(path, 'utf8'));
  if (stored !== undefined) return JSON.parse(stored);
  const { privateKey } = generateKeyPairSync('ed25519');
  const updates = privateKey.export({ type: 'pkcs8', format: 'pem' }).toString();
  const keys = { tickets: randomBytes(32).toString('hex'), updates };
  await mkdir(folder, { recursive: true });
  await writeFile(path, JSON.stringify(keys), { mode: 0o600 });
  return keys;
}
