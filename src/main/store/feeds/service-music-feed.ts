import { type Log, reasonOf } from '../../../shared/log';
import type { ServiceMusicFeedItem } from '../../../shared/service-music/package-tracks';
import { isObject, nonEmptyString, parseJson, recordOf } from '../../../shared/values/json';

/**
 * The list of the music that plays before and after a service: asked of the brand's site once while the application runs,
 * and kept on the disk for a start without a network. None of it fails.
 */
export interface ServiceMusicFeed {
  /** Takes the copy on the disk, and never asks the network. */
  primeFromDisk(): void;
  /** Answers why the site couldn't be read; null where it could. */
  load(): Promise<string | null>;
  hasItems(): boolean;
  getItems(): readonly ServiceMusicFeedItem[];
  /** For another customer. */
  clear(): void;
}

export interface ServiceMusicFeedPorts {
  /** The document of a file of the site; null where there is none. Rejects when it can't be read. */
  readSiteFile(name: string): Promise<unknown>;
  /** Where the site's files lie: a copy of another site isn't this one's. */
  readonly contentSpace: string;
  readonly copy: {
    read(): string | null;
    write(text: string): Promise<void>;
    remove(): void;
  };
  nowMs(): number;
  readonly log: Log;
}

const FILES = ['v3/service-music.json', 'v2/service-music.json'];

interface Held {
  readonly items: readonly ServiceMusicFeedItem[];
  /** The address of the file that it came from. */
  readonly from: string;
}

export function createServiceMusicFeed(ports: ServiceMusicFeedPorts): ServiceMusicFeed {
  const { readSiteFile, contentSpace, copy, nowMs, log } = ports;
  let held: Held | null = null;
  let isAnswered = false;
  let loading: Promise<string | null> | null = null;
  const addressOf = (file: string) => `${contentSpace}/${file}`;

  function primeFromDisk(): void {
    if (held) return;
    const { url, feed } = recordOf(parseJson(copy.read() ?? ''));
    const isOurs = FILES.some((file) => addressOf(file) === url);
    if (isOurs && typeof url === 'string' && isFeed(feed)) held = { items: itemsOf(feed), from: url };
  }

  /** Null where the brand publishes none. */
  async function askSite(): Promise<{ readonly file: string; readonly feed: Feed } | null> {
    let failure: { readonly reason: unknown; readonly from: string } | null = null;
    for (const file of FILES) {
      // A copy of the present file is better than the previous one.
      if (failure && held?.from === failure.from) break;
      try {
        const feed = await readSiteFile(file);
        if (feed === null) continue;
        if (!isFeed(feed)) throw new Error('Feed has no items array');
        return { file, feed };
      } catch (reason) {
        failure = { reason, from: addressOf(file) };
      }
    }
    if (failure) throw failure.reason;
    return null;
  }

  async function load(): Promise<string | null> {
    primeFromDisk();
    try {
      const answer = await askSite();
      // The brand publishes none, or a web filter keeps it away for now.
      if (!answer) return null;
      isAnswered = true;
      const { file, feed } = answer;
      held = { items: itemsOf(feed), from: addressOf(file) };
      const tracks = held.items.length;
      if (tracks === 0) log.warn('downloads.service-feed.empty', {});
      else log.event('downloads.service-feed.loaded', { tracks, file });
      await copy.write(JSON.stringify({ url: held.from, saved_at: nowMs(), feed })).catch((failure) => {
        log.warn('downloads.service-feed.persist-failed', { reason: reasonOf(failure) });
      });
      return null;
    } catch (failure) {
      const reason = reasonOf(failure);
      log.warn('downloads.service-feed.unavailable', { reason, cached: held !== null });
      return reason;
    }
  }

  return {
    primeFromDisk,
    async load() {
      if (isAnswered) return null;
      loading ??= load().finally(() => {
        loading = null;
      });
      return loading;
    },
    hasItems: () => (held?.items.length ?? 0) > 0,
    getItems: () => held?.items ?? [],
    clear() {
      held = null;
      isAnswered = false;
      copy.remove();
    },
  };
}

type Feed = Readonly<Record<string, unknown>> & { readonly items: readonly unknown[] };

const isFeed = (value: unknown): value is Feed => isObject(value) && Array.isArray(value.items);

/** The first of each id. */
function itemsOf({ items }: Feed): readonly ServiceMusicFeedItem[] {
  const byId = new Map<string, ServiceMusicFeedItem>();
  for (const item of items.filter(isTrack)) if (!byId.has(item.id)) byId.set(item.id, item);
  return [...byId.values()];
}

const isTrack = (item: unknown): item is ServiceMusicFeedItem => isObject(item) && nonEmptyString(item.id);
