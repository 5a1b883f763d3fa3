import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { GroupLayerPlayer } from '../../players/protocol';
import { type CrossfadeFacts, type CrossfadeShape, chooseCrossfadeShape } from '../../stack/crossfade-shape';
import type { PersistentLayer } from '../../stack/persistent-layer';
import type { StageState } from '../stage-state';
import { layerKeyOf } from './group-slides';

/** Keeps the groups' backgrounds in step with the slides, from the start of a crossfade to its landing or its end. */
export interface GroupSeams {
  /** The crossfade to the slide starts: each background rides with its own side. Answers how the two slides cross. */
  cross(incoming: PreparedSlide, fades: CrossfadeFades): CrossfadeShape;
  /** The current slide is the one that the crossfade brought in. */
  landed(): void;
  /** The operator's Next: what the crossfade has left behind is gone with its slide. */
  dropLeft(): void;
  /** No crossfade runs any more: the slide has the stage, over its own group's background or none. */
  settleOn(slide: PreparedSlide | null): void;
  /** The slide could not be brought in; the session had already left the group for it. */
  failed(incoming: PreparedSlide, fades: CrossfadeFades): void;
}

export interface CrossfadeFades {
  readonly fadeInSec: number;
  readonly fadeOutSec: number;
  readonly fadeOutDelaySec: number;
}

export function createGroupSeams(state: StageState, layer: PersistentLayer<GroupLayerPlayer>): GroupSeams {
  function holds(slide: PreparedSlide): boolean {
    const key = layerKeyOf(slide);
    return key !== null && layer.isMounted(key);
  }

  const holdsCurrent = () => state.current !== null && holds(state.current.slide);

  /** The group that was entered for a slide that doesn't come goes; one that is back already has itself parked it. */
  function callOffSwap(onStage: PreparedSlide | null) {
    if (onStage && holds(onStage)) layer.dropParked('group swap cancelled');
    else layer.restoreParked();
  }

  /** Whether the slide stands over a picture that it shares with its group: a group may have music alone. */
  function isOverPicture(slide: PreparedSlide): boolean {
    const key = layerKeyOf(slide);
    return key !== null && (layer.playerOf(key)?.hasVisual ?? false);
  }

  function factsOf(incoming: PreparedSlide, { fadeInSec, fadeOutSec }: CrossfadeFades): CrossfadeFacts {
    const outgoing = state.current?.slide;
    const staysInGroup = outgoing !== undefined && layerKeyOf(outgoing) === layerKeyOf(incoming);
    return {
      sharedBackgroundGroup: bothIn(outgoing?.sharedBackgroundGroup, incoming.sharedBackgroundGroup),
      sameGroup: bothIn(outgoing?.groupId, incoming.groupId),
      layerArriving: !staysInGroup && isOverPicture(incoming),
      layerPainting: outgoing !== undefined && isOverPicture(outgoing),
      incomingCoversStage: incoming.slideType === 'background' || incoming.imageFit === 'cover',
      fadeInSec,
      fadeOutSec,
    };
  }

  return {
    cross(incoming, fades) {
      const shape = chooseCrossfadeShape(factsOf(incoming, fades));
      // Beneath both slots, a background would stay hidden by the leaving slide until the landing.
      const [outgoingOrder, incomingOrder] = shape.outgoingOnTop ? [2, 1] : [1, 2];
      const leaving = {
        seconds: fades.fadeOutSec,
        delaySeconds: fades.fadeOutDelaySec,
        holdPicture: !shape.animateOutgoing,
      };
      layer.setParkedZIndex(outgoingOrder);
      layer.fadeParked(leaving);
      if (!holds(incoming)) {
        layer.setZIndex(outgoingOrder);
        layer.leave(leaving);
      } else if (holdsCurrent()) {
        layer.setZIndex(0);
      } else {
        layer.setZIndex(incomingOrder);
        layer.arrive(fades.fadeInSec);
      }
      return shape;
    },
    landed() {
      layer.dropParked('group swap complete');
      layer.setZIndex(0);
      if (holdsCurrent()) layer.setFade(1);
      // Its bed ends its own fade.
      else layer.hidePicture();
    },
    dropLeft() {
      if (layer.isLeaving && !holdsCurrent()) layer.teardown('group exit landed by Next');
    },
    settleOn(slide) {
      callOffSwap(slide);
      layer.setZIndex(0);
      if (slide && holds(slide)) layer.settle();
      else if (layer.isLeaving) layer.teardown('group exit seam abandoned');
      // Mounted for a slide that doesn't come.
      else layer.setFade(0);
    },
    failed(incoming, { fadeOutSec }) {
      callOffSwap(state.current?.slide ?? null);
      if (layer.isLeaving && !holds(incoming)) {
        layer.leave({ seconds: fadeOutSec, delaySeconds: 0, holdPicture: false });
      }
    },
  };
}

function bothIn(outgoing: string | null | undefined, incoming: string | null): boolean {
  return Boolean(incoming) && outgoing === incoming;
}
