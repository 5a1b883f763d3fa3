import { strangerAnswer, strangerFailure } from '../../shared/network/failure-codes';
import { parseJson } from '../../shared/values/json';
import type { HttpRequest } from '../utils/http';

/**
 * Reads a JSON file of the brand's content space, past every cache. Null where the brand publishes none; rejects when it
 * can't be reached, or something else answers.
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
    const document = statusCode === 200 ? parseJson(body) : undefined;
    if (document === undefined) throw strangerFailure(strangerAnswer(statusCode));
    return document;
  };
}
