/** What a Next does, from the facts at the press. */
export type NextStep =
  | { readonly kind: 'stay' }
  /** The crossfade goes where the press does, and lands where it has got to. */
  | { readonly kind: 'land-crossfade' }
  | { readonly kind: 'end-of-playlist' }
  | StepOn;

export interface StepOn {
  readonly kind: 'go';
  readonly index: number;
  /** On the connector's fade, when it has one. */
  readonly mayFade: boolean;
  /** Over a count, when a song is counted in there. */
  readonly mayCountIn: boolean;
  /** The song there starts from silence, with its count before it. */
  readonly fromRest: boolean;
  /** The next Next within half a second cuts. */
  readonly opensRapidWindow: boolean;
}

export interface NextFacts {
  /** The session steps by itself. */
  readonly auto: boolean;
  /** The service has come to rest, in a hold or at its end, until the operator's Next. */
  readonly holding: boolean;
  /** The transport plays, once the service goes on. */
  readonly plays: boolean;
  /** The hold is the last pad after a slide, which sounds on. */
  readonly padSounds: boolean;
  readonly pendingCut: 'released-hold' | 'faded' | null;
  readonly crossfadeTo: number | null;
  readonly inRapidWindow: boolean;
  readonly fadingToPause: boolean;
  readonly currentIndex: number;
  /** Where the operator's step leaves a slideshow; the session itself walks it slide by slide. */
  readonly exitIndex: number | null;
  readonly slideCount: number;
}

export function decideNext(facts: NextFacts): NextStep {
  const { auto, holding, pendingCut, crossfadeTo, exitIndex, slideCount } = facts;
  if (auto && holding) return { kind: 'stay' };

  const crossfading = crossfadeTo !== null && pendingCut === null;
  const fadeGoesThere = exitIndex === null || exitIndex === crossfadeTo;
  if (crossfading && !auto && fadeGoesThere && crossfadeTo < slideCount) return { kind: 'land-crossfade' };

  const index = exitIndex ?? facts.currentIndex + 1;
  if (index >= slideCount) return { kind: 'end-of-playlist' };

  const releasesHold = holding || pendingCut === 'released-hold';
  const fadingToPause = facts.fadingToPause && !auto;
  // A slideshow's fade between two of its slides is nobody's press.
  const rapid = pendingCut === null && ((crossfading && fadeGoesThere) || facts.inRapidWindow);
  const mayFade = pendingCut === null && !releasesHold && !fadingToPause && facts.plays && !rapid;
  return {
    kind: 'go',
    index,
    mayFade,
    mayCountIn: (mayFade && !auto) || (holding && facts.padSounds && pendingCut === null && !rapid),
    fromRest: releasesHold || fadingToPause,
    opensRapidWindow: pendingCut === null,
  };
}
