/*
 * Measures how fast a page reads one large file range by range, through a file URL in the shell
 * and from a small HTTP server in this process. The page waits for a URL, reads all ranges and
 * sends back the seconds, which `read` turns into megabytes a second. The ratio compares
 * throughput, so above 1 the shell's route is the faster one.
 */
import { createReadStream, mkdtempSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { median, openShell } from './support/open-shell';

// A page reads a file of 300 MB in ranges, over the media route and from the barest file server there is.
const SIZE = 300 * 1024 * 1024;
const RANGE = 8 * 1024 * 1024;
const ROUNDS = 7;

const folder = mkdtempSync(join(tmpdir(), 'bench-media-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
const file = join(folder, 'film.mp4');
writeFileSync(file, 'film');
// Truncating to a greater size lengthens the file; all after the first four bytes reads as zeros.
truncateSync(file, SIZE);

const server = createServer(({ headers }, response) => {
  // `bytes=0-8388607` gives 0 and 8388607, both inclusive, hence the 1 added to the length.
  // Without a range header both are 0, which sends the first byte.
  const [start = 0, end = 0] = (headers.range ?? '').replace('bytes=', '').split('-').map(Number);
  response.writeHead(206, {
    'access-control-allow-origin': '*',
    'access-control-allow-headers': 'range',
    'content-length': end - start + 1,
    'content-range': `bytes ${start}-${end}/${statSync(file).size}`,
    'cache-control': 'no-store',
  });
  createReadStream(file, { start, end, highWaterMark: 256 * 1024 }).pipe(response);
});
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
const address = server.address();
const port = address && typeof address === 'object' ? address.port : 0;

const { shell, open, end } = await openShell();
const finished = new Map<string, (seconds: number) => void>();
shell.messages.on('read', (url, seconds) => finished.get(String(url))?.(Number(seconds)));
/**
 * 300 MiB in steps of 8 make 38 requests, the last of them for only 4 MiB. Each body is read to
 * its end and dropped before the next request.
 */
const window = await open(`
  desktopBridge.on('read', async (url) => {
    const started = performance.now();
    for (let start = 0; start < ${SIZE}; start += ${RANGE}) {
      const range = 'bytes=' + start + '-' + (Math.min(start + ${RANGE}, ${SIZE}) - 1);
      const reader = (await fetch(url, { headers: { range } })).body.getReader();
      while (!(await reader.read()).done);
    }
    desktopBridge.send('read', url, (performance.now() - started) / 1000);
  });`);

function read(url: string): Promise<number> {
  return new Promise((resolve) => {
    // Registered before the push, so that the answer finds its resolver. The URL is the key, so
    // one URL can have only one read under way.
    finished.set(url, (seconds) => resolve(SIZE / 1e6 / seconds));
    window.page.push('read', url);
  });
}

const route = `file://${file}`;
const bare = `http://127.0.0.1:${port}/`;
// One read of each goes uncounted, to warm up.
await read(route);
await read(bare);
const rounds: { route: number; bare: number }[] = [];
for (let round = 0; round < ROUNDS; round += 1) rounds.push({ route: await read(route), bare: await read(bare) });
const ours = median(rounds.map((round) => round.route));
const theirs = median(rounds.map((round) => round.bare));
const memory = Math.round(process.memoryUsage.rss() / 1e6);
console.log(`media ${ours.toFixed(0)} MB/s, bare ${theirs.toFixed(0)} MB/s, main process ${memory} MB`);
console.log(`media ratio ${(ours / theirs).toFixed(2)}`);
end();
