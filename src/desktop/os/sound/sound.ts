import { createEvents } from '../../events';
import type { DesktopSound, SoundEvents, SoundWidth } from '../../types';
import { run } from '../run';
import { followServer } from './follow-server';
import { defaultSink, outputOf, outputsByNumber, readSinks, type Sink } from './sinks';

export interface Sound extends DesktopSound {
  /** Takes back what was loaded into the sound server. */
  close(): Promise<void>;
}

export interface SoundOptions {
  readonly environment: NodeJS.ProcessEnv;
  readonly applicationName: () => string;
  /** The sound server has ended, and there is one again: whatever plays has to find it anew. */
  readonly onServerBack: () => Promise<void>;
  readonly report: (error: unknown) => void;
}

const ANSWERS_WITHIN_MS = 5000;

/** Asks the sound server through its own program. Without that, nobody can tell, and every device has two outputs. */
export function createSound({ environment: given, applicationName, onServerBack, report }: SoundOptions): Sound {
  // Its words are read, and names beyond ASCII would be lost in the plain one.
  const environment = { ...given, LC_ALL: 'C.UTF-8' };
  const events = createEvents<SoundEvents>(report);
  let loads = 0;
  const prefix = () =>
    `${applicationName()
      .toLowerCase()
      .replaceAll(/[^a-z0-9]+/g, '-')}-outputs-`;
  let stopFollowing: (() => void) | null = null;
  let isClosed = false;
  let told: string | null = null;
  const loaded = new Map<SoundWidth, { readonly name: string; readonly master: number }>();
  /** One change of the server at a time: both windows may ask at once. */
  let opening: Promise<string | null> = Promise.resolve(null);
  let cleaning: Promise<void> | null = null;

  async function ask(...question: readonly string[]): Promise<string | null> {
    const { code, output } = await run('pactl', question, { environment, limitMs: ANSWERS_WITHIN_MS });
    return code === 0 ? output.trim() : null;
  }

  async function read(): Promise<{ readonly sinks: readonly Sink[]; readonly current: Sink | null }> {
    const [list, name] = await Promise.all([ask('-f', 'json', 'list', 'sinks'), ask('get-default-sink')]);
    const sinks = readSinks(list ?? '');
    return { sinks, current: defaultSink(sinks, name ?? '') };
  }

  /** What a run that crashed has left behind. */
  async function clean(): Promise<void> {
    const { sinks } = await read();
    const left = sinks.filter(
      ({ name }) => name.startsWith(prefix()) && !isAlive(Number.parseInt(name.slice(prefix().length), 10)),
    );
    await unload(left);
  }

  /** Takes what the server has told just now: the numbers that one before it has given may be anybody's by now. */
  async function unload(sinks: readonly Sink[]): Promise<void> {
    await Promise.all(sinks.map(({ module }) => ask('unload-module', String(module))));
  }

  async function open(count: SoundWidth): Promise<string | null> {
    const { sinks, current } = await read();
    if (!current || current.channels.length <= 2 || isClosed) return null;
    const description = count === 2 ? `${applicationName()}: outputs 1 and 2` : applicationName();
    const before = loaded.get(count);
    const made = sinks.filter(({ name }) => name === before?.name);
    if (made.length > 0 && before?.master === current.index) return description;
    await unload(made);
    // Under the same name, the browser would go on with the sound that the server has moved elsewhere.
    loads += 1;
    const name = `${prefix()}${process.pid}-${loads}`;
    if ((await ask('load-module', ...outputsByNumber(current, count, name, description))) === null) return null;
    loaded.set(count, { name, master: current.index });
    return description;
  }

  async function tell(): Promise<void> {
    const { current } = await read();
    const now = JSON.stringify(current);
    if (now === told || isClosed) return;
    told = now;
    events.emit('changed', current && outputOf(current));
  }

  async function serverRenewed(): Promise<void> {
    await onServerBack();
    // What was made on the one before has gone with it, though the device may look the same.
    told = null;
    await tell();
  }

  return {
    on(name, listener) {
      if (!stopFollowing) {
        cleaning ??= clean();
        cleaning.catch(report);
        stopFollowing = followServer({ changed: tell, renewed: serverRenewed }, { environment, ask, report });
      }
      return events.on(name, listener);
    },
    async output() {
      cleaning ??= clean();
      // Whoever knows the device plays on it: what is being opened on it comes first.
      await Promise.all([cleaning, opening.catch(() => undefined)]);
      const { current } = await read();
      told ??= JSON.stringify(current);
      return current && outputOf(current);
    },
    openOutputs(count) {
      const next = () => open(count);
      opening = opening.then(next, next);
      return opening;
    },
    async close() {
      isClosed = true;
      stopFollowing?.();
      await opening.catch(() => undefined);
      const names = [...loaded.values()].map(({ name }) => name);
      if (names.length === 0) return;
      const { sinks } = await read();
      await unload(sinks.filter(({ name }) => names.includes(name)));
    },
  };
}

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    // Whoever else's it is, it isn't this application's.
    return false;
  }
}
