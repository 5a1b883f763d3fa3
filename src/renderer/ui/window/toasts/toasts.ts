import { createStore } from 'zustand/vanilla';

export type ToastKind = 'success' | 'error' | 'warning' | 'info';

export interface Toast {
  readonly id: string;
  readonly kind: ToastKind;
  readonly message: string;
  /** Milliseconds until it goes by itself; 0 keeps it. */
  readonly duration: number;
  /** Shown as it stands: a playlist's own title isn't respelled. */
  readonly raw: boolean;
}

/** What a screen's store has to say in passing. */
export type Notice = Pick<Toast, 'kind' | 'message'>;

export type ToastOptions = Partial<Pick<Toast, 'id' | 'duration' | 'raw'>>;

const STANDING_MS = 3000;
/** For who has to read why something failed, and what can be done. */
export const FAILURE_STANDS_MS = 10_000;
const MOST = 5;

/** The short notices of this window, oldest first. */
export const toasts = createStore<readonly Toast[]>(() => []);

const timers = new Map<string, ReturnType<typeof setTimeout>>();
let raised = 0;
let isHeld = false;

/** Raises a toast, or replaces the one of this id, and answers its id. */
export function showToast(kind: ToastKind, message: string, options: ToastOptions = {}): string {
  raised += 1;
  const { id = `toast-${raised}`, duration = STANDING_MS, raw = false } = options;
  const toast: Toast = { id, kind, message, duration, raw };
  const all = [...toasts.getState().filter((standing) => standing.id !== id), toast];
  for (const { id: dropped } of all.slice(0, -MOST)) pauseToast(dropped);
  toasts.setState(all.slice(-MOST), true);
  resumeToast(id);
  return id;
}

export function dismissToast(id: string): void {
  pauseToast(id);
  const standing = toasts.getState();
  const rest = standing.filter((toast) => toast.id !== id);
  if (rest.length < standing.length) toasts.setState(rest, true);
}

/** Holds a toast while somebody reads it. */
export function pauseToast(id: string): void {
  clearTimeout(timers.get(id));
  timers.delete(id);
}

/** Gives it its whole time again. */
export function resumeToast(id: string): void {
  pauseToast(id);
  if (isHeld) return;
  const duration = toasts.getState().find((toast) => toast.id === id)?.duration ?? 0;
  if (duration > 0) timers.set(id, setTimeout(dismissToast, duration, id));
}

/** While nobody may see them, toasts wait. Answers what gives each its whole time. */
export function holdToasts(): () => void {
  const all = () => toasts.getState().map(({ id }) => id);
  isHeld = true;
  all().forEach(pauseToast);
  return () => {
    isHeld = false;
    all().forEach(resumeToast);
  };
}
