/*
 * Shows the download queue's current error alert as a dialog and logs what the operator does with
 * it. The alert lives in the queue's state; this view hides it during a service and clears it
 * through dismissDownloadError. Texts come from the alert, with a spelled default for a missing
 * title.
 */
import { useEffect } from 'react';
import { extractProblemDetailCode } from '../../../../shared/network/problem-detail';
import { Button } from '../../kit/controls/button';
import { Icon } from '../../kit/controls/icon';
import { Dialog, DialogTitle } from '../../kit/dialogs/dialog';
import { useDownloadQueue } from '../../window/downloads/download-queue';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { useShellStore } from '../../window/shell-store';
import { Spell } from '../../window/spelling/spelling';

/** Why the service refused a download, and what can be done about it, in its own words. It waits for a service's end. */
export function DownloadErrorModal() {
  const waits = useShellStore((state) => state.deferWhilePlaying);
  // During a service the selector gives null while the alert stays in the queue, so it comes up
  // once the service ends.
  const alert = useDownloadQueue((state) => (waits ? null : state.errorAlert));
  const dismiss = useDownloadQueue((state) => state.dismissDownloadError);
  const { auth } = useShellApi();
  const log = useRendererLog();
  const reason = extractProblemDetailCode(alert?.type);

  // Runs when the alert or the log changes, not at each draw. An alert that waits is null here and
  // isn't logged as shown until it really is; one that a service hides and then gives back is
  // logged again.
  useEffect(() => {
    if (alert) {
      const { type, action } = alert;
      log.event('downloads.error-modal.shown', { reason: extractProblemDetailCode(type), hasAction: action !== null });
    }
  }, [alert, log]);

  // Has to stay below the hooks, which React needs in the same order at each draw.
  if (!alert) return null;
  const { title, detail, action } = alert;
  return (
    <Dialog open dismissible={false} labelledBy="downloadErrorTitle">
      <div className="qx-dialog-body">
        <DialogTitle id="downloadErrorTitle">{title ?? <Spell>Download Failed</Spell>}</DialogTitle>
        {detail && <p id="downloadErrorDetail">{detail}</p>}
        {action?.description && action.description !== detail && (
          <p id="downloadErrorActionDesc" className="qx-dialog-note">
            {action.description}
          </p>
        )}
      </div>
      <div className="qx-dialog-actions">
        <Button
          variant={action ? 'ghost' : 'primary'}
          id="downloadErrorDismissBtn"
          onClick={() => {
            log.event('downloads.error-modal.dismissed', { reason });
            dismiss();
          }}
        >
          <Spell>Dismiss</Spell>
        </Button>
        {action && (
          <Button
            variant="primary"
            id="downloadErrorActionBtn"
            aria-label={action.title ?? action.url}
            onClick={() => {
              log.event('downloads.error-modal.action-pressed', { reason });
              // Opening the browser leaves the dialog up, so the operator still has to dismiss it.
              // The promise is not awaited.
              void auth.openBrowser(action.url);
            }}
          >
            <Icon name="arrow-up-right-from-square" />
            {action.title && <span id="downloadErrorActionTitle">{action.title}</span>}
          </Button>
        )}
      </div>
    </Dialog>
  );
}
