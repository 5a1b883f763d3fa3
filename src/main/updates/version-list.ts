import { type FieldEvents, type Log, reasonOf } from '../../shared/log';
import { attempt } from '../../shared/values/attempt';
import { isObject, parseJson } from '../../shared/values/json';
import type { HttpRequest } from '../utils/http';

/** The brand's list of versions, `updates.json`: asked for anew, and as it was last heard. */
export interface VersionList {
  /** Whatever the site holds there; null when it can't be read. */
  fetch(): Promise<unknown>;
  /** The last one that was fetched by any launch. */
  cached(): unknown;
}

export interface VersionListPorts {
  readonly request: HttpRequest;
  readonly address: string;
  readonly settings: {
    get(key: 'update.cachedManifest'): unknown;
    set(key: 'update.cachedManifest', value: unknown): void;
  };
  readonly log: Log;
}

const TIMEOUT_MS = 10_000;

export function createVersionList({ request, address, settings, log }: VersionListPorts): VersionList {
  function refuse(reason: string, facts: Omit<FieldEvents['update.manifest.fetch-failed'], 'reason'> = {}): null {
    log.warn('update.manifest.fetch-failed', { reason, ...facts });
    return null;
  }

  return {
    async fetch() {
      const answer = await request(address, { timeoutMs: TIMEOUT_MS }).catch((failure: unknown) => ({ failure }));
      if ('failure' in answer) return refuse('request', { detail: reasonOf(answer.failure) });
      if (answer.statusCode !== 200) return refuse('status', { status: answer.statusCode });
      const list = parseJson(answer.body);
      if (list === undefined) return refuse('parse', { bytes: answer.body.length });
      if (!isObject(list)) return refuse('shape');
      // A full disk is no reason to miss an update, and tells of itself.
      attempt(() => settings.set('update.cachedManifest', list), undefined);
      return list;
    },
    cached: () => settings.get('update.cachedManifest'),
  };
}
