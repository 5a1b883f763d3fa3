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
  /** The server that is listened to. */
  let heard: Promise<string | null>;

  /** What tells the server that runs now from any before it; null while there is none. */
  const serverNow = async () => /^Cookie: .*/m.exec((await ask('info')) ?? '')?.[0] ?? null;

  function listen(): void {
    heard = serverNow().catch(() => null);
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
      lookLater();
    });
    listener.unref();
    createInterface({ input: listener.stdout }).on('line', (line) => {
      if (/'(new|remove)' on sink #|on server/.test(line)) void news.changed().catch(report);
    });
  }

  function lookLater(): void {
    setTimeout(() => void look().catch(report), LOOK_AGAIN_MS).unref();
  }

  async function look(): Promise<void> {
    const [before, now] = [await heard, await serverNow()];
    if (isOver) return;
    if (now === null) return lookLater();
    listen();
    // Only the listener had ended: sound that plays is left alone.
    if (now !== before) await news.renewed();
  }

  listen();
  return () => {
    isOver = true;
  };
}
