/*
 * Tests the playback log's store, and how a row of it is put into words. The bridge answers by
 * hand or fails, to check that late answers are dropped and that a failure is told.
 */
import { afterEach, expect, it } from 'vitest';
import type { PlaybackLogRow } from '../../../../../shared/ipc/reporting';
import { createTestBridge } from '../../../testing/test-bridge';
import { toasts } from '../../../window/toasts/toasts';
import { createQuestion } from '../../../window/tools/question';
import { logLine } from '../facts/log-line';
import { playRow } from '../testing/play-row';
import { createPlaybackLogStore } from './playback-log';

afterEach(() => toasts.setState([], true));

it('shows the rows of the filter pressed last, whichever answer comes first', async () => {
  const answers: ((rows: readonly PlaybackLogRow[]) => void)[] = [];
  const { api } = createTestBridge({
    answers: { 'playback:get-log': () => new Promise((resolve) => answers.push(resolve)) },
  });
  const log = createPlaybackLogStore({ api, question: createQuestion() });
  // Both reads are started before either is answered. The second answer is then given first, and
  // the late first one must not replace it.
  const reads = [log.read('sent'), log.read('rejected')];
  answers[1]?.([playRow({ id: 2 })]);
  answers[0]?.([playRow({ id: 1 })]);
  await Promise.all(reads);
  expect(log.getState()).toMatchObject({ filter: 'rejected', rows: [{ id: 2 }] });
});

it('says when the sent reports couldn’t be cleared', async () => {
  const { api } = createTestBridge({
    answers: {
      'playback:get-log': () => [],
      'playback:clear-sent'() {
        throw new Error('busy');
      },
    },
  });
  const question = createQuestion();
  const log = createPlaybackLogStore({ api, question });
  // Not awaited yet, as it stops at the question until that is answered.
  const clearing = log.clearSent();
  question.answer(true);
  await clearing;
  expect(toasts.getState()).toHaveLength(1);
});

// Rejected wins over a time of sending, and an item's title over the file's. A position of 0 is
// drawn as '0s', a missing one as a dash. An unreadable time gives null.
it.each<[row: Partial<PlaybackLogRow>, line: object]>([
  [{ rejected: 1, sent_at: 5 }, { status: 'Rejected' }],
  [{ sent_at: 5 }, { status: 'Sent' }],
  [
    { item_title: 'Welcome', file_title: 'w.mp4' },
    { status: 'Pending', title: 'Welcome' },
  ],
  [
    { position: 0, milestone: 'time_30' },
    { position: '0s', countsPlay: true, title: '—' },
  ],
  [{ milestone: 'percent_50' }, { position: '—', countsPlay: false }],
  [{ event_timestamp: 'soon' }, { at: null }],
])('draws %j as %j', (row, line) => {
  expect(logLine(playRow(row))).toMatchObject(line);
});
