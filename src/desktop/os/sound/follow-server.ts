import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

export interface ServerNews {
  /** A device has come or gone, or another one is played on. */
  changed(): Promise<void>;
  /** The server has ended, and there is one again. */
  renewed(): Promise<void>;
}

export interface ServerPorts {
  readonly environment: NodeJS.ProcessEnv;
  /** Null when there is no server to answer. */
  readonly ask: (question: string) => Promise<string | null>;
  readonly report: (error: unknown) => void;
}

/** A sound server that has ended is back after one or two of these. */
const LOOK_AGAIN_MS = 1000;

/** Listens to the sound server, and to the one after it, until what it answers is called. */
export function followServer(news: ServerNews, { environment, ask, report }: ServerPorts): () => void {
  let isOver = false;

  function listen(): void {
    // Ends with this process, however that ends.
    const listener = spawn('setpriv', ['--pdeathsig', 'KILL', 'pactl', 'subscribe'], {
      env: environment,
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    listener.on('error', report);
    listener.on('close', (code) => {
      // Without the program there is nothing to listen to.
      if (code === 127 || isOver) return;
      void news.changed().catch(report);
      // It fails when the server has gone. Otherwise only the listener has ended: sound that plays is left alone.
      lookLater(Boolean(code));
    });
    listener.unref();
    createInterface({ input: listener.stdout }).on('line', (line) => {
      if (/'(new|remove)' on sink #|on server/.test(line)) void news.changed().catch(report);
    });
  }

  function lookLater(hasGone: boolean): void {
    setTimeout(() => void look(hasGone).catch(report), LOOK_AGAIN_MS).unref();
  }

  async function look(hasGone: boolean): Promise<void> {
    const isThere = (await ask('info')) !== null;
    if (isOver) return;
    if (!isThere) return lookLater(true);
    listen();
    if (hasGone) await news.renewed();
  }

  listen();
  return () => {
    isOver = true;
  };
}
