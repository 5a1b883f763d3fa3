/*
 * Writes log events about the playing session: slide changes and transport controls, the source of
 * each loaded slide, and media failures. It holds no state of its own; the session is fetched anew
 * on every call, so an event describes the moment of its call. Slide and control events pass
 * through timeline, which adds the session's index and occupancy, while source and failure events
 * go straight to the log. Without a session only timeline itself still writes.
 */
import type { Log } from '../../../shared/log';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { round } from '../../../shared/values/rounding';
import type { PlaybackDiagnostics } from '../session/ports/diagnostics';
import type { LiveSession } from '../session/state/live-session';
import { type MediaFacts, mediaFactFields } from './media-source';

export interface DiagnosticsPorts {
  readonly log: Log;
  readonly mediaFacts: MediaFactsReader;
  readonly session: () => LiveSession | null;
}

export interface MediaFactsReader {
  describe(fileId: string): MediaFacts | null;
  /** The file's first bytes, which tell an error page or a broken download from a decoder's fault. */
  headerHex(fileId: string): string | null;
}

/** What support can read of a service afterwards: each step it took, and what every slide played from. */
export function createPlaybackDiagnostics({ log, mediaFacts, session }: DiagnosticsPorts): PlaybackDiagnostics {
  // Works without a session, with null for index and occupancyId. The details are spread last, so
  // a detail under either of those names would replace the session's value.
  const timeline: PlaybackDiagnostics['timeline'] = (category, message, details = {}) => {
    const live = session();
    log.event('playback.timeline.recorded', {
      category,
      message,
      index: live?.currentIndex ?? null,
      occupancyId: live?.occupancyId ?? null,
      ...details,
    });
  };

  function logSource({ tag }: LiveSession, slide: PreparedSlide): void {
    const { id: slideId, fileId, productId, accessType, mediaType } = slide;
    if (!fileId) return;
    const facts = mediaFacts.describe(fileId);
    log.event('playback.source', {
      context: tag,
      slideId,
      fileId,
      productId,
      variantId: facts?.variantId ?? null,
      accessType,
      mediaType,
      ...mediaFactFields(slide, facts),
    });
  }

  return {
    timeline,
    slideEnded() {
      const live = session();
      // Nothing was on air before the first slide.
      if (!live?.occupancyId) return;
      timeline('slide-change', 'ended', { playedSec: round(live.currentTime, 1), configuredSec: lengthOf(live) });
    },
    slideLoaded(slide) {
      const live = session();
      if (!live) return;
      // The length comes from the session and not from the slide, so the session must already
      // stand on this slide. A slideshow's second slide of five has the groupChild 2/5.
      timeline('slide-change', 'loaded', {
        slideId: slide.id,
        slideType: slide.slideType,
        mediaType: slide.mediaType,
        groupId: slide.groupId,
        groupChild: slide.isGroupChild ? `${slide.groupChildNumber}/${slide.groupChildCount}` : null,
        configuredSec: lengthOf(live),
        transition: slide.transition?.type ?? null,
        loop: slide.loop,
      });
      logSource(live, slide);
    },
    mediaFailed(slide, { code, message }) {
      const live = session();
      if (!live) return;
      const slideId = slide?.id ?? null;
      log.warn('playback.media.error', { slideId, code, message });
      // The error is logged even when no slide or file is known; the snapshot needs a file to
      // describe.
      if (!slide?.fileId) return;
      const { fileId } = slide;
      const fields = mediaFactFields(slide, mediaFacts.describe(fileId));
      // The first bytes are read only for a local source; for others headerHex stays null.
      const headerHex = fields.source === 'local' ? mediaFacts.headerHex(fileId) : null;
      log.warn('playback.media.snapshot', { slideId, fileId, context: live.tag, ...fields, headerHex });
    },
    control(verb) {
      const live = session();
      if (!live) return;
      const category = verb === 'play' || verb === 'pause' || verb === 'seek' ? 'transport' : 'nav';
      timeline(category, verb, {
        atSec: round(live.currentTime, 1),
        durationSec: lengthOf(live),
        isPlaying: live.isPlaying,
      });
    },
  };
}

/** A log line can't hold an endless number. */
function lengthOf({ slideDuration }: LiveSession): number | 'infinite' {
  // NaN also becomes 'infinite', since only finite numbers pass.
  return Number.isFinite(slideDuration) ? slideDuration : 'infinite';
}
