import type { FieldFacts, Log } from '../../shared/log';
import { round } from '../../shared/values/rounding';
import { fingerprint } from '../../shared/values/texts/fingerprint';

export interface MediaHealthOptions {
  readonly element: WatchedElement;
  /** What the element is for, as field logs name it. */
  readonly role: 'slide' | 'bg-video' | 'bg-loop-clone' | 'group-bg' | 'pad' | 'bed';
  readonly log: Pick<Log, 'event'>;
  /** Aborted when the element's player is over. */
  readonly until: AbortSignal;
  /** Further facts, asked for at each line: some come late. */
  readonly meta?: () => FieldFacts;
  /** Milliseconds that no change of the system's clock moves. */
  readonly now?: () => number;
}

export type WatchedElement = Pick<
  HTMLMediaElement,
  'addEventListener' | 'currentSrc' | 'currentTime' | 'error' | 'networkState' | 'paused' | 'readyState' | 'src'
>;

/** So many symptoms of one element are always written; a broken file repeats its own several times a second. */
const FREE_LINES = 5;
const LINE_INTERVAL_MS = 10_000;

/** Writes each symptom of a dropout to the field log, and touches nothing. */
export function watchMediaHealth(options: MediaHealthOptions): void {
  const { element, role, log, until: signal, meta = () => ({}), now = () => performance.now() } = options;
  let count = 0;
  let suppressed = 0;
  let lastAt = 0;
  let hasPlayed = false;
  let stall: { readonly since: number; readonly after: string } | null = null;

  function write(msg: string, facts?: FieldFacts) {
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

  element.addEventListener('waiting', onStall, { signal });
  element.addEventListener('stalled', onStall, { signal });
  element.addEventListener(
    'suspend',
    () => {
      // Whatever has fetched far enough ahead suspends.
      if (hasPlayed && !element.paused) write('suspend');
    },
    { signal },
  );
  element.addEventListener('error', () => write('error', { code: element.error?.code ?? null }), { signal });
  element.addEventListener(
    'playing',
    () => {
      hasPlayed = true;
      if (!stall) return;
      const { since, after } = stall;
      stall = null;
      write('recovered', { gapMs: Math.round(now() - since), after });
    },
    { signal },
  );

  signal.addEventListener('abort', () => {
    if (count === 0) return;
    log.event('media-health', { msg: 'element done', role, ...meta(), events: count, notLogged: suppressed });
  });
}
