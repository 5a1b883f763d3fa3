import { createStore, type StoreApi } from 'zustand/vanilla';
import { canSendDiagnosticsReport, diagnosticsReplyTo } from '../../../../../shared/diagnostics/report-fields';
import type { DiagnosticsReport, DiagUploadProgress } from '../../../../../shared/ipc/shell';
import type { ShellApi } from '../../../window/shell-api';
import { showToast } from '../../../window/toasts/toasts';
import { sendFailure } from '../facts/report-progress';

/** A report to support, while it is written and sent. */
export interface Report {
  /** Both as typed. */
  readonly message: string;
  readonly replyTo: string;
  /** What the feature that opened the report has to add. */
  readonly addedFacts: DiagnosticsReport['addedFacts'] | null;
  /** How far it is while it is sent; nothing in it changes meanwhile. */
  readonly progress: ReportProgress | null;
  readonly isSent: boolean;
}

export type ReportProgress = Omit<DiagUploadProgress, 'progressId'>;

/** Null while no report is open. */
export interface ReportStore extends StoreApi<Report | null> {
  open(addedFacts?: Report['addedFacts']): void;
  write(fields: Partial<Pick<Report, 'message' | 'replyTo'>>): void;
  close(): void;
  send(): Promise<void>;
}

/** An answer that comes at once would make the window flicker. */
const SHOWN_MS = 200;

export function createReportStore({ diagnostics }: Pick<ShellApi, 'diagnostics'>): ReportStore {
  const store = createStore<Report | null>(() => null);
  const { getState: get, setState: set } = store;

  /** Changes the report that is open. */
  function change(changes: Partial<Report>): void {
    const report = get();
    if (report) set({ ...report, ...changes }, true);
  }

  const isSending = () => Boolean(get()?.progress);

  return {
    ...store,
    open(addedFacts = null) {
      if (!isSending()) set({ message: '', replyTo: '', addedFacts, progress: null, isSent: false }, true);
    },
    write(fields) {
      if (!isSending() && !get()?.isSent) change(fields);
    },
    close() {
      if (!isSending()) set(null, true);
    },

    async send() {
      const report = get();
      if (!report || isSending() || report.isSent || !canSendDiagnosticsReport(report)) return;
      const { message, addedFacts } = report;
      const replyTo = diagnosticsReplyTo(report.replyTo);
      change({ progress: { phase: 'preparing' } });
      const unfollow = diagnostics.onUploadProgress((progress) => change({ progress }));
      const [answer] = await Promise.all([
        diagnostics
          .uploadNow({ message, ...(replyTo && { replyTo }), ...(addedFacts && { addedFacts }) })
          .catch(() => ({ success: false, errorCode: 'network_error' }))
          .finally(unfollow),
        new Promise((resolve) => setTimeout(resolve, SHOWN_MS)),
      ]);
      change({ progress: null, isSent: answer.success });
      if (answer.success) return;
      const { kind, message: sentence } = sendFailure(answer.errorCode);
      showToast(kind, sentence);
    },
  };
}
