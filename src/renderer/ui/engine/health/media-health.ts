import type { Log, LogPayload } from '../../../../shared/log';
import { fingerprint } from '../../../../shared/values/fingerprint';
import { round } from '../../../../shared/values/rounding';

export interface MediaHealthOptions {
  readonly element: WatchedElement;
  /** What the element is for, as field logs name it. */
  readonly role: 'slide' | 'bg-video' | 'bg-loop-clone' | 'group-bg' | 'pad' | 'bed';
  readonly log: Pick<Log, 'event'>;
  /** Further facts, asked for at each line: some come late. */
  readonly meta?: () => LogPayload;
  /** Milliseconds that no change of the system's clock moves. */
  readonly now?: () => number;
}

export type WatchedElement = Pick<
  HTMLMediaElement,
  'addEventListener' | 'currentSrc' | 'currentTime' | 'error' | 'networkState' | 'paused' | 'readyState' | 'src'
>;

export interface MediaHealthWatch {
  detach(): void;
}

/** The watches of a player with several elements. */
export interface MediaHealthWatchers {
  watch(options: MediaHealthOptions): void;
  detach(element: WatchedElement | null): void;
  detachAll(): void;
}

/** So many symptoms of one element are always written; a broken file repeats its own several times a second. */
const FREE_LINES = 5;
const LINE_INTERVAL_MS = 10_000;

const watched = new WeakSet<WatchedElement>();

/**
 * Writes each symptom of a dropout to the field log for as long as the element lives, and touches nothing. An element
 * has one watch, whoever asks for it first.
 */
export function watchMediaHealth({
  element,
  role,
  log,
  meta = () => ({}),
  now = () => performance.now(),
}: MediaHealthOptions): MediaHealthWatch {
  if (watched.has(element)) return { detach: () => undefined };
  watched.add(element);

  const detached = new AbortController();
  let count = 0;
  let suppressed = 0;
  let lastAt = 0;
  let hasPlayed = false;
  let stall: { readonly since: number; readonly after: string } | null = null;

  function write(msg: string, facts?: LogPayload) {
    const at = now();
    count += 1;
    if (count > FREE_LINES && at - lastAt < LINE_INTERVAL_MS) {
      suppressed += 1;
      return;
    }
    lastAt = at;
    const source = element.currentSrc || element.src;
    log.event('media-health', {
      msg,
      role,
      ...meta(),
      currentTime: Number.isFinite(element.currentTime) ? round(element.currentTime, 3) : null,
      readyState: element.readyState,
      networkState: element.networkState,
      paused: element.paused,
      ...(source && { srcHash: fingerprint(source) }),
      ...(suppressed > 0 && { sinceLast: suppressed }),
      ...facts,
    });
    suppressed = 0;
  }

  function onStall({ type }: Event) {
    // Every healthy start waits for its first data. A bed opens its next track long ahead, so there a wait is a fault.
    if (role !== 'bed' && !(hasPlayed && element.currentTime > 0)) return;
    stall ??= { since: now(), after: type };
    write(type);
  }

  const until = { signal: detached.signal };
  element.addEventListener('waiting', onStall, until);
  element.addEventListener('stalled', onStall, until);
  element.addEventListener(
    'suspend',
    () => {
      // Whatever has fetched far enough ahead suspends.
      if (hasPlayed && !element.paused) write('suspend');
    },
    until,
  );
  element.addEventListener('error', () => write('error', { code: element.error?.code ?? null }), until);
  element.addEventListener(
    'playing',
    () => {
      hasPlayed = true;
      if (!stall) return;
      const { since, after } = stall;
      stall = null;
      write('recovered', { gapMs: Math.round(now() - since), after });
    },
    until,
  );

  return {
    detach() {
      if (detached.signal.aborted) return;
      detached.abort();
      watched.delete(element);
      if (count > 0) {
        log.event('media-health', { msg: 'element done', role, ...meta(), events: count, notLogged: suppressed });
      }
    },
  };
}

export function createMediaHealthWatchers(): MediaHealthWatchers {
  const watches = new Map<WatchedElement, MediaHealthWatch>();
  return {
    watch(options) {
      if (!watches.has(options.element)) watches.set(options.element, watchMediaHealth(options));
    },
    detach(element) {
      if (!element) return;
      watches.get(element)?.detach();
      watches.delete(element);
    },
    detachAll() {
      for (const watch of watches.values()) watch.detach();
      watches.clear();
    },
  };
}
