import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { isBridgeSlide } from '../../drivers/presenter-folding';
import type { SessionForFeatures } from '../../session/ports/features';
import type { TakenPlaylist } from '../live-edit/taken-playlist';
import { type BuiltBridge, renewedInPlace, takesPlaceOf } from './build-bridge';
import type { PadsInEdit } from './pad-at-end';

/** The pads between the slides: a song beside them may be moved to another key or tempo while the service runs. */
export interface BridgesAhead {
  /** Builds those anew that would be others now. A pad that sounds already plays on as it is. */
  renew(): void;
  /** A slide was loaded: pads that had to stay until then may follow. */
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
  /** Until another slide is loaded: a pad that sounds, or as many as there were behind it. */
  let hasLeftSome = false;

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
      hasLeftSome = asked !== null && asked.start <= onAir;
      const ways = waysOut(slides);
      const renewed = ways.flatMap(({ slide, at, ...way }) => {
        const built = planned.get(way.between);
        const isAsked = asked?.start === at + 1;
        if (!built || isAsked || !takesPlaceOf(built, way)) return [slide, ...way.pads];
        if (at >= onAir) return [{ ...slide, transition: built.transition }, ...built.pads];
        hasLeftSome = true;
        const sounds = (place: number) => [currentIndex, onAir].includes(at + 1 + place);
        return [slide, ...renewedInPlace(way.pads, built.pads, sounds)];
      });
      const queue = [...slides.slice(0, ways[0]?.at), ...renewed];
      if (queue.every((slide, place) => slide === slides[place])) return;
      session.changeQueue(queue);
      session.replan();
      session.broadcast();
      session.announceQueue();
    },
    landed() {
      if (hasLeftSome) bridges.renew();
    },
  };
  return bridges;
}

/** A slide, and how it goes over to the next one. */
interface WayOut extends BuiltBridge {
  readonly slide: PreparedSlide;
  readonly at: number;
  readonly between: string;
}

function waysOut(slides: readonly PreparedSlide[]): readonly WayOut[] {
  const places = slides.flatMap((slide, at) => (isBridgeSlide(slide) ? [] : [{ slide, at }]));
  return places.map(({ slide, at }, place) => {
    const next = places[place + 1];
    const pads = slides.slice(at + 1, next?.at);
    return { slide, at, transition: slide.transition, pads, between: between(slide, next?.slide) };
  });
}

/** Both slides tell it: a service may hold one of them twice. */
const between = (slide?: PreparedSlide, next?: PreparedSlide) => JSON.stringify([slide?.id, next?.id]);
