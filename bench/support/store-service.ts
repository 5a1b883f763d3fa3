import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';

/** What the server answers, in a process of its own: its work must not hold up the one that is measured. */
const SERVER = `
const { createServer } = require('node:http');
const { createReadStream, statSync } = require('node:fs');
const [files, bytes] = process.argv.slice(1, 3).map(Number);
const pack = process.argv[3];
const piece = Buffer.alloc(65536, 7);
const ids = [...Array.from({ length: files }, (_, index) => 'file' + index), 'song'];
const answers = {
  access: { access: { has_access: true, access: { type: 'free' }, files: ids.map((id) => ({ id, access: { endpoints: { download: '/serve/' + id } } })) } },
  content: { content: { product: { id: 'prod', title: 'Item' }, files: ids.map((id) => ({ id, filename: id + '.mp4', extension: 'mp4', size: bytes })) } },
};
createServer((request, response) => {
  const [, kind, id] = request.url.split('/');
  if (kind !== 'bytes') {
    const serve = { serve: { id, url: 'http://' + request.headers.host + '/bytes/' + id } };
    return response.setHeader('content-type', 'application/json').end(JSON.stringify(answers[kind] ?? serve));
  }
  response.setHeader('content-length', id === 'song' ? statSync(pack).size : bytes);
  if (id === 'song') return createReadStream(pack).pipe(response);
  let left = bytes;
  const send = () => {
    while (left > 0) {
      const next = left >= piece.length ? piece : piece.subarray(0, left);
      left -= next.length;
      if (!response.write(next)) return response.once('drain', send);
    }
    response.end();
  };
  send();
}).listen(0, '127.0.0.1', function () { console.log(this.address().port); });
`;

/** A store with some films, and perhaps a song whose pack lies at that path; answers its origin. It ends with this process. */
export async function serveStore(files: number, bytes: number, pack = ''): Promise<string> {
  const server = spawn(process.execPath, ['-e', SERVER, String(files), String(bytes), pack], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  process.on('exit', () => server.kill());
  const [port] = await once(createInterface(server.stdout), 'line');
  return `http://127.0.0.1:${port}`;
}
