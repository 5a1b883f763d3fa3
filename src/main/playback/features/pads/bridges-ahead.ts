import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { isBridgeSlide } from '../../drivers/presenter-folding';
import type { SessionForFeatures } from '../../session/ports/features';
import type { TakenPlaylist } from '../live-edit/taken-playlist';
import { type BuiltBridge, takesPlaceOf } from './build-bridge';
import type { PadsInEdit } from './pad-at-end';

/** The pads between the slides ahead: a song beside them may be moved to another key or tempo while the service runs. */
export interface BridgesAhead {
  /** Builds those anew that would be others now. A bridge that sounds already plays on as it is. */
  renew(): void;
  /** A slide was loaded: after an earlier one, the pads are ahead again. */
  landed(): void;
}

export interface BridgesAheadPorts {
  readonly session: SessionForFeatures;
  readonly taken: Pick<TakenPlaylist, 'baseline'>;
  /** Runs the expansion chain over the slides. */
  readonly expand: (slides: readonly PreparedSlide[]) => readonly PreparedSlide[];
  readonly padAtEnd: Pick<PadsInEdit, 'queuedPads' | 'renew'>;
}

export function createBridgesAhead({ session, taken, expand, padAtEnd }: BridgesAheadPorts): BridgesAhead {
  /** Before this place, a song may have been moved and its pads not. */
  let renewedFrom = 0;

  const bridges: BridgesAhead = {
    renew() {
      const live = session.live();
      if (!live) return;
      const planned = new Map(waysOut(expand(taken.baseline()?.slides ?? [])).map((way) => [way.between, way]));
      const asked = padAtEnd.queuedPads();
      if (asked) {
        const { start, count } = asked;
        padAtEnd.renew(planned.get(between(live.slides[start - 1], live.slides[start + count])));
      }

      const { slides, currentIndex, crossfade } = live;
      // What a crossfade brings sounds already.
      const onAir = crossfade?.targetIndex ?? currentIndex;
      renewedFrom = onAir;
      const first = slides.findIndex((slide, index) => index >= onAir && !isBridgeSlide(slide));
      if (first === -1) return;
      const ahead = slides.slice(first);
      const renewed = waysOut(ahead).flatMap((way, place) => {
        const built = planned.get(way.between);
        const isAsked = place === 0 && asked?.start === first + 1;
        if (!built || isAsked || !takesPlaceOf(built, way)) return [way.slide, ...way.pads];
        return [{ ...way.slide, transition: built.transition }, ...built.pads];
      });
      if (renewed.every((slide, place) => slide === ahead[place])) return;
      session.changeQueue([...slides.slice(0, first), ...renewed]);
      session.replan();
      session.broadcast();
      session.announceQueue();
    },
    landed() {
      const live = session.live();
      if (live && live.currentIndex < renewedFrom) bridges.renew();
    },
  };
  return bridges;
}

/** A slide, and how it goes over to the next one. */
interface WayOut extends BuiltBridge {
  readonly slide: PreparedSlide;
  readonly between: string;
}

function waysOut(slides: readonly PreparedSlide[]): readonly WayOut[] {
  const places = slides.flatMap((slide, at) => (isBridgeSlide(slide) ? [] : [{ slide, at }]));
  return places.map(({ slide, at }, place) => {
    const next = places[place + 1];
    const pads = slides.slice(at + 1, next?.at);
    return { slide, transition: slide.transition, pads, between: between(slide, next?.slide) };
  });
}

/** Both slides tell it: a service may hold one of them twice. */
const between = (slide?: PreparedSlide, next?: PreparedSlide) => JSON.stringify([slide?.id, next?.id]);
