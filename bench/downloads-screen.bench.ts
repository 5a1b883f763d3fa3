/*
 * Runs the state behind the Downloads screen without a window, on a test bridge whose answers are
 * wrapped to count requests. Films are then added one by one, each announced by an event, and the
 * requests made after opening are divided by the number of films. A ratio of 1 means one request a
 * film.
 */
import { createDownloads } from '../src/renderer/ui/screens/downloads/state/downloads';
import { holding, song } from '../src/renderer/ui/screens/downloads/testing/example-downloads';
import { createTestBridge } from '../src/renderer/ui/testing/test-bridge';
import { allDownloads, downloadedFile } from '../src/renderer/ui/window/downloads/testing/downloaded-file';
import { silentLog } from '../src/shared/log';

// A hundred films land within two seconds while Downloads shows three hundred songs. Against one request a film: what the
// screen asks of the main process meanwhile. It has to end on the last state.
const FILMS = 100;
const EVERY_MS = 20;
const REST_MS = 2500;

const files = Array.from({ length: 300 }, (_, index) => song(`Song ${index}`));
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

let asked = 0;
/**
 * Each request gets a fresh copy of the list as it is then, so films added later show up only in
 * later answers.
 */
const answers = { ...holding(), 'dm:get-all-downloads': () => allDownloads({ completed: [...files] }) };
const counted = Object.entries(answers).map(([channel, answer]) => [
  channel,
  (...args: readonly unknown[]) => {
    asked += 1;
    return Reflect.apply(answer, undefined, args);
  },
]);
const bridge = createTestBridge({ answers: Object.fromEntries(counted) });
const nobody = async () => false;
const playArrangement = () => Promise.reject(new Error('nothing plays'));
const downloads = createDownloads({
  api: bridge.api,
  log: silentLog,
  playSingle: nobody,
  openChooser: nobody,
  playArrangement,
});
const stop = downloads.start();
await wait(100);
/**
 * What was asked up to here belongs to opening and is subtracted below.
 */
const toOpen = asked;

for (let film = 0; film < FILMS; film += 1) {
  const fileId = `film ${film}`;
  // The list changes before the event, so that a request set off by it already finds the film.
  files.unshift(downloadedFile({ file_id: fileId, product_id: fileId, media_type: 'video', status: 'completed' }));
  bridge.push('download-manager:download-complete', { fileId, productId: fileId, variantId: null, itemId: fileId });
  await wait(EVERY_MS);
}
// Requests that come late still have to be counted, and their answers applied, before the check
// for all 400 items.
await wait(REST_MS);
stop();

const listed = downloads.library.state.getState().items.size;
if (listed !== files.length) throw new Error(`${listed} items are listed of ${files.length}`);
console.log(`downloads-screen ${toOpen} requests to open, ${asked - toOpen} while ${FILMS} files landed`);
console.log(`downloads-screen ratio ${((asked - toOpen) / FILMS).toFixed(2)}`);
