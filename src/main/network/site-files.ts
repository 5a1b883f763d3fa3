import type { HttpRequest } from '../utils/http';

/**
 * Reads a JSON file of the brand's content space, past every cache; null where the brand publishes none. Rejects when it
 * can't be reached or read.
 */
export type ReadSiteFile = (name: string) => Promise<unknown>;

export interface SiteFilePorts {
  readonly request: HttpRequest;
  readonly contentSpace: string;
  now(): number;
}

export function createSiteFileReader({ request, contentSpace, now }: SiteFilePorts): ReadSiteFile {
  return async (name) => {
    const { statusCode, body } = await request(`${contentSpace}/${name}?_=${now()}`);
    if (statusCode === 404) return null;
    if (statusCode !== 200) throw new Error(`HTTP ${statusCode}`);
    return JSON.parse(body);
  };
}
