import { padLabelOf } from '../../../../../shared/pads/pad-label';
import type { PreparedSlide, PreparedTransition } from '../../../../../shared/playback/prepared-slide';

const USUAL_OVERLAP_SEC = 2;

/** How the slide on air is left. The fades inside a slideshow are its own: it is left by the connector after it. */
export function transitionLabelOf(slide: PreparedSlide | null): string {
  return transitionLabel(slide?.isGroupChild ? slide.groupExitTransition : (slide?.transition ?? null));
}

function transitionLabel(transition: PreparedTransition | null): string {
  if (transition?.type === 'pause_until_advanced') return 'Wait for advance';
  if (transition?.type === 'auto_pad') return padLabel(transition.autoPadConfig);
  if (transition?.type !== 'crossfade') return 'Cut';
  // The pad that an ordinary slide ends on stands in the queue, and the slide fades into it.
  if (transition.entersPadConfig) return padLabel(transition.entersPadConfig);
  const { fadeOutDuration, fadeInDuration } = transition;
  const overlapSec = transition.overlapDuration || USUAL_OVERLAP_SEC;
  if (fadeOutDuration === null && fadeInDuration === null) return `Crossfade (${overlapSec}s)`;
  return `Crossfade (${fadeOutDuration ?? overlapSec}s out, ${fadeInDuration ?? overlapSec}s in)`;
}

/** Without a key: the first pad's is known only once the operator goes on. */
function padLabel(stored: string | null): string {
  const { name, mode } = padLabelOf(stored);
  if (!mode) return name;
  return mode.kind === 'hold' ? `${name} (hold)` : `${name} (${mode.seconds}s)`;
}
