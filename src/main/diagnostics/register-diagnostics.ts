/*
 * Lets a window send a diagnostics report: the untyped report is read into known fields before
 * `upload` gets it, and progress goes back through `push` while the upload runs.
 */
import { contract } from '../../shared/ipc';
import type { DiagUploadProgress } from '../../shared/ipc/shell';
import { type ChannelRegistry, register, rowsExcept } from '../utils/register';
import { readReport } from './bundle/report-text';
import type { UploadDiagnostics } from './upload/upload-diagnostics';

/** The customer's reports to support. */
export function registerDiagnostics(
  ipc: ChannelRegistry,
  upload: UploadDiagnostics,
  push: (channel: 'diag:upload-progress', progress: DiagUploadProgress) => void,
): void {
  // This call gives the two rows named here no handler.
  register(ipc, rowsExcept(contract.diagnostics, 'log', 'openLogsFolder'), {
    uploadNow: (report) => upload({ report: readReport(report) }, (progress) => push('diag:upload-progress', progress)),
  });
}
