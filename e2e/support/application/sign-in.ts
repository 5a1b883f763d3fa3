import { existsSync, readFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { answerSignIn } from '../../../service/testing/sign-in';
import { type LaunchedApplication, launchApplication } from './launch-application';

/** What an application is started with whose customers sign in at the service on this computer. */
export interface SignInEnvironment extends Readonly<Record<string, string>> {
  readonly CORVANE_API_BASE: string;
  /** The file that gets each address in the browser's place. */
  readonly CORVANE_OPEN_EXTERNAL_LOG: string;
}

/**
 * Signs in as a person would: `begin` opens the browser, they choose their account there, and its answer starts the
 * application again. Answers what `begin` does.
 */
export async function signInAs<Answer>(
  account: string,
  { entry, program, profile, process: running }: LaunchedApplication,
  environment: SignInEnvironment,
  begin: () => Promise<Answer>,
): Promise<Answer> {
  const opened = () => {
    const file = environment.CORVANE_OPEN_EXTERNAL_LOG;
    // The file is there a moment before its first line.
    return existsSync(file) ? readFileSync(file, 'utf8').split('\n').filter(Boolean) : [];
  };
  const before = opened().length;
  const answer = begin();
  while (opened().length === before) {
    if (running.exitCode !== null) throw new Error('The application has ended instead of opening the browser');
    await pause(20);
  }
  const link = await answerSignIn(opened().at(-1) ?? '', account);
  const second = await launchApplication({ entry, program, profile, arguments: [link], environment });
  const code = await second.ended();
  if (code !== 0) throw new Error(`The link was handed over with exit code ${code}`);
  return answer;
}
