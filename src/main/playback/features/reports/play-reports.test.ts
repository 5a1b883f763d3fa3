/*
 * Runs the play reports on a fake clock and checks which events reach the store and how many
 * seconds each play claims. Most tests put the reports under a playback session, whose play,
 * pause, seek and slide changes open and close the plays. Session and reports must share one clock
 * for the seconds to agree. Reading the stored events through `told` passes a second and empties
 * the list, so the order of reads and steps matters.
 */
import { expect, it } from 'vitest';
import { createRecordingLog } from '../../../../shared/testing/recording-log';
import type { NewPlaybackEvent } from '../../../db/playback/playback-report-repository';
import { createFakeTime } from '../../testing/fake-time';
import { createSessionRig } from '../../testing/session-rig';
import { film, playlistOf, still } from '../../testing/slides';
import { createPlayReports } from './play-reports';

type Changes = Parameters<typeof film>[1];

/**
 * The song is long enough for `time_30`, which comes before its `percent_25` at 60 seconds. The
 * clip and the loop are under 30 seconds and get no `time_30`.
 */
const FILE_SEC = { song: 240, clip: 20, loop: 10 } as const;

/** A video that its owners are paid for. */
const licensed = (id: keyof typeof FILE_SEC, changes: Changes = {}) =>
  film(id, { reportPlayback: true, serveId: `serve-${id}`, fileDurationSeconds: FILE_SEC[id], ...changes });

function createReports(time = createFakeTime(), log = createRecordingLog()) {
  const stored: NewPlaybackEvent[] = [];
  let isHeld = false;
  const reports = createPlayReports({
    clock: time.clock,
    now: time.clock,
    timers: time.timers,
    random: () => 0.5,
    // Asked for previews alone, since slides carry their own file data. The 0 for `own` makes its
    // preview be turned down.
    fileOf: (fileId) => ({
      productId: 'product',
      productTitle: 'Grace',
      variantTitle: null,
      filename: null,
      serveId: `serve-${fileId}`,
      reportPlayback: fileId === 'own' ? 0 : 1,
      durationSeconds: 100,
    }),
    store(events) {
      if (isHeld) throw new Error('database is locked');
      stored.push(...events);
    },
    stored: { getUnsent: () => [], markSent: () => undefined, markRejected: () => undefined },
    send: async () => ({ kind: 'sent' }),
    log,
  });
  return {
    reports,
    time,
    log,
    stored,
    /** Another program holds the database, or lets it go. */
    hold(held: boolean) {
      isHeld = held;
    },
    /** What was stored since the last look, each as the file, what happened and how long it had played. */
    told() {
      // Gives the queue time to write. A film that still plays counts this second too.
      time.pass(1000);
      // `splice` empties the same array that `store` goes on filling. A `durationPlayed` of 0 is
      // kept, as in `clip ended 0`, while a missing one adds nothing.
      return stored
        .splice(0)
        .map(({ fileId, event, milestone, durationPlayed }) =>
          [fileId, milestone ?? event.replace('playback_', ''), durationPlayed ?? []].flat().join(' '),
        );
    },
  };
}

function service(slides: Parameters<typeof playlistOf>[0]) {
  const made: ReturnType<typeof createReports>[] = [];
  const rig = createSessionRig({
    fileSeconds: FILE_SEC,
    // Runs while the rig is being made and takes over its time, so that the reports count the same
    // milliseconds that the session plays.
    features(_, log, time) {
      const desk = createReports(time, log as ReturnType<typeof createRecordingLog>);
      made.push(desk);
      return { reports: desk.reports };
    },
  });
  const [desk] = made;
  if (!desk) throw new Error('no reports');
  rig.session.start(playlistOf(slides));
  return { ...rig, ...desk };
}

// The song sounds for 0.5 + 2.7 + 27 seconds, and 30.2 is told as 30. The seek to 200 lies past
// the 75 percent mark at 180, yet brings no percent milestone, and the minute on pause adds
// nothing.
it('counts the time that a file sounded, not the places it was moved to', () => {
  const { session, time, told, stored } = service([licensed('song', { reportTitle: 'Grace' }), still('end')]);
  expect(told()).toEqual([]);
  // `told` has just passed 1000 ms, so this is when the slide came on air, which the start event
  // bears even if play begins later.
  const openedMs = time.clock() - 1000;
  session.play();
  time.pass(500);
  session.seek(200);
  time.pass(2700);
  session.pause();
  time.pass(60_000);
  expect(stored[0]).toMatchObject({
    serveId: 'serve-song',
    event: 'playback_started',
    context: 'presentation_mode',
    itemTitle: 'Grace',
    eventTimestamp: new Date(openedMs).toISOString(),
  });
  session.play();
  time.pass(27_000);
  session.next();
  expect(told()).toEqual(['song started', 'song time_30', 'song ended 30']);
});

// In 30 seconds the clip passes its marks at 5, 10, 15 and 19.75 seconds, and the service leaves
// it before the full 20, so 19 is told. Even 20 ms of sound is enough for a start and an end of 0.
it.each([
  ['to its end', 30_000, ['percent_25', 'percent_50', 'percent_75', 'percent_100', 'ended 19']],
  ['for a moment', 20, ['ended 0']],
  ['never', 0, []],
])('reports a short film that plays %s', (_, ms, events) => {
  const { session, time, told, log } = service([licensed('clip'), still('end')]);
  if (ms > 0) session.play();
  time.pass(ms);
  session.next();
  expect(told()).toEqual(events.length > 0 ? ['clip started', ...events.map((event) => `clip ${event}`)] : []);
  const suppressed = log.lines.filter(({ name }) => name === 'playback.reporting.zero-play-suppressed');
  expect(suppressed).toHaveLength(ms > 0 ? 0 : 1);
});

it.each<[string, Changes]>([
  ['from its first second', {}],
  ['from where it is trimmed, with its end faded into its start', { startTime: 2, loopCrossfade: 3 }],
])('reports each lap of a film that loops %s as a play', (_, changes) => {
  const { session, time, told } = service([licensed('loop', { loop: true, ...changes })]);
  session.play();
  const lapSec = FILE_SEC.loop - (changes?.startTime ?? 0);
  // Two and a half laps in milliseconds: 25 000 for the whole film, 20 000 when it starts at 2.
  // The third lap is begun, hence three starts. With the fade, a jump counts as a lap when it goes
  // from beyond 7 seconds to below 6.
  time.pass(lapSec * 2500);
  session.pause();
  expect(told().filter((event) => event === 'loop started')).toHaveLength(3);
});

it('reports each film of a slideshow once, however often the show comes round', () => {
  const inShow = { isGroupChild: true, groupId: 'show', groupLoop: true };
  const { session, time, told } = service([
    licensed('clip', { ...inShow, id: 'a', groupChildSourceId: 'row-a' }),
    licensed('loop', { ...inShow, id: 'b', groupChildSourceId: 'row-b' }),
    still('end'),
  ]);
  session.play();
  const started = () => told().filter((event) => event.endsWith('started'));
  time.pass(100_000);
  expect(started()).toEqual(['clip started', 'loop started']);
  // Going out of the show and back forgets which of its films had their play, so both count once
  // more.
  session.next();
  session.previous();
  time.pass(40_000);
  expect(started()).toEqual(['clip started', 'loop started']);
});

it('counts no time in which the player waits for its file', () => {
  const { session, time, told } = service([licensed('song')]);
  session.play();
  time.pass(1000);
  // The wait closes the running stretch and its end opens another: 1 + 1 seconds are told, the 8
  // between are not.
  session.handleMediaStall({ buffering: true });
  time.pass(8000);
  session.handleMediaStall({ buffering: false });
  time.pass(1000);
  session.stop();
  expect(told()).toEqual(['song started', 'song ended 2']);
});

it.each([true, false])("reports an editor's slide as tried out, opened as a single: %s", (asSingle) => {
  const { session, time, stored } = service([still('one')]);
  session.startPreview(licensed('song'), { asSingle, confirmed: true });
  session.play();
  time.pass(2000);
  session.stop();
  time.pass(1000);
  expect(stored.map(({ context }) => context)).toEqual(['slide_view', 'slide_view']);
});

it('keeps reports until the database takes them', () => {
  const { reports, time, told, hold, log } = createReports();
  reports.slideEntered(licensed('song'), { playing: true, positionSec: 0 });
  time.pass(5000);
  hold(true);
  // Ending the play queues its start too, since no pause or milestone check came before; hence the
  // count of 2 in the failed write.
  reports.endPlay(5);
  expect(told()).toEqual([]);
  expect(log.lines).toMatchObject([{ name: 'playback.reporting.store-failed', payload: { count: 2 } }]);
  hold(false);
  time.pass(10_000);
  expect(told()).toEqual(['song started', 'song ended 5']);
});

it("reports a preview beside the service, which goes first and doesn't move the preview's time", () => {
  const { session, reports, time, told, log } = service([still('welcome'), licensed('song')]);
  const begin = (fileId: string) => reports.preview({ kind: 'start', fileId, context: 'slide_view' }).started;
  expect([begin('own'), reports.preview({ kind: 'playing', positionSec: 0 }).started]).toEqual([false, false]);
  expect(begin('draft')).toBe(true);
  reports.preview({ kind: 'playing', positionSec: 0 });
  session.play();
  time.pass(2000);
  // Pausing the session leaves the preview running, so the preview gets 2 + 2 seconds.
  session.pause();
  time.pass(2000);
  session.play();
  // The licensed song comes on air here, which ends the preview at 4 seconds.
  session.next();
  time.pass(3000);
  expect(begin('other')).toBe(false);
  expect(log.lines.at(-1)).toMatchObject({ name: 'playback.reporting.preview-refused', payload: { fileId: 'other' } });
  // The preview is closed by now, so this late end adds no second `draft ended`.
  reports.preview({ kind: 'end', positionSec: 7 });
  session.stop();
  expect(told()).toEqual(['draft started', 'draft ended 4', 'song started', 'song ended 3']);
});
