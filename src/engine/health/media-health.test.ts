/*
 * Checks which media events reach the field log, and with what facts. A bare event target with
 * settable fields stands in for the media element, and the tests move `nowMs` by hand, so gaps and
 * the limit on lines come out exact. Each test starts a watch, fires events by name and compares
 * the recorded lines; aborting the signal ends the watch.
 */
import { beforeEach, expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { type MediaHealthOptions, type WatchedElement, watchMediaHealth } from './media-health';

/**
 * Drops `readonly`, so that a test can change the fields while the watch reads them.
 */
type Facts = { -readonly [Name in keyof Omit<WatchedElement, 'addEventListener'>]: WatchedElement[Name] };

let nowMs: number;
let log: ReturnType<typeof createRecordingLog>;
beforeEach(() => {
  nowMs = 60_000;
  log = createRecordingLog();
});

function createElement() {
  const facts: Facts = {
    currentSrc: 'file:///a.mp4',
    src: '',
    currentTime: 0,
    error: null,
    networkState: 2,
    paused: false,
    readyState: 2,
  };
  const element = Object.assign(new EventTarget(), facts);
  return {
    element,
    says: (...types: string[]) => types.forEach((type) => void element.dispatchEvent(new Event(type))),
  };
}

/** Answers what ends the watch. */
function watch(element: WatchedElement, options: Partial<MediaHealthOptions> = {}) {
  const over = new AbortController();
  watchMediaHealth({ element, role: 'slide', log, until: over.signal, now: () => nowMs, ...options });
  return () => over.abort();
}

const said = () => log.lines.map(({ payload }) => payload?.msg);

it('is silent about a healthy start and what follows it', () => {
  const { element, says } = createElement();
  const detach = watch(element);
  // Nothing has played when these waits and the first `suspend` come, and the later `suspend`
  // finds the element paused. With no symptom counted, the end of the watch writes no line either.
  says('waiting', 'stalled', 'suspend', 'playing');
  element.paused = true;
  says('suspend');
  detach();
  expect(log.lines).toEqual([]);
});

it('tells a cut-out and how long it lasted, with what the owner knows by then', () => {
  const { element, says } = createElement();
  let groupId: string | null = null;
  const detach = watch(element, { meta: () => ({ groupId }) });
  says('playing');
  element.currentTime = 12.34567;
  says('stalled');
  groupId = 'group-1';
  nowMs += 900;
  says('waiting');
  // The gap runs from the first symptom, not from the `waiting` in between: 900 + 100.4 ms is
  // rounded to 1000, and `after` stays 'stalled'.
  nowMs += 100.4;
  // The second `playing` finds no open stall and writes nothing.
  says('playing', 'playing');
  detach();
  // A signal aborts once, so there is one closing line. The abort also took the listeners off, so
  // the `error` that follows isn't heard.
  detach();
  says('error');

  const facts = { currentTime: 12.346, readyState: 2, networkState: 2, paused: false, srcHash: '52e07a84' };
  expect(log.lines.map(({ name, payload }) => [name, payload])).toEqual([
    ['media-health', { msg: 'stalled', role: 'slide', groupId: null, ...facts }],
    ['media-health', { msg: 'waiting', role: 'slide', groupId, ...facts }],
    ['media-health', { msg: 'recovered', role: 'slide', groupId, ...facts, gapMs: 1000, after: 'stalled' }],
    ['media-health', { msg: 'element done', role: 'slide', groupId, events: 3, notLogged: 0 }],
  ]);
});

it('tells of a bed that waits before it has moved', () => {
  const { element, says } = createElement();
  watch(element, { role: 'bed' });
  says('waiting');
  nowMs += 40;
  says('playing');
  expect(said()).toEqual(['waiting', 'recovered']);
  expect(log.lines[1]?.payload).toMatchObject({ gapMs: 40, after: 'waiting' });
});

it('tells of an error at any time, of an element without a source too', () => {
  const { element, says } = createElement();
  // NaN is not finite, so the line carries null for the time.
  Object.assign(element, { currentSrc: '', currentTime: Number.NaN });
  watch(element);
  says('error');
  expect(log.lines[0]?.payload).toEqual({
    msg: 'error',
    role: 'slide',
    currentTime: null,
    readyState: 2,
    networkState: 2,
    paused: false,
    code: null,
  });
});

it('writes five symptoms, then one in ten seconds with the number held back', () => {
  const { element, says } = createElement();
  const detach = watch(element, { role: 'bed' });
  for (let symptom = 0; symptom < 7; symptom += 1) {
    says('stalled');
    nowMs += 200;
  }
  expect(said()).toHaveLength(5);
  // The fifth line was written 800 ms after the first, and the two stalls after it were held back.
  // This one comes at 10,900 ms, 10,100 after the last line, so it is written.
  nowMs += 9500;
  says('stalled');
  expect(log.lines.at(-1)?.payload).toMatchObject({ msg: 'stalled', sinceLast: 2 });
  // The stall closes although its end isn't written: the next one counts from its own start.
  says('playing');
  nowMs += 10_000;
  says('waiting');
  nowMs += 10_000;
  says('playing');
  expect(log.lines.at(-1)?.payload).toMatchObject({ gapMs: 10_000, after: 'waiting' });
  says('waiting');
  // Twelve events: eight stalls, two recoveries and two waits. The last wait came in the same
  // millisecond as the written recovery, so it was held back and is the one in `notLogged`.
  detach();
  expect(log.lines.at(-1)?.payload).toMatchObject({ events: 12, notLogged: 1 });
});
