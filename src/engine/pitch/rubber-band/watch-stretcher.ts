/** The first word of a processor on the audio thread that makes a stretcher. */
export type StretcherAnswer = { readonly type: 'ready' } | { readonly type: 'failed'; readonly reason: string };

export interface StretcherListener {
  ready?(): void;
  /** The stretcher can't be made, or didn't come in time. */
  failed(reason: string): void;
  /** The processor stopped for good, at any time: its node plays nothing any more. */
  died(reason: string): void;
}

/** Making a stretcher takes milliseconds. */
export const READY_TIMEOUT_MS = 5000;

/** Follows a processor that makes a stretcher, until the returned function is called. */
export function watchStretcher(
  node: Pick<AudioWorkletNode, 'port' | 'onprocessorerror'>,
  listener: StretcherListener,
): () => void {
  const timer = setTimeout(() => {
    answered();
    listener.failed(`no ready within ${READY_TIMEOUT_MS} ms`);
  }, READY_TIMEOUT_MS);

  function hear({ data: answer }: MessageEvent<StretcherAnswer>) {
    // Processors may tell other things too.
    if (answer.type !== 'ready' && answer.type !== 'failed') return;
    answered();
    if (answer.type === 'ready') listener.ready?.();
    else listener.failed(answer.reason);
  }

  function answered() {
    clearTimeout(timer);
    node.port.removeEventListener('message', hear);
  }

  function die({ message }: ErrorEvent) {
    stop();
    listener.died(message || 'processorerror');
  }

  function stop() {
    answered();
    node.onprocessorerror = null;
  }

  node.port.addEventListener('message', hear);
  node.port.start();
  // Chromium never tells an added listener.
  node.onprocessorerror = die;
  return stop;
}
