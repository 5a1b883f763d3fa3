/** What the slide engine knows of the two slides of a seam. */
export interface CrossfadeFacts {
  /** Both slides stand over the same shared background. */
  readonly sharedBackgroundGroup: boolean;
  /** Both are children of one slideshow. */
  readonly sameGroup: boolean;
  /** The incoming slide brings another group's picture. */
  readonly layerArriving: boolean;
  /** The outgoing slide stands over its group's picture. */
  readonly layerPainting: boolean;
  readonly incomingCoversStage: boolean;
  readonly fadeInSec: number;
  readonly fadeOutSec: number;
}

/** How the two slots lie and which of them fade; one that doesn't stays fully opaque. */
export interface CrossfadeShape {
  readonly outgoingOnTop: boolean;
  readonly animateOutgoing: boolean;
  readonly animateIncoming: boolean;
  /** The stage's ground lies behind a slide that fades on top: its empty parts would show the other one in full. */
  readonly groundOutgoing: boolean;
  readonly groundIncoming: boolean;
}

export function chooseCrossfadeShape(facts: CrossfadeFacts): CrossfadeShape {
  const { sameGroup, layerArriving, layerPainting, incomingCoversStage } = facts;
  if (facts.sharedBackgroundGroup && !sameGroup) return ONLY_SOUND_CROSSES;

  const overSharedPicture = sameGroup && layerPainting && !layerArriving;
  // Over the picture that both children share, neither may hide it.
  const dissolves = overSharedPicture && !incomingCoversStage;
  const incomingOnTop = layerArriving || (overSharedPicture && incomingCoversStage);
  const outgoingOnTop = !incomingOnTop && facts.fadeOutSec >= facts.fadeInSec;
  return {
    outgoingOnTop,
    animateOutgoing: dissolves || outgoingOnTop,
    animateIncoming: dissolves || !outgoingOnTop,
    groundOutgoing: outgoingOnTop && !dissolves && !layerPainting,
    groundIncoming: !outgoingOnTop && !layerArriving && !overSharedPicture,
  };
}

/** The incoming slide shows at once. */
const ONLY_SOUND_CROSSES: CrossfadeShape = {
  outgoingOnTop: false,
  animateOutgoing: false,
  animateIncoming: false,
  groundOutgoing: false,
  groundIncoming: false,
};
