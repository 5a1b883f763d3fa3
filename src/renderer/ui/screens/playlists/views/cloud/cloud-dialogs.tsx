/*
 * Shows the cloud dialogs of the playlists screen, each driven by its own slice of one cloud
 * store. A dialog holds no open flag: it renders when its slice is set and returns null otherwise.
 * Buttons and closing call functions on the cloud object, and the dialog goes away once its slice
 * has been cleared there. Because the slices are separate, nothing here stops two dialogs from
 * being open together.
 */
import { useStore } from 'zustand';
import { CLOUD_PLAYLISTS_COPY } from '../../../../../../shared/customer-copy/playlists';
import type { CloudPlaylistSummary } from '../../../../../../shared/ipc/cloud-sync';
import { numberOrNull } from '../../../../../../shared/values/json';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Dialog, DialogTitle } from '../../../../kit/dialogs/dialog';
import { ProgressBar } from '../../../../kit/progress-bar';
import { useShellStore } from '../../../../window/shell-store';
import { Spell, useFormatDateTime, useSpell } from '../../../../window/spelling/spelling';
import { type CloudList, type CloudState, usePlaylistsStore } from '../../editor';
import { cloudTitle } from '../../facts/cloud-progress';
import './cloud-dialogs.css';

/**
 * Reads the cloud's own store, which is separate from the state behind usePlaylists. A component
 * renders again when the selected value changes identity, so a selector should return a stored
 * slice and not build a new object.
 */
const useCloud = <Value,>(selector: (state: CloudState) => Value): Value =>
  useStore(usePlaylistsStore().cloud.state, selector);

/**
 * All four stay mounted so that they keep listening; each decides for itself whether there is
 * anything to show.
 */
export const CloudDialogs = () => (
  <>
    <ListDialog />
    <ChoiceDialog />
    <SavingDialog />
    <FailureDialog />
  </>
);

/** The playlists of the account. */
function ListDialog() {
  const { cloud } = usePlaylistsStore();
  const list = useCloud((state) => state.list);
  // A list that is loading or has failed is still an object, so the dialog is open from the first
  // moment of asking and ListBody tells the states apart.
  if (!list) return null;
  return (
    <Dialog open onClose={cloud.closeList}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Icon name="cloud" /> <Spell>Cloud Playlists</Spell>
        </DialogTitle>
        <ListBody list={list} />
      </div>
    </Dialog>
  );
}

/**
 * Turns the list's state into one of four bodies: spinner, failure, empty or rows. The order
 * matters, because the playlists can be read once loading and failed have been ruled out by the
 * two early returns.
 */
function ListBody({ list }: { readonly list: CloudList }) {
  const spell = useSpell();
  if (list.is === 'loading') {
    return (
      <div className="qx-empty" role="status">
        <span className="qx-spinner" />
        <Spell>Loading cloud playlists...</Spell>
      </div>
    );
  }
  if (list.is === 'failed') {
    return (
      <div className="qx-warning-box" role="alert">
        <Icon name="triangle-exclamation" />
        <span>
          <Spell>{list.failure}</Spell>
        </span>
      </div>
    );
  }
  // An answer with no playlists is a success, so it gets a hint on how to fill the list and not
  // the warning box.
  if (list.playlists.length === 0) {
    return (
      <div className="qx-empty">
        <Icon name="cloud" />
        <strong>
          <Spell>No cloud playlists</Spell>
        </strong>
        <p>
          <Spell>Push a playlist to the cloud to see it here</Spell>
        </p>
      </div>
    );
  }
  return (
    <div className="qx-cloud-rows qx-rows qx-scroll" role="list" aria-label={spell('Cloud playlists')}>
      {list.playlists.map((playlist) => (
        <CloudRow key={playlist.id} playlist={playlist} />
      ))}
    </div>
  );
}

/**
 * One playlist with its two actions. Both promises are dropped with void, so the row shows neither
 * progress nor failure itself; whatever comes of an action has to arrive through the store. The
 * time passes through numberOrNull first, so the formatter is handed a number or null.
 */
function CloudRow({ playlist }: { readonly playlist: CloudPlaylistSummary }) {
  const { cloud } = usePlaylistsStore();
  const spell = useSpell();
  const formatDateTime = useFormatDateTime();
  return (
    <div className="shared-slide-row" data-part="row" role="listitem">
      <Icon name="cloud" />
      <span className="qx-row-words">
        <div className="qx-line">{cloudTitle(playlist)}</div>
        <div className="qx-line">{formatDateTime(numberOrNull(playlist.updated_at))}</div>
      </span>
      <Button variant="tinted" size="sm" title={spell('Download')} onClick={() => void cloud.download(playlist)}>
        <Spell>Download</Spell>
      </Button>
      <Button
        variant="icon"
        size="sm"
        className="qx-text-danger"
        title={spell('Delete from cloud')}
        aria-label={spell('Delete from cloud')}
        onClick={() => void cloud.remove(playlist)}
      >
        <Icon name="trash" />
      </Button>
    </div>
  );
}

/** The playlist is here already. */
function ChoiceDialog() {
  // Asks what to do with a download whose playlist exists locally. The answer goes back through
  // answerChoice as 'duplicate', 'replace' or null, and the warning about discarded work is added
  // when the local copy has changes of its own.
  const { cloud } = usePlaylistsStore();
  const choice = useCloud((state) => state.choice);
  if (!choice) return null;
  // Cancel and closing the dialog share this one answer, so leaving by either way counts as
  // choosing nothing.
  const leave = () => cloud.answerChoice(null);
  return (
    <Dialog open onClose={leave}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>Playlist already exists</Spell>
        </DialogTitle>
        <p>
          "{choice.local.title}" <Spell>already exists locally. What would you like to do?</Spell>
        </p>
        {choice.local.changedHere && (
          <p>
            <Spell>{CLOUD_PLAYLISTS_COPY.replacingDiscards}</Spell>
          </p>
        )}
      </div>
      <div className="qx-dialog-actions">
        <Button variant="ghost" onClick={leave}>
          <Spell>Cancel</Spell>
        </Button>
        <Button variant="ghost" onClick={() => cloud.answerChoice('duplicate')}>
          <Spell>Create duplicate</Spell>
        </Button>
        <Button variant="primary" onClick={() => cloud.answerChoice('replace')}>
          <Spell>Replace existing</Spell>
        </Button>
      </div>
    </Dialog>
  );
}

/** A wall while the playlist is being sent; but nobody is kept from a service that runs. */
function SavingDialog() {
  // Shows the progress of a save. The bar appears as soon as percent is a number, so 0 draws an
  // empty bar while null leaves the spinner alone. The dialog has no DialogTitle, which is why
  // labelledBy points at the message's id.
  const { cloud } = usePlaylistsStore();
  const spell = useSpell();
  const saving = useCloud((state) => state.saving);
  // Comes from the shell's store and not from the cloud's. It is passed on as dismissible, so the
  // dialog can be put away while playback is active and blocks the window at other times.
  const isServiceRunning = useShellStore((state) => state.hasActivePlayback);
  if (!saving) return null;
  const { message, detail, percent } = saving;
  return (
    <Dialog
      open
      onClose={cloud.hideSaving}
      dismissible={isServiceRunning}
      className="qx-dialog qx-dialog-sm"
      labelledBy="qx-saving"
    >
      <div className="qx-dialog-body qx-saving" role="status">
        <span className="qx-spinner" />
        <div>
          <div id="qx-saving">
            <Spell>{message}</Spell>
          </div>
          <div className="qx-detail qx-line">{detail}</div>
        </div>
        {percent !== null && <ProgressBar percent={percent} label={spell('Uploading')} />}
      </div>
    </Dialog>
  );
}

/**
 * Reports a save that failed, under a fixed title with the failure's own words. OK and closing the
 * dialog both call closeSaveFailure.
 */
function FailureDialog() {
  const { cloud } = usePlaylistsStore();
  const failure = useCloud((state) => state.saveFailure);
  // Compared with null and not by truthiness, so a failure with empty text would still open the
  // dialog.
  if (failure === null) return null;
  return (
    <Dialog open onClose={cloud.closeSaveFailure}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>{CLOUD_PLAYLISTS_COPY.saveFailedTitle}</Spell>
        </DialogTitle>
        <div className="qx-warning-box" role="alert">
          <Icon name="triangle-exclamation" />
          <span>
            <Spell>{failure}</Spell>
          </span>
        </div>
      </div>
      <div className="qx-dialog-actions">
        <Button variant="primary" onClick={cloud.closeSaveFailure}>
          <Spell>OK</Spell>
        </Button>
      </div>
    </Dialog>
  );
}
