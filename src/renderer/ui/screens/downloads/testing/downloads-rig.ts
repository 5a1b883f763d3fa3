/*
 * Starts the downloads state without any view, over a test bridge and mock ports, for tests to
 * drive. The file list and the bridge are handed back, so a test can change what the computer
 * holds or how a call is answered, then have it read again.
 */
import { vi } from 'vitest';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { silentLog } from '../../../../../shared/log';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { allDownloads } from '../../../window/downloads/testing/downloaded-file';
import { toasts } from '../../../window/toasts/toasts';
import { createDownloads, type DownloadsPorts } from '../state/downloads';
import { holding } from './example-downloads';

/**
 * Promise callbacks that are already queued, and those they queue in turn, run before this
 * resolves. Work that waits on a timer may need longer.
 */
export const settle = () => new Promise(setImmediate);

/** What was said last, with its tone. */
export const said = (): string | undefined =>
  toasts
    .getState()
    .map(({ kind, message }) => `${kind}: ${message}`)
    .at(-1);

/** The screen without its views, over a computer whose files a test may change. */
export async function startDownloads(held: readonly DownloadedFile[], answers: Answers = {}) {
  // A copy, so that changes by a test don't reach the caller's array. The statuses are sorted out
  // at every call, so a file pushed later is in the next read.
  const files = [...held];
  const inStatus = (wanted: string) => files.filter(({ status }) => status === wanted);
  const bridge = createTestBridge({
    answers: {
      ...holding(),
      'dm:get-all-downloads': () =>
        allDownloads({
          ...{ pending: inStatus('pending'), downloading: inStatus('downloading'), paused: inStatus('paused') },
          ...{ failed: inStatus('failed'), completed: inStatus('completed') },
        }),
      ...answers,
    },
  });
  const ports = {
    playSingle: vi.fn<DownloadsPorts['playSingle']>(async () => true),
    openChooser: vi.fn<DownloadsPorts['openChooser']>(async () => true),
    playArrangement: vi.fn<DownloadsPorts['playArrangement']>(),
  };
  const downloads = createDownloads({ api: bridge.api, log: silentLog, ...ports });
  const stop = downloads.start();
  // Lets the first reads land; without it itemOf could throw for an item that is merely not read
  // yet.
  await settle();
  const itemOf = (key: string) => {
    const item = downloads.library.state.getState().items.get(key);
    if (!item) throw new Error(`${key} isn't listed`);
    return item;
  };
  return { ...downloads, ...ports, bridge, files, itemOf, stop };
}
