/** Edits of one thing, such as a slide. */
export interface ArmedEdit<Patch> {
  readonly id: string;
  readonly patch: Patch;
}

/** Writes what is typed or dragged once it rests, all of it in one go. */
export interface CoalescingWriter<Patch> {
  /** Later values win over earlier ones. What is armed for another thing is written at once: it would be lost. */
  schedule(id: string, patch: Patch): void;
  /** Writes now what is armed, and fails when that does. */
  flush(): Promise<void>;
  /** Hands over what is armed, unwritten. */
  take(): ArmedEdit<Patch> | null;
}

/** Long enough for the second digit of a number, short enough that nobody waits for it. */
const SAVE_WINDOW_MS = 300;

/** A write that the window's end begins has nobody who waits for it: `write` tells of its own failure. */
export function createCoalescingWriter<Patch extends object>(
  write: (edit: ArmedEdit<Patch>) => Promise<void>,
): CoalescingWriter<Patch> {
  let armed: ArmedEdit<Patch> | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function take(): ArmedEdit<Patch> | null {
    clearTimeout(timer);
    const edit = armed;
    armed = null;
    return edit;
  }

  async function flush(): Promise<void> {
    const edit = take();
    if (edit) await write(edit);
  }

  return {
    schedule(id, patch) {
      if (armed && armed.id !== id) void flush();
      armed = { id, patch: { ...armed?.patch, ...patch } };
      clearTimeout(timer);
      timer = setTimeout(flush, SAVE_WINDOW_MS);
    },
    flush,
    take,
  };
}
