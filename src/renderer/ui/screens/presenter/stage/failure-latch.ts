import { SONG_PACKAGE_COPY } from '../../../../../shared/customer-copy/songs';

/** A slide that couldn't be shown, by the load that it was shown under. */
export interface StageFailure {
  readonly occupancyId: string;
  readonly message?: string | null;
}

/**
 * What the operator is told over the stage. A failure counts for the slide on air, and for the one that is about to be: what is
 * said of a slide that has left, or after the service, is dropped.
 */
export interface FailureLatch {
  /** Answers what has become of it, for the field log. */
  raise(failure: StageFailure): 'shown' | 'already-shown' | 'dropped-stale';
  /** A slide has the stage. */
  enter(occupancyId: string): void;
  /** The slide that was about to have it doesn't come. */
  callOff(): void;
  endSession(): void;
  /** Another try at a slide; what it answers is called once that has gone well. */
  tryAgain(occupancyId: string): () => void;
}

export const STAGE_ERROR_MESSAGE = 'This media could not be played.';

/** Of these the operator can do something about it. */
const OWN_SENTENCES: readonly (string | null | undefined)[] = [SONG_PACKAGE_COPY.fullMixMissing];

export function createFailureLatch(onChange: (sentence: string | null) => void): FailureLatch {
  /** Loads are numbered in the order in which they happen. */
  let onAir = 0;
  let shownFor: number | null = null;
  let raised = 0;

  function drop(): void {
    if (shownFor === null) return;
    shownFor = null;
    onChange(null);
  }

  return {
    raise({ occupancyId, message }) {
      const load = Number(occupancyId);
      if (load < onAir) return 'dropped-stale';
      raised += 1;
      if (shownFor === load) return 'already-shown';
      shownFor = load;
      onChange(message && OWN_SENTENCES.includes(message) ? message : STAGE_ERROR_MESSAGE);
      return 'shown';
    },
    enter(occupancyId) {
      onAir = Number(occupancyId);
      if (shownFor !== null && shownFor < onAir) drop();
    },
    callOff() {
      if (shownFor !== null && shownFor > onAir) drop();
    },
    endSession() {
      // The next session's slides have higher numbers.
      onAir += 1;
      drop();
    },
    tryAgain(occupancyId) {
      const before = raised;
      return () => {
        if (raised === before && shownFor === Number(occupancyId)) drop();
      };
    },
  };
}
