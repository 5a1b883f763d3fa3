import { setTimeout as pause } from 'node:timers/promises';
import { explainLastLines } from '../browser/last-lines';
import type { DesktopDialogs } from '../types';
import { PlainFailure } from './plain-failure';

/** How a run ends that can't go on: the log and the operator learn why, and its exit code says that it has failed. */
export interface Ending {
  /** Only the first reason counts. */
  because(reason: unknown, options?: { isTold?: boolean }): void;
  /** Settles when the operator has read why, or wants no more of it; at once when there is nothing to tell. */
  tell(): Promise<void>;
  /** Somebody wants the application gone, or open again: a box that nobody reads doesn't hold it up. */
  hurry(): void;
  readonly exitCode: number;
}

export interface EndingPorts {
  readonly applicationName: () => string;
  /** Takes a sentence, or a failure that nobody expected. */
  readonly log: (reason: unknown) => void;
  /** What the browser wrote last. */
  readonly browserLines: () => readonly string[];
  readonly canShowBox: () => Promise<boolean>;
  readonly showMessageBox: DesktopDialogs['showMessageBox'];
  readonly report: (error: unknown) => void;
}

/** What the browser wrote as it ended may still be on its way. */
const LINES_ARRIVE_WITHIN_MS = 50;

export function createEnding(ports: EndingPorts): Ending {
  const { log } = ports;
  let first: { readonly reason: unknown; readonly isTold: boolean } | null = null;
  let hurry = (): void => undefined;
  const hurried = new Promise<void>((resolve) => {
    hurry = resolve;
  });

  async function showBox(detail: string): Promise<void> {
    if (!(await ports.canShowBox())) return;
    const title = ports.applicationName();
    const message = `${title} can't go on`;
    await ports.showMessageBox({ type: 'error', title, message, detail, buttons: ['Quit'] });
  }

  return {
    because(reason, { isTold = false } = {}) {
      if (first) return;
      first = { reason, isTold };
      log(reason instanceof PlainFailure ? reason.message : reason);
    },
    async tell() {
      if (!first) return;
      await pause(LINES_ARRIVE_WITHIN_MS);
      const lines = ports.browserLines();
      if (lines.length > 0) log(`The browser's last lines:\n${lines.join('\n')}`);
      if (first.isTold) return;
      const { reason } = first;
      const sentence = explainLastLines(lines) ?? (reason instanceof Error ? reason.message : String(reason));
      await Promise.race([showBox(sentence).catch(ports.report), hurried]);
    },
    hurry: () => hurry(),
    get exitCode() {
      return first ? 1 : 0;
    },
  };
}
