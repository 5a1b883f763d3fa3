import { absoluteMediaTimeOf } from '../../../../shared/timing/media-time';
import type { SlideEnd } from '../ports/driver';
import type { SlideClock } from '../slide/clock';
import { closePlay } from '../slide/load';
import type { SessionCore } from '../state/core';
import type { Publishing } from '../state/publishing';
import { slideOnAir } from '../state/running-session';
import { sendPlayerTo } from './steps';

/** The end of an item that nothing follows: it stays on air, stopped, and a Play after it is a play of its own. */
export interface ItemEnd {
  endItem(by: SlideEnd): void;
  reopenPlay(fromTop: boolean): void;
}

export function createItemEnd(core: SessionCore, clock: SlideClock, publishing: Publishing): ItemEnd {
  const { diagnostics, features } = core;

  return {
    endItem(by) {
      const { live } = core;
      if (!live) return;
      if (by === 'media') diagnostics.timeline('nav', 'advance-ended-unclocked');
      clock.stop(live);
      live.triggers = null;
      if (Number.isFinite(live.slideDuration)) clock.moveTo(live, live.slideDuration);
      if (Number.isFinite(live.mediaDuration)) live.mediaCurrentTime = live.mediaDuration;
      closePlay(core, live);
      publishing.broadcast();
    },
    reopenPlay(fromTop) {
      const { live } = core;
      const slide = live && slideOnAir(live);
      if (!slide) return;
      if (fromTop) {
        clock.moveTo(live, 0);
        live.mediaCurrentTime = null;
        live.lastReportedMediaTime = 0;
        sendPlayerTo(core, live, absoluteMediaTimeOf(slide, 0));
      }
      // The item's own play was closed at its end: one that is open then is a preview's, and gives way.
      if (fromTop || !features.reports.hasOpenPlay()) {
        features.reports.slideEntered(slide, { playing: false, positionSec: live.currentTime });
      }
    },
  };
}
