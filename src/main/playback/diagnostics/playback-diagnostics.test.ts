/*
 * Runs the diagnostics against a recording log and checks the lines written when a slide goes on
 * air, fails or ends. The session and the file facts are fixed, so only the slide and the
 * session's changed fields vary. The last table checks the reader that turns a window's report
 * into the error passed in.
 */
import { expect, it } from 'vitest';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { newLiveSession } from '../session/state/live-session';
import { describeMediaError } from './media-error';
import { createPlaybackDiagnostics } from './playback-diagnostics';

const facts = {
  variantId: 'hd',
  extension: 'mp4',
  bytesOnDisk: 999,
  expectedBytes: 1000,
  sizeMismatch: true,
  status: 'completed',
};
const film = preparedSlide({ slideType: 'media', mediaType: 'video', fileId: 'film', mediaUrl: 'qxmedia://play/film' });

/**
 * The session begins at occupancy 0, before any slide was on air; a test overrides just the fields
 * it needs.
 */
function diagnosticsOf(changes: { occupancyId?: number; slideDuration?: number } = {}) {
  const log = createRecordingLog();
  const session = newLiveSession({ tag: 'playlist', slides: [film], sessionId: 's', mode: 'dual', occupancyId: 0 });
  const live = { ...session, ...changes };
  const mediaFacts = { describe: () => facts, headerHex: () => '3c68746d' };
  return { log, diagnostics: createPlaybackDiagnostics({ log, mediaFacts, session: () => live }) };
}

it('writes what each slide plays from as it goes on air', () => {
  // Infinity has no form in JSON and would be written as null, so an endless slide is logged as a
  // word.
  const { log, diagnostics } = diagnosticsOf({ occupancyId: 3, slideDuration: Number.POSITIVE_INFINITY });
  diagnostics.slideLoaded(film);
  expect(log.lines.map(({ name, payload }) => [name, payload])).toMatchObject([
    ['playback.timeline.recorded', { category: 'slide-change', occupancyId: 3, configuredSec: 'infinite' }],
    ['playback.source', { context: 'playlist', fileId: 'film', variantId: 'hd', source: 'local', host: null }],
  ]);
});

it('names only the host of a stream', () => {
  const { log, diagnostics } = diagnosticsOf();
  // The query holds a made-up grant, which must not show up in any line, as the search through the
  // whole log below confirms.
  diagnostics.mediaFailed(
    { ...film, mediaUrl: 'https://media.example/films/1?grant=secret' },
    describeMediaError('stopped'),
  );
  expect(log.lines.map(({ payload }) => payload)).toMatchObject([
    { slideId: film.id, code: null, message: 'stopped' },
    { source: 'stream', host: 'media.example', headerHex: null },
  ]);
  expect(JSON.stringify(log.lines)).not.toContain('secret');
});

it('shows the start of a local file that failed', () => {
  const { log, diagnostics } = diagnosticsOf();
  diagnostics.mediaFailed(film, { code: 4, message: null, occupancyId: null });
  // The first line is the error itself; the second tells the source.
  expect(log.lines[1]?.payload).toMatchObject({ sizeMismatch: true, headerHex: '3c68746d' });
});

it('writes no end before the very first slide', () => {
  const first = diagnosticsOf();
  first.diagnostics.slideEnded();
  const later = diagnosticsOf({ occupancyId: 1 });
  later.diagnostics.slideEnded();
  expect([first.log.lines.length, later.log.lines.length]).toEqual([0, 1]);
});

// Fields are not converted: an occupancy id of 7 as a number becomes null, while the text '7' is
// kept.
it.each([
  ['a bare text', 'gone', { code: null, message: 'gone', occupancyId: null }],
  ['a whole report', { code: 4, message: 'gone', occupancyId: '7' }, { code: 4, message: 'gone', occupancyId: '7' }],
  ['fields of other kinds', { code: {}, message: 1, occupancyId: 7 }, { code: null, message: null, occupancyId: null }],
  ['nothing', undefined, { code: null, message: null, occupancyId: null }],
])('reads a media error from %s', (_, report, read) => {
  expect(describeMediaError(report)).toEqual(read);
});
