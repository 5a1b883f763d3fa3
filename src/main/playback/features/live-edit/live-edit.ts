import { appliedEdits } from '../../../../shared/customer-copy/live-edits';
import { type Log, reasonOf } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { LiveApplyOutcome } from '../../../../shared/playback/session-records';
import { attempt } from '../../../../shared/values/attempt';
import type { CapturedPlaylist } from '../../../db/playlists/captured-playlist';
import type { PendingEdits, PreparesPlaylist } from '../../channels/ports';
import { anchorRealSlideId, isBridgeSlide } from '../../drivers/presenter-folding';
import type { LiveEdit, SessionForFeatures, SessionInView } from '../../session/ports/features';
import type { PreparedPlaylist } from '../../session/ports/start';
import { changeSlides } from '../change-slides';
import type { AroundRevert } from '../levels/live-levels';
import type { BridgesAhead } from '../pads/bridges-ahead';
import { keepRuntimeBridgeRun } from '../pads/exit-bridge';
import type { PadsInEdit } from '../pads/pad-at-end';
import type { ServiceSlides } from '../playback-features';
import { type AppliedSlides, appliedSlides, baselineAfterApply } from './applied-slides';
import { type FilesNow, withFilesNow } from './file-now';
import { keepPlace } from './keep-place';
import { withLandedSlides } from './landed-slides';
import { diffAgainstSnapshot } from './live-diff';
import { type MergedQueue, mergeEdits } from './merge-edits';
import type { TakenPlaylist } from './taken-playlist';

export interface LiveEditPorts {
  readonly session: SessionForFeatures;
  readonly taken: TakenPlaylist;
  readonly pads: PadsInEdit;
  readonly bridges: Pick<BridgesAhead, 'landed'>;
  readonly aroundRevert: AroundRevert['aroundRevert'];
  /** Runs the expansion chain over the slides. */
  readonly expand: (slides: readonly PreparedSlide[]) => readonly PreparedSlide[];
  /** The playlist as it is stored now; null when it isn't there. */
  readonly capture: (playlistId: string) => CapturedPlaylist | null;
  /** The playlist prepared as it is stored now; null when it isn't there. */
  readonly prepare: PreparesPlaylist;
  readonly filesNow: (fileIds: readonly string[]) => FilesNow;
  /** The copy that a Revert writes after an Apply, of which `fresh` is the playlist as it was stored then. */
  readonly revertCopy: (
    copy: CapturedPlaylist,
    fresh: CapturedPlaylist,
    applied: AppliedSlides | null,
  ) => CapturedPlaylist;
  readonly log: Log;
}

/** An Apply, with the playlist as it was stored when the operator pressed it. */
interface PressedApply {
  readonly stored: PreparedPlaylist;
  readonly rows: CapturedPlaylist | null;
}

/**
 * The playlist on air is edited like any other, and stored at once; the running service takes the edits when the operator
 * applies them. Those that it hasn't taken can be counted, and reverted.
 */
export function createLiveEdit(ports: LiveEditPorts): LiveEdit & PendingEdits & ServiceSlides {
  const { session, taken, pads, log } = ports;
  /** Waits for the crossfade that runs to land. */
  let waiting: PressedApply | null = null;
  /** Files came while that crossfade ran. */
  let areFilesWaiting = false;
  /** What the slide on air is to show and play the next time. */
  let changedFiles: FilesNow = new Map();

  const rowsNow = (playlistId: string) => attempt(() => ports.capture(playlistId), null);

  function diffFrom(baseline: PreparedPlaylist, stored: PreparedPlaylist, live: SessionInView) {
    return diffAgainstSnapshot({ baseline: baseline.slides, persisted: stored.slides, ...placeOf(live) });
  }

  /** What comes after the slide on air gives way to what these slides have there. */
  function changeAhead(live: SessionInView, slides: readonly PreparedSlide[]): MergedQueue {
    const queuedPads = pads.queuedPads();
    const merged = mergeEdits({
      live: live.slides,
      incoming: ports.expand(slides),
      currentIndex: live.currentIndex,
      anchorSlideId: placeOf(live).anchorSlideId,
      pads: queuedPads,
      keepsBridge: keepRuntimeBridgeRun,
    });
    session.changeQueue(merged.slides);
    if (queuedPads && merged.behindPads) pads.followApply({ start: queuedPads.start, ...merged.behindPads });
    return merged;
  }

  function tellQueue(): void {
    session.replan();
    session.broadcast();
    session.announceQueue();
  }

  function run({ stored, rows }: PressedApply): Omit<LiveApplyOutcome, 'deferred'> {
    const live = session.live();
    if (!live) return {};
    const { anchorSlideId } = placeOf(live);
    const baseline = taken.baseline();
    const diff = baseline && diffFrom(baseline, stored, live);
    const slides = keepPlace(stored.slides, baseline?.slides ?? [], anchorSlideId);
    const merged = changeAhead(live, slides);
    session.changePlaylist(stored);
    session.timeline('lifecycle', 'live-apply', {
      preserved: merged.preserved,
      upcoming: merged.slides.length - merged.preserved,
      total: merged.slides.length,
      anchorFound: merged.hasPlace,
      transitionsPatched: merged.transitionsPatched,
      staleBridgePads: merged.staleBridgeSlides,
    });
    tellQueue();

    const applied = merged.hasPlace && anchorSlideId !== null ? appliedSlides(slides, anchorSlideId) : null;
    const next = baseline ? baselineAfterApply(baseline, { ...stored, slides }, applied) : stored;
    taken.take(next, copyAfter(rows, applied));
    if (!diff) return {};
    const { currentDeleted } = diff;
    const counts = merged.hasPlace ? diff.counts : { ...diff.counts, upcoming: 0 };
    return { counts, summary: appliedEdits(counts, currentDeleted), currentDeleted };
  }

  function copyAfter(rows: CapturedPlaylist | null, applied: AppliedSlides | null): CapturedPlaylist | null {
    const copy = taken.copy();
    if (copy && !rows) {
      const reason = 'the playlist could not be read at Apply';
      log.warn('playback.live-edit.revert-copy-lost', { reason });
    }
    return copy && rows && ports.revertCopy(copy, rows, applied);
  }

  function readAgain(playlistId: string, load: PreparesPlaylist): PreparedPlaylist | null {
    let reason: string | null = null;
    try {
      const stored = load(playlistId);
      if (stored) return stored;
    } catch (failure) {
      reason = reasonOf(failure);
    }
    log.warn('playback.live-edit.revert-reread-failed', { playlistId, reason });
    return null;
  }

  function takeLanded(): void {
    const live = session.live();
    const baseline = taken.baseline();
    if (!live || !baseline) return;
    areFilesWaiting = live.crossfade !== null;
    if (areFilesWaiting) return;
    // A slide may be just about to load: it does so whatever can be read now.
    const slides = withLandedSlides(
      baseline.slides,
      () => attempt(() => ports.prepare(baseline.id), null)?.slides ?? [],
    );
    if (slides === baseline.slides) return;
    changeAhead(live, slides);
    tellQueue();
    taken.take({ ...baseline, slides }, taken.copy());
    log.event('playback.live-edit.slides-landed', { of: slides.length });
  }

  /** The slide on air stays as it is, and a crossfade lands on what it has begun: both are changed once they are left. */
  function takeChanged(): void {
    const live = session.live();
    const baseline = taken.baseline();
    if (!live || !baseline || changedFiles.size === 0 || live.crossfade) return;
    const files = changedFiles;
    const asNow = (slide: PreparedSlide) => withFilesNow(slide, files);
    const onAir = live.slides[live.currentIndex];
    if (!onAir || asNow(onAir) === onAir) changedFiles = new Map();
    const changes = changeSlides(session, (slide, index) => (index === live.currentIndex ? slide : asNow(slide)));
    taken.take({ ...baseline, slides: baseline.slides.map(asNow) }, taken.copy());
    if (changes.has(live.currentIndex + 1)) session.replan();
    if (changes.size > 0) session.announceQueue();
  }

  return {
    takeLanded,
    takeChangedFiles(fileIds) {
      if (!session.live()) return;
      changedFiles = new Map([...changedFiles, ...attempt(() => ports.filesNow(fileIds), new Map())]);
      takeChanged();
    },
    begin(playlist) {
      taken.take(playlist, rowsNow(playlist.id));
    },
    reset() {
      taken.take(null, null);
      waiting = null;
      areFilesWaiting = false;
      changedFiles = new Map();
    },
    landed() {
      const pressed = waiting;
      waiting = null;
      if (pressed) run(pressed);
      if (areFilesWaiting) takeLanded();
      takeChanged();
      ports.bridges.landed();
    },
    dropDeferred() {
      waiting = null;
    },

    apply(stored) {
      const live = session.live();
      if (!live || live.playlistId === null) return 'no-session';
      if (stored.id !== live.playlistId) return 'no-playlist';
      const pressed = { stored, rows: rowsNow(stored.id) };
      const deferred = live.crossfade !== null;
      waiting = deferred ? pressed : null;
      return deferred ? { deferred } : { deferred, ...run(pressed) };
    },
    pending(load) {
      const live = session.live();
      const baseline = taken.baseline();
      if (!live || live.playlistId === null || !baseline) return 'no-session';
      const stored = load(live.playlistId);
      return stored ? diffFrom(baseline, stored, live) : 'no-playlist';
    },
    revert(restore, load) {
      const playlistId = session.live()?.playlistId;
      const copy = taken.copy();
      if (!playlistId || !copy) return 'no-copy';
      ports.aroundRevert(() => restore(copy));
      // The edits that it would bring are discarded.
      waiting = null;
      taken.take(readAgain(playlistId, load) ?? taken.baseline(), copy);
      session.announceQueue();
      return 'reverted';
    },
  };
}

/** Where the service stands in the stored playlist. The slides of a slideshow have no rows of their own there. */
function placeOf({ slides, currentIndex }: SessionInView) {
  const anchorSlideId = anchorRealSlideId(slides, currentIndex);
  const slide = slides[currentIndex];
  return { anchorSlideId, currentSlideId: slide && !isBridgeSlide(slide) ? anchorSlideId : null };
}
