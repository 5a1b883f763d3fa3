/*
 * Checks what is sent to the reporting service for a stored row, and how the service's answer is
 * read and its refusals are summed up by event and error code.
 */
import { expect, it } from 'vitest';
import { DOWNLOAD_EVENT_SESSION_ID } from '../../../../../shared/playback/playback-report-rules';
import type { UnsentEvent } from '../../../../db/playback/playback-report-repository';
import { reportEventOf } from './report-events';
import { readReportAnswer, summariseRejections } from './service-answer';

const row: UnsentEvent = {
  id: 1,
  sessionId: 'rep_1',
  serveId: 'serve',
  fileId: 'file',
  event: 'playback_ended',
  context: '',
  milestone: null,
  position: 12,
  durationPlayed: 0,
  error: '',
  eventTimestamp: 'then',
  createdAt: 1,
  sentAt: null,
  rejected: 0,
};

it('tells the service of a play, and of a download no more than that', () => {
  const common = { id: 'serve', event: 'playback_ended', timestamp: 'then' };
  // A `durationPlayed` of 0 is told, while the null milestone is left out: `toEqual` overlooks an
  // undefined key but not a null one.
  expect(reportEventOf(row)).toEqual({ ...common, session_id: 'rep_1', position: 12, duration_played: 0 });
  const told = { context: 'store_view', milestone: 'time_30', error: 'disk full' };
  expect(reportEventOf({ ...row, ...told, durationPlayed: null })).toEqual({
    ...common,
    ...told,
    session_id: 'rep_1',
    position: 12,
  });
  // The session id alone marks a download here: context, milestone, position and playing time are
  // dropped, though the row still holds them.
  expect(reportEventOf({ ...row, ...told, sessionId: DOWNLOAD_EVENT_SESSION_ID })).toEqual({
    ...common,
    error: 'disk full',
  });
});

it('sums up what the service refused of a batch that it took', () => {
  const sent = [
    { id: 'a', event: 'playback_started' },
    { id: 'a', event: 'playback_ended' },
    { id: 'b', event: 'download_started' },
  ];
  // Refusals name an id but no event. `a` was sent with two different events and becomes
  // `several`, 7 matches no sent id and becomes `unknown`, and the entry without an error is not
  // counted.
  const errors = [
    { id: 'a', error: 'serve_not_found' },
    { id: 'b', error: 'invalid_event' },
    { id: 'a', error: 'serve_not_found' },
    { id: 7, error: 'invalid_event' },
    { id: 'b' },
  ];
  const answer = readReportAnswer({ data: { accepted: 3, rejected: 1, errors } });
  expect(answer).toMatchObject({ accepted: 3, rejected: 1 });
  const summaries = summariseRejections(answer, sent);
  expect(summaries).toEqual([
    { event: 'several', code: 'serve_not_found', count: 2 },
    { event: 'download_started', code: 'invalid_event', count: 1 },
    { event: 'unknown', code: 'invalid_event', count: 1 },
  ]);
  expect(summariseRejections(answer, sent, 2)).toEqual(summaries.slice(0, 2));
  // An answer of the wrong shape gives nulls and an empty list instead of throwing.
  expect([null, 'x', { errors: 7 }].map(readReportAnswer)).toEqual(
    Array.from({ length: 3 }, () => ({ accepted: null, rejected: null, rejections: [] })),
  );
});
