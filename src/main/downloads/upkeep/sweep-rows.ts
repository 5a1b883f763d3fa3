import type { Settlement } from '../queue/waits';

/** Replaces files one after another, or a few at once, until one can't be replaced. */
export interface SweepSeams {
  shouldStop(): boolean;
  /** Answers whether a replacement of the file has begun. */
  refresh(fileId: string): boolean;
  settle(fileId: string): Promise<Settlement>;
  /** Puts the file back as it was. */
  rollBack(fileId: string): void;
  onRowStarted(fileId: string, index: number): void;
  onRowSettled(fileId: string, settlement: Settlement): void;
}

export interface SweepOutcome {
  /** The files that were replaced, as they came. */
  readonly done: readonly string[];
  /** The file at which it ended before the last. */
  readonly stoppedAt: string | null;
  /** "stopped" where it was asked to; null when all were replaced. */
  readonly stopReason: Settlement | 'stopped' | null;
}

type Stop = Pick<SweepOutcome, 'stoppedAt' | 'stopReason'>;

export async function sweepRows(
  fileIds: readonly string[],
  seams: SweepSeams,
  { width = 1 }: { readonly width?: number } = {},
): Promise<SweepOutcome> {
  const done: string[] = [];
  const stops: Stop[] = [];
  let position = 0;

  async function replace(fileId: string, index: number): Promise<Stop | null> {
    seams.onRowStarted(fileId, index);
    if (!seams.refresh(fileId)) {
      seams.rollBack(fileId);
      return { stoppedAt: fileId, stopReason: 'could-not-fetch' };
    }
    const settlement = await seams.settle(fileId);
    seams.onRowSettled(fileId, settlement);
    if (settlement === 'completed') {
      done.push(fileId);
      return null;
    }
    // One that is still being fetched has yet to need its old copy.
    if (settlement !== 'did-not-finish') seams.rollBack(fileId);
    return { stoppedAt: fileId, stopReason: settlement };
  }

  async function runLane(): Promise<void> {
    while (stops.length === 0 && position < fileIds.length) {
      if (seams.shouldStop()) {
        stops.push({ stoppedAt: null, stopReason: 'stopped' });
        return;
      }
      const index = position;
      position += 1;
      const stop = await replace(fileIds[index] ?? '', index);
      if (stop) stops.push(stop);
    }
  }

  const lanes = Math.max(1, Math.min(Math.trunc(width), fileIds.length));
  await Promise.all(Array.from({ length: lanes }, runLane));
  return { done, ...(stops[0] ?? { stoppedAt: null, stopReason: null }) };
}
