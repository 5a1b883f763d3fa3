import { createRequire } from 'node:module';
import { run } from '../run';

/** Longer than a keychain takes; one that asks for its password doesn't hold the launch. */
const ANSWERS_WITHIN_MS = 2_500;

/**
 * A locked or broken keychain can hold a call for ever, and a thread that waits for it holds the end of the process
 * too: only a process of its own can be ended. The kernel's key store, the package's second choice, forgets at a restart.
 */
const PROGRAM = `
  const [, keyring, application] = process.argv;
  const { Entry } = require(keyring);
  const entry = new Entry(application, 'sealing key', { linux: { store: 'secret-service' } });
  if (!entry.getPassword()) entry.setPassword(require('node:crypto').randomBytes(32).toString('base64'));
  process.stdout.write(entry.getPassword());
`;

/** The application's own key, made at the first call. */
export async function askKeychain(application: string, environment: NodeJS.ProcessEnv): Promise<string> {
  const keyring = createRequire(import.meta.url).resolve('@napi-rs/keyring');
  const args = ['-e', PROGRAM, keyring, application];
  const { code, output, errors } = await run(process.execPath, args, { environment, limitMs: ANSWERS_WITHIN_MS });
  if (code === null) throw new Error('The keychain does not answer');
  if (code !== 0) throw new Error(`The keychain can not be used: ${/^.*Error: (.*)$/m.exec(errors)?.[1] ?? errors}`);
  return output;
}
