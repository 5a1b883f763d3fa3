import { type FileProduct, playLogProductName } from '../../../../shared/files/names/product-name';
import type { PlayContext } from '../../../../shared/ipc/playback';
import type { Log } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { choiceOf } from '../../../../shared/values/choice';
import { numberOrNull } from '../../../../shared/values/json';
import type { FileRow } from '../../../db/schema';
import type { PlayReports } from '../../session/ports/features';
import type { Timers } from '../../session/ports/session-ports';
import type { ReportDesk } from '../playback-features';
import { beginPlay, type Play, type ReportedFile } from './play';
import { createReportPosting, type PostedReports } from './posting/report-posting';
import type { SendReports } from './posting/report-sender';
import { createReportQueue, type StoreReports } from './report-queue';

export interface PlayReportsPorts {
  /** Milliseconds that never jump. */
  readonly clock: () => number;
  /** The time of day, in milliseconds since 1970. */
  readonly now: () => number;
  readonly timers: Timers;
  /** From 0 to 1. */
  readonly random: () => number;
  readonly fileOf: (fileId: string) => PreviewedFile | null;
  readonly store: StoreReports;
  readonly stored: PostedReports;
  readonly send: SendReports;
  readonly log: Log;
}

type PreviewedFile = FileProduct & Pick<FileRow, 'serveId' | 'reportPlayback' | 'durationSeconds' | 'filename'>;

const readContext = choiceOf(
  ['store_view', 'library_view', 'slide_view', 'presentation_mode', 'downloads_view'],
  'presentation_mode',
);

/**
 * Decides what counts as a play of a file that its owners are paid for, and has it reported, at once or once there is a
 * network. One play is open at most, the session's own or that of a preview beside it: neither moves the other's, and the
 * session's goes first.
 */
export function createPlayReports(ports: PlayReportsPorts): PlayReports & ReportDesk {
  const { log } = ports;
  const queue = createReportQueue(ports);
  const posting = createReportPosting(ports);
  let context: PlayContext = 'presentation_mode';
  let onAir: Play | null = null;
  let preview: Play | null = null;
  /** The slideshow being played through: each of its slides is one play, however often it comes round. */
  let slideshow: { readonly groupId: string; readonly played: Set<string> } | null = null;

  function begin(file: ReportedFile, under: PlayContext): Play {
    const sessionId = `rep_${ports.now()}_${ports.random().toString(36).slice(2, 10)}`;
    return beginPlay(file, under, sessionId, { ...ports, queue: queue.add });
  }

  function beginOnAir(slide: PreparedSlide): void {
    const file = reportedFileOf(slide);
    if (!file) return;
    endPlay(0);
    preview?.end(0);
    preview = null;
    onAir = begin(file, context);
  }

  function endPlay(positionSec: number): void {
    onAir?.end(positionSec);
    onAir = null;
  }

  /** Answers false when the slide has had its play since the service came into its slideshow. */
  function takesItsTurn({ id, isGroupChild, groupId, groupChildSourceId }: PreparedSlide): boolean {
    if (!isGroupChild || !groupId) {
      slideshow = null;
      return true;
    }
    if (slideshow?.groupId !== groupId) slideshow = { groupId, played: new Set() };
    const child = groupChildSourceId ?? id;
    const isFirst = !slideshow.played.has(child);
    slideshow.played.add(child);
    return isFirst;
  }

  function beginPreview(fileId: string, asked: string): boolean {
    if (onAir) {
      log.event('playback.reporting.preview-refused', { fileId });
      return false;
    }
    const file = ports.fileOf(fileId);
    if (!file?.reportPlayback || !file.serveId) return false;
    preview?.end(0);
    preview = begin(
      {
        serveId: file.serveId,
        fileId,
        durationSec: numberOrNull(file.durationSeconds) ?? 0,
        title: playLogProductName(file) ?? file.filename,
      },
      readContext(asked),
    );
    return true;
  }

  return {
    labelStart(kind, asked) {
      context = kind === 'preview' ? 'slide_view' : readContext(asked);
    },
    hasOpenPlay: () => onAir !== null,
    endPlay,
    onPlaying: () => onAir?.playing(),
    onPaused: (positionSec) => onAir?.paused(positionSec),
    slideEntered(slide, { playing }) {
      if (takesItsTurn(slide)) beginOnAir(slide);
      if (playing) onAir?.playing();
    },
    mediaTimeReported(slide, { previousSec, currentSec, playing }) {
      if (!onAir || !playing || !slide.loop || !beginsLap(slide, previousSec, currentSec)) return;
      endPlay(previousSec);
      if (slide.isGroupChild) return;
      beginOnAir(slide);
      onAir?.playing();
    },
    checkMilestones: (positionSec) => onAir?.checkMilestones(positionSec),
    bufferingChanged(buffering, { playing, positionSec }) {
      if (buffering) onAir?.paused(positionSec);
      else if (playing) onAir?.playing();
    },
    failPlay(positionSec, reason) {
      onAir?.fail(positionSec, reason);
      onAir = null;
    },
    leaveGroupEntry() {
      slideshow = null;
    },
    flush() {
      queue.store();
      return posting.post();
    },

    preview(event) {
      if (event.kind === 'start') return { started: beginPreview(event.fileId, event.context) };
      if (!preview) return { started: false };
      if (event.kind === 'playing') preview.playing();
      else if (event.kind === 'paused') preview.paused(event.positionSec);
      else if (event.kind === 'milestone') preview.checkMilestones(event.positionSec);
      else {
        preview.end(event.positionSec);
        preview = null;
      }
      return { started: true };
    },
    stopPosting() {
      queue.store();
      posting.stop();
    },
  };
}

/**
 * A player that fades its end into its start tells the new lap only once the fade is over. A step back near the start is
 * no lap.
 */
function beginsLap({ startTime, loopCrossfade }: PreparedSlide, previousSec: number, currentSec: number): boolean {
  const latestStartSec = startTime + loopCrossfade + 1;
  return currentSec < latestStartSec && previousSec > latestStartSec + 1;
}

function reportedFileOf(slide: PreparedSlide): ReportedFile | null {
  const { reportPlayback, fileId, serveId, fileDurationSeconds, reportTitle } = slide;
  if (!reportPlayback || !fileId || !serveId) return null;
  return { serveId, fileId, durationSec: fileDurationSeconds ?? 0, title: reportTitle };
}
