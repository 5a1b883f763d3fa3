import type { ProblemDetail } from '../../../shared/network/problem-detail';

/** Why a file couldn't be fetched. Its message is stored with the file. */
export class DownloadError extends Error {
  override readonly name = 'DownloadError';
  /** What the service says of it. */
  readonly problemDetail: ProblemDetail | null;
  /** Trying again would fail alike. */
  readonly final: boolean;

  constructor(message: string, problemDetail: ProblemDetail | null = null, { final = false } = {}) {
    super(message);
    this.problemDetail = problemDetail;
    this.final = final;
  }
}
