/** Edits of one thing, such as a slide. */
export interface ArmedEdit<Patch> {
  readonly id: string;
  readonly patch: Patch;
}

/** Writes what is typed or dragged once it rests, all of it in one go; and now and then while it doesn't. */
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
/** What a power cut takes of somebody who types steadily. */
const AT_LATEST_MS = 1000;

/** A write that the window's end begins has nobody who waits for it: `write` tells of its own failure. */
export function createCoalescingWriter<Patch extends object>(
  write: (edit: ArmedEdit<Patch>) => Promise<void>,
): CoalescingWriter<Patch> {
  let armed: ArmedEdit<Patch> | null = null;
  let resting: ReturnType<typeof setTimeout> | undefined;
  let going: ReturnType<typeof setTimeout> | undefined;

  function take(): ArmedEdit<Patch> | null {
    clearTimeout(resting);
    clearTimeout(going);
    going = undefined;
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
      clearTimeout(resting);
      resting = setTimeout(flush, SAVE_WINDOW_MS);
      going ??= setTimeout(flush, AT_LATEST_MS);
    },
    flush,
    take,
  };
}
