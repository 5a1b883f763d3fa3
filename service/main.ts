// The program that `npm start` runs beside the application. The first line it writes is the address where it answers.
import { setPriority } from 'node:os';
import { content } from './content/content';
import { startService } from './start-service';

const address = `http://127.0.0.1:${process.argv[2]}`;

/** Another `npm start` may have it running already. */
async function isRunning(): Promise<boolean> {
  const answer = await fetch(`${address}/v2/stores/${content.store.id}`).catch(() => null);
  return answer?.ok ?? false;
}

async function run(): Promise<void> {
  const service = await startService({ port: Number(process.argv[2]), content, folder: '.service' });
  console.log(service.origin);
  // Its input ends with whoever started it. An interrupt from the keyboard is for the application, which quits first.
  process.on('SIGINT', () => undefined);
  process.stdin.resume().on('end', () => void service.close().then(() => process.exit()));

  // Songs are played and films drawn while the application runs, which comes first.
  setPriority(19);
  let told: number | null = null;
  const failures: unknown[] = [];
  await service.makeAll(({ made, of, failure }) => {
    if (failure !== undefined) failures.push(failure);
    const tenth = Math.floor((made / of) * 10);
    if (told !== null && tenth > told)
      console.log(`Songs, pictures and music for the store: ${tenth * 10} % are ready.`);
    told = tenth;
  });
  if (failures.length > 0) console.log(`${failures.length} files of the store can't be made. The first:`, failures[0]);
}

if (await isRunning()) console.log(address);
else {
  await run().catch((failure: unknown) => {
    console.error(`The online service can't answer at ${address}:`, failure);
    process.exit(1);
  });
}
