/*
 * Turns the progress or the failure of a diagnostics upload into what the screen says.
 * `sendingWords` gives a phase, a percentage and an amount for each step of the progress;
 * `sendFailure` gives a notice for an error code.
 */
import type { DiagUploadProgress } from '../../../../../shared/ipc/shell';
import { ownMember } from '../../../../../shared/values/json';
import { megabytes } from '../../../../../shared/words/file-size';
import type { Notice } from '../../../window/toasts/toasts';

/**
 * Keyed by the phase union, so a phase added there doesn't compile until it has words here.
 */
const PHASES: Readonly<Record<DiagUploadProgress['phase'], string>> = {
  preparing: 'Gathering logs…',
  uploading: 'Uploading diagnostics…',
  finalising: 'Finishing up…',
  done: 'Done',
  failed: 'Upload failed',
};

/** How the sending of a report is drawn. */
export interface SendingWords {
  readonly phase: string;
  /** Whole per cent; null while nobody can say. */
  readonly percent: number | null;
  /** "2.5 MB of 4.8 MB"; null while nothing is counted. */
  readonly amount: string | null;
}

export function sendingWords({
  phase,
  bytesSent,
  bytesTotal = 0,
}: Omit<DiagUploadProgress, 'progressId'>): SendingWords {
  const words = { phase: PHASES[phase], percent: phase === 'done' ? 100 : null, amount: null };
  // Only an upload with a known count gets figures. The check on the total also keeps the division
  // below from dividing by zero.
  if (phase !== 'uploading' || bytesTotal <= 0 || bytesSent === undefined) return words;
  // Capped at the total, so 5 bytes sent of 4 show as 100 per cent and not 125.
  const sent = Math.min(bytesSent, bytesTotal);
  return {
    ...words,
    percent: Math.round((sent / bytesTotal) * 100),
    amount: `${megabytes(sent)} of ${megabytes(bytesTotal)}`,
  };
}

/**
 * Codes without an entry end in the general error below, so only a failure with an explanation of
 * its own needs a place here.
 */
const FAILURES: Readonly<Record<string, Notice>> = {
  rate_limited: {
    kind: 'warning',
    message: 'Too many diagnostic uploads — please wait an hour before sending again.',
  },
  not_authenticated: { kind: 'warning', message: 'Please sign in before sending diagnostics.' },
  no_logs: { kind: 'info', message: 'No recent logs to send.' },
};

/** Why a report wasn't sent, and what helps. */
export const sendFailure = (errorCode = ''): Notice =>
  ownMember(FAILURES, errorCode) ?? {
    kind: 'error',
    message: 'Could not send diagnostics. Please check your connection and try again.',
  };
