import { once } from 'node:events';
import { type WebSocket, WebSocketServer } from 'ws';
import { median, openShell } from './support/open-shell';

// A service at work: ten times a second a state of 100 KB goes to both windows, and 60 small reports come from one.
// Against the same traffic between the same pages and a bare socket server with plain JSON, which loses `Infinity`.
// The traffic runs without its pauses, and only the time that this process works counts.
const SECONDS = 20;
const ROUNDS = 9;
const REPORTS_A_STATE = 6;

const state = {
  slides: Array.from({ length: 400 }, (_, index) => ({
    id: index,
    title: `Slide number ${index}`,
    durationSec: index === 7 ? Number.POSITIVE_INFINITY : index * 1.5,
    media: { path: `media://file/${index}`, kind: 'video', muted: false, tags: ['one', 'two', 'three'] },
    note: null,
    section: `Verse ${index}`,
    color: '#aabbcc',
    place: { x: index, y: 2, text: 'text text text text' },
  })),
};

const sockets = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false });
await once(sockets, 'listening');
const address = sockets.address();
const port = typeof address === 'object' ? address?.port : 0;

/** Each state is answered with the reports that the page makes in the same time. */
const page = (reports: number) => `
  const report = (index) => ({ slide: 3, mediaSec: 12.345 + index, playing: true });
  desktopBridge.on('state', () => {
    for (let index = 0; index < ${reports}; index += 1) desktopBridge.send('report', report(index));
  });
  const socket = new WebSocket('ws://127.0.0.1:${port}');
  socket.onmessage = ({ data }) => {
    JSON.parse(data);
    for (let index = 0; index < ${reports}; index += 1) socket.send(JSON.stringify(['report', report(index)]));
  };`;

const { shell, open, end } = await openShell();
let received = 0;
let onReports: () => void = () => undefined;
function countReport(report: unknown): void {
  if (typeof report === 'object') received += 1;
  if (received % REPORTS_A_STATE === 0) onReports();
}
shell.messages.on('report', countReport);
const bare: WebSocket[] = [];
sockets.on('connection', (socket) => {
  bare.push(socket);
  socket.on('message', (data) => countReport(JSON.parse(String(data))[1]));
});
const windows = [await open(page(REPORTS_A_STATE)), await open(page(0))];
while (bare.length < windows.length) await once(sockets, 'connection');

async function workMs(push: () => void): Promise<number> {
  const before = process.cpuUsage();
  for (let count = 0; count < SECONDS * 10; count += 1) {
    const reported = new Promise<void>((resolve) => {
      onReports = resolve;
    });
    push();
    await reported;
  }
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000 / SECONDS;
}

const overShell = () => {
  for (const window of windows) window.page.push('state', state);
};
const overBareSockets = () => {
  const text = JSON.stringify(['state', state]);
  for (const socket of bare) socket.send(text);
};

const rounds: { shell: number; bare: number }[] = [];
for (let round = 0; round <= ROUNDS; round += 1) {
  rounds.push({ shell: await workMs(overShell), bare: await workMs(overBareSockets) });
}
// The first one only warms up.
const measured = rounds.slice(1);
const ours = median(measured.map((round) => round.shell));
const theirs = median(measured.map((round) => round.bare));
console.log(`messages ${ours.toFixed(2)} ms of work a second, bare ${theirs.toFixed(2)} ms`);
console.log(`messages ratio ${(ours / theirs).toFixed(2)}`);
end();
