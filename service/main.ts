// The program that `npm start` runs beside the application. The first line it writes is the address where it answers.
import { startService } from './start-service';
import { tinyContent } from './tiny/tiny-content';

const port = Number(process.argv[2]);
const content = tinyContent;

/** Another `npm start` may have it running already. */
async function isRunning(address: string): Promise<boolean> {
  const answer = await fetch(`${address}/v2/stores/${content.store.id}`).catch(() => null);
  return answer?.ok ?? false;
}

async function run(): Promise<void> {
  const service = await startService({ port, content, folder: '.service' });
  console.log(service.origin);
  // Its input ends with whoever started it. An interrupt from the keyboard is for the application, which quits first.
  process.on('SIGINT', () => undefined);
  process.stdin.resume().on('end', () => void service.close().then(() => process.exit()));

  const failures: unknown[] = [];
  await service.makeAll(({ failure }) => {
    if (failure !== undefined) failures.push(failure);
  });
  if (failures.length > 0) console.log(`The store on this computer lacks ${failures.length} files:`, failures[0]);
}

const address = `http://127.0.0.1:${port}`;
if (await isRunning(address)) console.log(address);
else {
  await run().catch((failure: unknown) => {
    console.error(`The online service can't answer at ${address}:`, failure);
    process.exit(1);
  });
}
