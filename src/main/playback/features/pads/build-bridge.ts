import type { Log } from '../../../../shared/log';
import type { PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { canonicalJson } from '../../../../shared/values/json';
import { isBridgeSlide } from '../../drivers/presenter-folding';
import { type ExpansionPlugin, expandPlaylist } from '../../expansion/chain';
import { asRuntimeBridge, type RuntimeBridge, withoutSlideshowStep } from '../../expansion/runtime-bridge';

/** Pads between two slides of the running queue, as the expansion builds them when a playlist starts. */
export interface BuiltBridge {
  /** The way into the first pad. */
  readonly transition: PreparedTransition | null;
  readonly pads: readonly PreparedSlide[];
}

export interface BridgePorts {
  /** The steps of the expansion, one of which may build pads. */
  readonly chain: readonly ExpansionPlugin[];
  readonly log: Log;
}

/** The connector of `from` asks for the bridge; `to` lends only its key. Null when the expansion has no pad for it. */
export function buildBridge(
  from: PreparedSlide,
  to: PreparedSlide | undefined,
  { chain, log }: BridgePorts,
): BuiltBridge | null {
  const ends = to ? [from, { ...to, transition: null }] : [from];
  const [head, ...rest] = expandPlaylist(ends, withoutSlideshowStep(chain), log);
  const pads = rest.filter(isBridgeSlide);
  return head && pads.length > 0 ? { transition: head.transition, pads } : null;
}

/**
 * Whether a bridge built anew is another one than stands in the queue. Where its pad in a new key isn't here yet, the old one
 * stays: without a pad that holds, the service would go on by itself.
 */
export function takesPlaceOf(built: BuiltBridge, queued: BuiltBridge): boolean {
  const holds = ({ pads }: BuiltBridge) => pads.at(-1)?.frameDuration === null;
  if (built.pads.length === 0 || (holds(queued) && !holds(built))) return false;
  return heardOf(built) !== heardOf(queued);
}

function heardOf({ transition, pads }: BuiltBridge): string {
  return canonicalJson([transition, pads.map((pad) => [pad.fileId, pad.frameDuration, pad.transition])]);
}

/**
 * The pads of a bridge that the service has reached, as they would be now. What plays keeps its place: there are as many as
 * before, of which the last lead into the next slide.
 */
export function renewedInPlace(
  queued: readonly PreparedSlide[],
  built: readonly PreparedSlide[],
  sounds: (place: number) => boolean,
): readonly PreparedSlide[] {
  return queued.map((pad, place) => {
    const anew = built.at(place - queued.length) ?? built[0];
    if (sounds(place) || !anew || anew.fileId === pad.fileId) return pad;
    return { ...anew, id: pad.id, sharedBackgroundGroup: pad.sharedBackgroundGroup };
  });
}

/** The step that builds pads while a service runs. */
export function runtimeBridgeOf(chain: readonly ExpansionPlugin[]): RuntimeBridge | null {
  for (const step of chain) {
    const bridge = asRuntimeBridge(step);
    if (bridge) return bridge;
  }
  return null;
}
