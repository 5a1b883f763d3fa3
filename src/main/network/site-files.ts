import { parseJson } from '../../shared/values/json';
import type { HttpRequest } from '../utils/http';

/** The JSON files of the brand's content space, read past every cache. */
export interface SiteFiles {
  /** Answers the document with the status, null for any but 200. Rejects when the site can't be reached. */
  ask(name: string): Promise<{ readonly status: number; readonly body: unknown }>;
  /** The document; null where the brand publishes none. Rejects when it can't be reached or read. */
  read: ReadSiteFile;
}

export type ReadSiteFile = (name: string) => Promise<unknown>;

export interface SiteFilePorts {
  readonly request: HttpRequest;
  readonly contentSpace: string;
  now(): number;
}

export function createSiteFiles({ request, contentSpace, now }: SiteFilePorts): SiteFiles {
  const get = (name: string) => request(`${contentSpace}/${name}?_=${now()}`);
  return {
    async ask(name) {
      const { statusCode, body } = await get(name);
      return { status: statusCode, body: statusCode === 200 ? (parseJson(body) ?? null) : null };
    },
    async read(name) {
      const { statusCode, body } = await get(name);
      if (statusCode === 404) return null;
      if (statusCode !== 200) throw new Error(`HTTP ${statusCode}`);
      return JSON.parse(body);
    },
  };
}
