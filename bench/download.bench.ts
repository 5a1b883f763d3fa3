/*
 * Times the download queue against plain fetches of the same files from one local store, and
 * prints the ratio of the medians; above 1, the queue is slower. Both sides write into the queue's
 * folder, and each clears its files before the other starts.
 */
import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { setTimeout as pause } from 'node:timers/promises';
import { openQueue } from './support/download-queue';
import { median } from './support/open-shell';
import { serveStore } from './support/store-service';

// A gigabyte in eight files through the download queue, against the same files fetched one after another straight to disk.
const FILES = 8;
/**
 * Eight times 128 MiB make 1,073,741,824 bytes.
 */
const BYTES = 128 * 1024 * 1024;
const ROUNDS = 5;

const origin = await serveStore(FILES, BYTES);
const queue = openQueue(origin, FILES, BYTES);

async function fetchBare(): Promise<void> {
  for (let index = 0; index < FILES; index += 1) {
    const { body } = await fetch(`${origin}/bytes/file${index}`);
    // The cast bridges the two declared types of a web stream. The pipeline resolves once the file
    // is written, so the next fetch starts only then.
    await pipeline(Readable.fromWeb(body as ReadableStream), createWriteStream(join(queue.folder, `bare${index}`)));
  }
}

async function timed(run: () => Promise<void>): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}

// In turns, so that a busy machine slows both alike.
const rounds: { readonly queued: number; readonly bare: number }[] = [];
for (let round = 0; round < ROUNDS; round += 1) {
  const queued = await timed(queue.fetchAll);
  // Clearing up and resting stay outside the timed spans.
  queue.removeAll();
  await pause(500);
  const bare = await timed(fetchBare);
  await Promise.all(Array.from({ length: FILES }, (_, index) => rm(join(queue.folder, `bare${index}`))));
  await pause(500);
  rounds.push({ queued, bare });
}
const [queued, bare] = [median(rounds.map((round) => round.queued)), median(rounds.map((round) => round.bare))];
console.log(`1 GB in ${FILES} files: queue ${queued.toFixed(0)} ms, bare ${bare.toFixed(0)} ms`);
console.log(`download ratio ${(queued / bare).toFixed(2)}`);
// Ends the process without waiting for handles that are still open.
process.exit();
