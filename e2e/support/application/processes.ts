import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';

/** The command lines of all running processes that name this text, for example a profile folder. */
export function commandLinesWith(text: string): string[] {
  return readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .map((id) => {
      try {
        return readFileSync(`/proc/${id}/cmdline`, 'utf8').replaceAll('\0', ' ');
      } catch {
        // It ended while we looked.
        return '';
      }
    })
    .filter((line) => line.includes(text));
}

/** Ends one of the processes of the browser that shows the page, as a crash would. */
export async function killBrowserProcess(page: Page, type: 'browser' | 'GPU'): Promise<void> {
  const session = await page.context().browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
  const found = processInfo.find((one) => one.type === type);
  if (!found) throw new Error(`The browser has no process ${type}`);
  process.kill(found.id, 'SIGKILL');
}

/** For the launch: the browser's network gets a process of its own, which can be ended. */
export const networkApart = {
  DESKTOP_SWITCHES: '--remote-debugging-port=0 --audio-buffer-size=4096 --disable-features=NetworkServiceInProcess2',
};

export function killNetworkProcess(profile: string): void {
  const found = execFileSync('pgrep', ['-f', `network.mojom.NetworkService.*${profile}`], { encoding: 'utf8' });
  for (const id of found.trim().split('\n')) process.kill(Number(id), 'SIGKILL');
}
