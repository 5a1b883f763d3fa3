/*
 * Blocks the window with a dialog when the update state demands a newer version. The dialog is
 * made of two parts, the account of how the update stands and the buttons below it. Both derive
 * their arm from the same update object with wallArmOf, so the words and the buttons cannot
 * disagree. The dialog can't be dismissed: it goes when the store's state no longer asks for it.
 */
import { Button } from '../../kit/controls/button';
import { Icon } from '../../kit/controls/icon';
import { Dialog, DialogTitle } from '../../kit/dialogs/dialog';
import { ProgressBar } from '../../kit/progress-bar';
import { useShellApi } from '../../window/shell-api';
import { useShellStore } from '../../window/shell-store';
import { Spell, useSpell } from '../../window/spelling/spelling';
import type { ShellState } from '../../window/state/shell-store';
import { restartToUpdate } from './restart-to-update';
import { manualUrlOf, osFloorLine, percentOf, UPDATE_COPY, wallArmOf } from './update-facts';
import './update-required-modal.css';

/** A wall: this version is too old to go on with. It waits for a service's end. */
export function UpdateRequiredModal() {
  const update = useShellStore((state) => state.update);
  // Either flag holds the wall back. Both are read from the store, so it rises by itself once they
  // are cleared, without a new push of the update.
  const waits = useShellStore((state) => state.deferWhilePlaying || state.updateRequiredDeferred);
  if (update.state !== 'update-required' || waits) return null;
  const { minimumVersion, currentVersion, releaseNotes } = update;
  return (
    <Dialog open dismissible={false} labelledBy="updateRequiredTitle">
      <div className="qx-dialog-body">
        <Icon name="arrow-up-from-bracket" className="qx-dialog-icon" />
        <DialogTitle id="updateRequiredTitle">
          <Spell>Update Required</Spell>
        </DialogTitle>
        <p id="updateRequiredMessage">
          <Spell>{`Version ${minimumVersion || 'newer'} or later is required to continue.`}</Spell>
        </p>
        <p id="updateRequiredCurrentVersion" className="qx-dialog-note">
          <Spell>Current version:</Spell> {currentVersion || 'unknown'}
        </p>
        <Progress update={update} />
        {releaseNotes && (
          <div id="updateRequiredNotes" className="qx-dialog-note">
            <strong>
              <Spell>What's new:</Spell>
            </strong>
            <div id="updateRequiredNotesText">{releaseNotes}</div>
          </div>
        )}
      </div>
      <Actions update={update} />
    </Dialog>
  );
}

interface Wall {
  readonly update: ShellState['update'];
}

/** How the update comes along, or what keeps it. */
function Progress({ update }: Wall) {
  const spell = useSpell();
  // The switch below doesn't narrow these, so osFloor and lastError are still checked for null
  // inside their own cases.
  const { osFloor, lastError, latestVersion, minimumVersion } = update;
  switch (wallArmOf(update)) {
    // The sentence names the latest version, or the minimum one where the latest isn't known.
    case 'os-floor':
      return (
        <Warning id="updateRequiredOsFloor" role="alert">
          {osFloor && <Spell>{osFloorLine(latestVersion || minimumVersion || '', osFloor)}</Spell>}
        </Warning>
      );
    // The path stands outside the spelled text, which is why the sentence is cut in two around it.
    case 'wrong-folder':
      return (
        <Warning id="updateRequiredLocationWarning">
          <strong>
            <Spell>Move the app to Applications first.</Spell>
          </strong>{' '}
          <Spell>Updates can only be installed when the app is in your</Spell> <code>/Applications</code>{' '}
          <Spell>folder. Quit the app, drag it into Applications, then reopen.</Spell>
        </Warning>
      );
    // An empty message gets the general line. The detail is shown as it came, without spelling.
    case 'error':
      return (
        <div id="updateRequiredError" role="alert" className="qx-dialog-error">
          <strong id="updateRequiredErrorMessage">
            <Spell>{lastError?.message || UPDATE_COPY.failed}</Spell>
          </strong>
          {lastError?.detail && <div id="updateRequiredErrorDetail">{lastError.detail}</div>}
        </div>
      );
    case 'downloading': {
      // Null until the first progress above 0. The bar then stands at 0 and the text has no
      // number. At 37 the text is the shorter label followed by 37%.
      const percent = percentOf(update);
      // Spelled before the number is added, so the spelling gets one of two fixed texts and not a
      // new one for each per cent.
      const label = spell(percent === null ? 'Downloading required update...' : UPDATE_COPY.downloading);
      return (
        <>
          <ProgressBar id="updateRequiredProgress" percent={percent ?? 0} label={label} />
          <p id="updateRequiredProgressText" className="qx-dialog-note">
            {percent === null ? label : `${label} ${percent}%`}
          </p>
        </>
      );
    }
    // Nothing to report here: the restart button in Actions says it.
    case 'ready':
      return null;
  }
}

function Warning({ children, ...rest }: React.HTMLAttributes<HTMLDivElement>) {
  // The class comes after the spread, so a className passed in would be replaced, while id and
  // role go through.
  return (
    <div {...rest} className="qx-warning-box">
      <Icon name="triangle-exclamation" />
      <span>{children}</span>
    </div>
  );
}

/**
 * Retry and restart exclude each other, but the manual link can stand beside the retry, or alone
 * when the app is in the wrong folder or the download hasn't begun.
 */
function Actions({ update }: Wall) {
  const api = useShellApi();
  const { auth, update: updates } = api;
  const arm = wallArmOf(update);
  const manualUrl = manualUrlOf(update);
  // Leaves out the whole stack rather than an empty box. That is the case under a system floor,
  // and during a download that has begun or has no URL to offer.
  if (arm !== 'error' && arm !== 'ready' && !manualUrl) return null;
  return (
    <div className="qx-dialog-actions-stack">
      {arm === 'error' && (
        <Button variant="primary" size="lg" id="updateRequiredRetry" onClick={() => updates.checkNow()}>
          <Spell>Retry Download</Spell>
        </Button>
      )}
      {arm === 'ready' && (
        <Button variant="primary" size="lg" id="updateRequiredRestart" onClick={() => void restartToUpdate(api)}>
          <Spell>{UPDATE_COPY.restart}</Spell>
        </Button>
      )}
      {manualUrl && (
        <Button variant="ghost" id="updateRequiredDownloadLink" onClick={() => auth.openBrowser(manualUrl)}>
          <Spell>{UPDATE_COPY.byHand}</Spell>
        </Button>
      )}
    </div>
  );
}
