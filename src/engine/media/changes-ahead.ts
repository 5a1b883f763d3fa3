/**
 * What the audio thread is told ahead of time, each change for a frame of its sound: a song's deck and its key stage then
 * turn on the same one, however far apart the words of it arrive.
 */
export interface ChangesAhead<Change extends FromFrame> {
  /** Takes the place of every change that was to come then or later. */
  tell(change: Change): void;
  /** The last change that has come by this frame, once; null when there is none. */
  due(frame: number): Change | null;
}

export interface FromFrame {
  /** In force from the first quantum that begins there or later. */
  readonly fromFrame: number;
}

export function createChangesAhead<Change extends FromFrame>(): ChangesAhead<Change> {
  let ahead: Change[] = [];
  return {
    tell(change) {
      ahead = [...ahead.filter(({ fromFrame }) => fromFrame < change.fromFrame), change];
    },
    due(frame) {
      let last: Change | null = null;
      for (let next = ahead[0]; next && next.fromFrame <= frame; next = ahead[0]) {
        last = next;
        ahead.shift();
      }
      return last;
    },
  };
}
