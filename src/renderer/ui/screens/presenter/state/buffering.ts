/** Shows that media waits for data, once it has waited long enough to be worth a word. */
export interface BufferingLatch {
  report(buffering: boolean): void;
}

const DELAY_MS = 250;

export function createBufferingLatch(ports: {
  readonly onChange: (visible: boolean) => void;
  /** Where the delay runs out during a crossfade, the picture is moving: this stall is never shown. */
  readonly isCrossfading: () => boolean;
}): BufferingLatch {
  let timer: ReturnType<typeof setTimeout> | null = null;
  let isVisible = false;

  function show(visible: boolean): void {
    if (isVisible === visible) return;
    isVisible = visible;
    ports.onChange(visible);
  }

  return {
    report(buffering) {
      if (!buffering) {
        if (timer) clearTimeout(timer);
        timer = null;
        show(false);
      } else if (!isVisible) {
        timer ??= setTimeout(() => {
          timer = null;
          if (!ports.isCrossfading()) show(true);
        }, DELAY_MS);
      }
    },
  };
}
