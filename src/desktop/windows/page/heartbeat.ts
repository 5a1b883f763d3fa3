/** Notices a page that hangs: it is asked for a sign of life now and then. */
export interface Heartbeat {
  /** The page has given its sign. */
  answered(): void;
  stop(): void;
}

const ASK_EVERY_MS = 5000;

export function createHeartbeat({
  isThere,
  ask,
  onChange,
}: {
  /** Whether there is a page to ask. */
  isThere: () => boolean;
  ask: () => void;
  onChange: (responsive: boolean) => void;
}): Heartbeat {
  let isWaiting = false;
  let responsive = true;
  const timer = setInterval(() => {
    if (!isThere()) return;
    if (isWaiting && responsive) {
      responsive = false;
      onChange(false);
    }
    if (isWaiting) return;
    isWaiting = true;
    ask();
  }, ASK_EVERY_MS);
  timer.unref();

  return {
    answered() {
      isWaiting = false;
      if (responsive) return;
      responsive = true;
      onChange(true);
    },
    stop: () => clearInterval(timer),
  };
}
