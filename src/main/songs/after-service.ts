/** What changes slides or files by itself waits for the service to end. It is then done within a minute. */
export interface AfterService {
  /** Answers whether a service runs; if so, the work is done after it. */
  holdsBack(): boolean;
  /** Does the work in that time, or as soon after as no service runs. Of two bookings the earlier one counts. */
  book(inMs: number): void;
}

export interface ServicePorts {
  readonly isServiceActive: () => boolean;
  /** Calls back once after that time; answers how to call it off. */
  readonly after: (ms: number, run: () => void) => () => void;
  readonly nowMs: () => number;
}

export const SERVICE_CHECK_MS = 60_000;

export function createAfterService({ isServiceActive, after, nowMs }: ServicePorts, work: () => void): AfterService {
  let booked: { readonly dueMs: number; readonly callOff: () => void } | null = null;

  function book(inMs: number): void {
    const dueMs = nowMs() + inMs;
    if (booked && booked.dueMs <= dueMs) return;
    booked?.callOff();
    const callOff = after(inMs, () => {
      booked = null;
      if (!holdsBack()) work();
    });
    booked = { dueMs, callOff };
  }

  function holdsBack(): boolean {
    const isHeld = isServiceActive();
    if (isHeld) book(SERVICE_CHECK_MS);
    return isHeld;
  }

  return { holdsBack, book };
}
