/*
 * Turns the media events of a container into reports of plays. Each event goes through `take`,
 * which opens a play on `play`, drops events of any element but the open one, and passes progress
 * to `move`. The variable `open` is the state they share. The function that is returned takes the
 * listeners away and ends a play that is still open.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import type { Log } from '../../../../../shared/log';

export interface PreviewReportPorts {
  readonly reporting: Pick<
    CorvaneAPI['reporting'],
    'startSession' | 'playing' | 'paused' | 'checkMilestones' | 'endSession'
  >;
  readonly log: Pick<Log, 'event'>;
}

const EVENTS = ['play', 'playing', 'pause', 'seeking', 'timeupdate', 'ended'] as const;

/**
 * What is played within the container counts for the licences: as a play of the file that its card names. One is open at a
 * time; nobody waits for a report.
 */
export function reportPreviews(container: HTMLElement, { reporting, log }: PreviewReportPorts): Unsubscribe {
  // `lastSec` is where the play ends if another element takes over or the container is closed.
  let open: { readonly element: HTMLMediaElement; readonly fileId: string; lastSec: number } | null = null;

  const send = (report: Promise<unknown>) => void report.catch(() => undefined);

  // Overwrites `open`, so an earlier play has to be ended first.
  function begin(element: HTMLMediaElement, fileId: string): void {
    open = { element, fileId, lastSec: secondsOf(element) };
    log.event('editor.preview.report.start', { fileId });
    send(reporting.startSession(fileId, 'slide_view'));
  }

  function end(positionSec: number): void {
    open = null;
    send(reporting.endSession(positionSec));
  }

  function move(element: HTMLMediaElement, { fileId, lastSec }: NonNullable<typeof open>): void {
    const positionSec = secondsOf(element);
    // In whole seconds: 4 to 0 is a new round, 2 to 0 is not. A jump back to the start by hand
    // counts the same way.
    const isAround = lastSec > 2 && positionSec < 1;
    if (isAround) {
      send(reporting.paused(lastSec));
      end(lastSec);
      begin(element, fileId);
      send(reporting.playing(0));
    } else {
      open = { element, fileId, lastSec: positionSec };
      send(reporting.checkMilestones(positionSec));
    }
  }

  function take({ type, target: element }: Event): void {
    if (!(element instanceof HTMLMediaElement)) return;
    // Playing on after a pause finds its element still open and keeps the same session.
    if (type === 'play' && open?.element !== element) {
      const fileId = element.closest<HTMLElement>('[data-file-id]')?.dataset.fileId;
      if (!fileId) return;
      if (open) end(open.lastSec);
      begin(element, fileId);
    }
    if (open?.element !== element) return;
    const positionSec = secondsOf(element);
    // Seeking is reported as a pause. The pause that comes with the end is left out, as `ended`
    // closes the play itself.
    if (type === 'playing') send(reporting.playing(positionSec));
    else if (type === 'seeking' || (type === 'pause' && !element.ended)) send(reporting.paused(positionSec));
    else if (type === 'timeupdate') move(element, open);
    else if (type === 'ended') end(positionSec);
  }

  // Media events don't bubble.
  for (const event of EVENTS) container.addEventListener(event, take, true);
  return () => {
    for (const event of EVENTS) container.removeEventListener(event, take, true);
    if (open) end(open.lastSec);
  };
}

const secondsOf = ({ currentTime }: HTMLMediaElement): number => Math.floor(currentTime);
