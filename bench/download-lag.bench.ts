import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { openQueue } from './support/download-queue';
import { median } from './support/open-shell';
import { writeSongPack } from './support/song-pack';
import { longestStandstillMs } from './support/standstill';
import { serveStore } from './support/store-service';

// How long the process of a running service stands still at most while a gigabyte arrives in seven films and a song, which
// is unpacked too, in frames of the display. The delay of an idle process, which a busy machine has too, is told beside it.
const FILMS = 7;
const BYTES = 128 * 1024 * 1024;
const ROUNDS = 5;
const FRAME_MS = 1000 / 60;

const pack = join(mkdtempSync(join(tmpdir(), 'bench-pack-')), 'song-standard.zip');
process.on('exit', () => rmSync(dirname(pack), { recursive: true }));
writeSongPack(pack, BYTES);
const queue = openQueue(await serveStore(FILMS, BYTES, pack), FILMS, BYTES, { withSong: true });

const rounds: { readonly fetching: number; readonly idle: number }[] = [];
for (let round = 0; round < ROUNDS; round += 1) {
  const fetching = await longestStandstillMs(queue.fetchAll);
  queue.removeAll();
  await pause(500);
  rounds.push({ fetching, idle: await longestStandstillMs(() => pause(1000)) });
}
const fetching = rounds.map((round) => round.fetching);
console.log(
  `longest standstills ${fetching.map((ms) => ms.toFixed(1)).join(', ')} ms, idle ${median(rounds.map(({ idle }) => idle)).toFixed(1)} ms`,
);
console.log(`download-lag ratio ${(median(fetching) / FRAME_MS).toFixed(2)}`);
process.exit();
