import type { SlideEngine } from '../../../../../../engine/slide-engine/slide-engine';

export type PreviewEngine = Pick<SlideEngine, 'load' | 'play' | 'pause' | 'seek' | 'time' | 'on' | 'song'>;

export interface EditorPreviewEngine {
  readonly engine: PreviewEngine;
  close(): void;
}

export type OpenEngine = (stage: HTMLElement, isStill: boolean) => Promise<EditorPreviewEngine>;

/** Has one engine at a time: the next is opened when the one before has gone, however late that has come. */
export interface EngineSeat {
  readonly opened: EditorPreviewEngine | null;
  /** Opens nothing that isn't wanted any more by then. */
  open(stage: HTMLElement, isStill: () => boolean, isWanted: () => boolean): Promise<void>;
  close(): void;
}

export function createEngineSeat(openEngine: OpenEngine): EngineSeat {
  let opened: EditorPreviewEngine | null = null;
  let openings: Promise<unknown> = Promise.resolve();
  return {
    get opened() {
      return opened;
    },
    open(stage, isStill, isWanted) {
      const opening = openings.then(async () => {
        if (!isWanted()) return;
        const next = await openEngine(stage, isStill());
        if (isWanted()) opened = next;
        else next.close();
      });
      openings = opening.catch(() => undefined);
      return opening;
    },
    close() {
      opened?.close();
      opened = null;
    },
  };
}
