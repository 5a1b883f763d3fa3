/*
 * Opens a session from a playlist, a library item or an editor's slide. Each door checks first and
 * answers with a refusal or a request for confirmation while the old session is untouched. Then it
 * follows one path: `makeRoom` clears the air, `open` puts a new session into `core.live`, and
 * `goOnAir` loads a slide and tells the windows. None of this starts the transport.
 */
import { isInFlight } from '../../../shared/files/file-status';
import type { ResumeAt } from '../../../shared/ipc/playback';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { normaliseFinalAction } from '../../../shared/playlists/stored-choices';
import type { SessionDriver } from './ports/driver';
import type { PlaybackSession } from './session';
import type { LoadSlide } from './slide/load';
import type { SessionCore } from './state/core';
import type { LiveSession, SessionOpening } from './state/live-session';
import type { Publishing } from './state/publishing';
import { newSession, type RunningSession } from './state/running-session';

/** The doors that a session opens by. Until every check has passed, what is on air stays as it is. */
export type SessionStarts = Pick<PlaybackSession, 'start' | 'startSingle' | 'startPreview'>;

export interface StartParts {
  readonly publishing: Publishing;
  readonly loadSlide: LoadSlide;
  readonly driverOf: (tag: LiveSession['tag']) => SessionDriver;
  /** Takes the session before off the air. */
  readonly reset: () => void;
}

export function createSessionStarts(core: SessionCore, parts: StartParts): SessionStarts {
  const { ports, diagnostics, features } = core;
  const { publishing, loadSlide, driverOf, reset } = parts;
  // Counts the sessions opened through these doors, so two that open in the same millisecond still
  // get different ids.
  let opened = 0;

  /** Taking a running playlist off the air needs the operator's word. */
  const mustConfirm = (confirmed = false) => core.live?.tag === 'playlist' && !confirmed;

  // The point of no return: the old session goes here, so a check that can still refuse belongs
  // before this call.
  function makeRoom(tag: LiveSession['tag'], context: string | undefined): void {
    features.reports.labelStart(tag, context ?? null);
    reset();
  }

  function open(opening: Omit<SessionOpening, 'sessionId' | 'mode' | 'occupancyId'>): RunningSession {
    const { display } = ports;
    display.hold();
    opened += 1;
    const mode = display.hasExternalDisplay() ? 'dual' : 'single';
    const sessionId = `sess_${ports.clock()}_${opened}`;
    // The session begins with the last occupancy given out, not a new one. The load in `goOnAir`
    // brings the slide's own number.
    const live = newSession({ ...opening, sessionId, mode, occupancyId: core.occupancyId }, driverOf(opening.tag));
    core.live = live;
    display.watch({
      context: opening.tag === 'single' ? 'single-media-start' : 'playlist-start',
      mode,
      // `mode` stays as it was at the opening. A display that comes or goes later is logged and
      // the state is pushed again, but the session isn't reopened.
      onTopologyChanged() {
        diagnostics.timeline('display', 'topology-changed', { external: display.hasExternalDisplay() });
        publishing.broadcast();
      },
    });
    return live;
  }

  /** The player opens at this media second, before anything of the slide is heard. */
  function goOnAir(live: RunningSession, index: number, startAtSec = 0): void {
    // The load comes first because the held start is tied to the occupancy that the load gives;
    // set earlier, it would carry the number from before. It must also be in place before
    // `slideChange`, whose state push tells it to the player. Zero, negative and non-finite
    // seconds leave no held start, and the slide opens at its beginning.
    loadSlide(live, index);
    if (Number.isFinite(startAtSec) && startAtSec > 0) {
      live.heldStart = { occupancyId: live.occupancyId, seconds: startAtSec };
    }
    publishing.slideChange(live);
    publishing.announceQueue(live);
  }

  function refuseUnavailable(fileId: string | null) {
    const refused = 'file-unavailable';
    ports.log.event('playback.session.single-refused', { fileId, reason: refused });
    return { refused } as const;
  }

  return {
    start(playlist, { context, confirmed, resumeAt } = {}) {
      if (mustConfirm(confirmed)) return { needsConfirmation: 'playlist-to-playlist' };
      if (playlist.slides.length === 0) return { refused: 'Playlist has no slides' };
      // Expansion can leave nothing of a playlist that had slides, hence the second check for an
      // empty queue. Both come before `makeRoom`, so what is on air plays on.
      const slides = ports.expand(playlist.slides);
      if (slides.length === 0) return { refused: 'No available slides in playlist' };

      makeRoom('playlist', context);
      features.liveEdit.begin(playlist);
      // Counts over the playlist's own slides, not the expanded queue.
      logWithheld(playlist.slides);
      const live = open({
        tag: 'playlist',
        slides,
        playlistId: playlist.id,
        playlistTitle: playlist.title,
        description: playlist.description,
        finalAction: normaliseFinalAction(playlist.finalAction),
      });
      diagnostics.timeline('lifecycle', 'start', { slideCount: slides.length, mode: live.mode });
      const resumedIndex = resumeAt ? placeOf(live.slides, resumeAt) : -1;
      // -1 stands for no resume point and finds no slide, as does a place beyond the queue. The
      // seconds belong to the resumed slide, so the fallback to the first slide leaves them out.
      if (live.slides[resumedIndex]) goOnAir(live, resumedIndex, resumeAt?.seconds);
      else goOnAir(live, 0);
      return 'started';
    },

    startSingle(item, { context, confirmed, startAtSec } = {}) {
      if (!item.mediaUrl) return refuseUnavailable(item.fileId);
      if (mustConfirm(confirmed)) return { needsConfirmation: 'playlist-to-single' };
      // Prepared while the old session is still on air: if this throws, nothing has been taken
      // down.
      const slide = ports.prepareSingle(item);
      makeRoom('single', context);
      const live = open({ tag: 'single', slides: [slide], playlistTitle: item.title });
      diagnostics.timeline('lifecycle', 'start-single', { fileId: item.fileId });
      goOnAir(live, 0, startAtSec);
      return 'started';
    },

    startPreview(slide, { context, confirmed, asSingle = false } = {}) {
      if (asSingle && !canPlayAlone(slide)) return refuseUnavailable(slide.fileId);
      if (mustConfirm(confirmed)) return { needsConfirmation: 'playlist-to-single' };
      // The tag decides the driver and the rules of the session, while `makeRoom` below gets
      // 'preview' in both cases.
      const tag = asSingle ? 'single' : 'preview';
      // An editor's slide is tried out, however it is opened.
      makeRoom('preview', context);
      const named = asSingle ? { playlistTitle: slide.title, singleSlideId: slide.id } : {};
      const live = open({ tag, slides: [slide], ...named });
      diagnostics.timeline('lifecycle', asSingle ? 'start-single' : 'start-preview', { slideId: slide.id });
      goOnAir(live, 0);
      return 'started';
    },
  };

  /** Some downloads hadn't finished when the operator pressed Play. */
  function logWithheld(slides: readonly PreparedSlide[]): void {
    // Slides without a file drop out of the query here.
    const files = ports.files.getByIds(slides.flatMap(({ fileId }) => fileId ?? []));
    const inFlight = new Set(files.filter(({ status }) => isInFlight(status)).map(({ fileId }) => fileId));
    // Counts slides, not files: two slides that share one unfinished file count as two.
    const withheld = slides.filter(({ fileId }) => fileId !== null && inFlight.has(fileId)).length;
    if (withheld > 0) ports.log.event('playback.session.slides-withheld', { withheld, of: slides.length });
  }
}

/** The queue is expanded anew, and may have grown or shrunk before the slide. */
function placeOf(slides: readonly PreparedSlide[], { index, slideId }: ResumeAt): number {
  // The saved place wins if it still holds the saved slide, which matters when a slide stands in
  // the queue twice. Otherwise the slide is looked up: saved at 2 and pushed on by one new slide
  // before it, it is found at 3. If it is gone, or no id was saved, the bare place is used, and
  // the caller checks that it exists.
  if (slideId === undefined || slides[index]?.id === slideId) return index;
  const moved = slides.findIndex(({ id }) => id === slideId);
  return moved < 0 ? index : moved;
}

/** A background needs no file, and a song plays from its package rather than from an address. */
function canPlayAlone({ slideType, fileId, mediaUrl }: PreparedSlide): boolean {
  if (slideType === 'background') return true;
  return fileId !== null && (slideType === 'song' || Boolean(mediaUrl));
}
