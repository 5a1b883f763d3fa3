/** What an automatic pad between two slides would play. */
export interface TransitionFacts {
  readonly outgoingKey: string | null;
  readonly incomingKey: string | null;
  readonly outgoingBinding: KeyBinding;
  readonly incomingBinding: KeyBinding;
  readonly thumbnails: { readonly outgoing: string | null; readonly incoming: string | null };
  readonly missingPads: readonly string[];
  /** The slide that gives the pad nothing to follow. */
  readonly dormantTitle: string | null;
  /** The slide whose key isn't known. */
  readonly unavailableTitle: string | null;
  /** The next slide, when the outgoing pad holds into it. */
  readonly holdTitle: string | null;
}

/** "runtime": the key is known only as the slide plays. */
export type KeyBinding = 'runtime' | 'slide' | 'none';
