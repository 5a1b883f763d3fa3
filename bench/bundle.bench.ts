/*
 * Writes ten daily log files to a temporary folder, then has bundleLogs pack them once a round and
 * measures the longest standstill meanwhile. Each round also measures a second of plain waiting,
 * as the idle figure. The median bundling standstill, divided by the length of one display frame,
 * is the ratio at the end.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { bundleLogs } from '../src/main/diagnostics/bundle/log-bundle';
import { createGatheringDisk } from '../src/main/host/disk/forgiving-ports';
import { silentLog } from '../src/shared/log';
import { median } from './support/open-shell';
import { longestStandstillMs } from './support/standstill';

// How long the process of a running service stands still at most while 100 MB of logs, ten full days, are packed for support,
// in frames of the display. The delay of an idle process, which a busy machine has too, is told beside it.
const DAYS = 10;
const DAY_BYTES = 10_000_000;
const ROUNDS = 5;
const FRAME_MS = 1000 / 60;

const folder = mkdtempSync(join(tmpdir(), 'bundle-bench-'));
// Exit listeners can do synchronous work only, hence rmSync. It runs also when a round throws.
process.on('exit', () => rmSync(folder, { recursive: true }));
for (let ago = 0; ago < DAYS; ago += 1) {
  const day = new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10);
  writeFileSync(join(folder, `player-${day}.log`), linesOf(day));
}

function linesOf(day: string): string {
  const slides = Array.from({ length: 30 }, () => crypto.randomUUID());
  const lines: string[] = [];
  // Length counts characters, which equal bytes here because the lines are plain ASCII. The sum
  // grows after each pass, so the last line may run past DAY_BYTES by less than its own length.
  for (let bytes = 0; bytes < DAY_BYTES; bytes += lines.at(-1)?.length ?? 0) {
    const at = lines.length;
    const extra = { slideId: slides[Math.floor(at / 20) % slides.length], atSec: at % 300, onBattery: null };
    lines.push(
      `${JSON.stringify({ t: `${day}T10:00:00.${at}Z`, level: 'event', src: 'main', msg: 'playback', extra })}\n`,
    );
  }
  return lines.join('');
}

async function bundleAll(): Promise<void> {
  const ports = { folder, now: Date.now, disk: createGatheringDisk(), log: silentLog };
  const bundle = await bundleLogs(ports, { message: 'The sound stopped.' });
  // A bundle that lacks days would be quicker to make, so it must fail here and not count as a
  // round.
  if (!('archive' in bundle) || bundle.daysIncluded.length < DAYS) throw new Error('Not all days are in the bundle');
}

const rounds: { readonly bundling: number; readonly idle: number }[] = [];
for (let round = 0; round < ROUNDS; round += 1) {
  const bundling = await longestStandstillMs(bundleAll);
  rounds.push({ bundling, idle: await longestStandstillMs(() => pause(1000)) });
}
const bundling = rounds.map((round) => round.bundling);
console.log(
  `longest standstills ${bundling.map((ms) => ms.toFixed(1)).join(', ')} ms, idle ${median(rounds.map(({ idle }) => idle)).toFixed(1)} ms`,
);
console.log(`bundle ratio ${(median(bundling) / FRAME_MS).toFixed(2)}`);
