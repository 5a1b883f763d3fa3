import { isObject, num } from '../../shared/values/json';
import type { DeviceList } from '../bus/output-device';

/** What a window tells of its own state. Each watch answers what ends it. */
export interface WindowVitals {
  /** Milliseconds that no change of the system's clock moves. */
  now(): number;
  every(intervalMs: number, beat: () => void): () => void;
  /** Tells the milliseconds between one display frame and the next. */
  watchFrames(onGap: (gapMs: number) => void): () => void;
  /** Tells how long the page's thread was held up. */
  watchLongTasks(onTask: (durationMs: number) => void): () => void;
  heapBytes(): number | null;
  visibility(): DocumentVisibilityState;
  readonly devices: DeviceList;
}

export function createWindowVitals(): WindowVitals {
  return {
    now: () => performance.now(),
    every(intervalMs, beat) {
      const timer = setInterval(beat, intervalMs);
      return () => clearInterval(timer);
    },
    watchFrames(onGap) {
      let lastAt = performance.now();
      let frame = requestAnimationFrame(step);
      function step() {
        const now = performance.now();
        onGap(now - lastAt);
        lastAt = now;
        frame = requestAnimationFrame(step);
      }
      return () => cancelAnimationFrame(frame);
    },
    watchLongTasks(onTask) {
      const observer = new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) onTask(duration);
      });
      observer.observe({ type: 'longtask' });
      return () => observer.disconnect();
    },
    heapBytes: () =>
      'memory' in performance && isObject(performance.memory) ? num(performance.memory.usedJSHeapSize) : null,
    visibility: () => document.visibilityState,
    devices: navigator.mediaDevices,
  };
}
