/*
 * Stands in the editor's place for a playlist that this version can't open, and offers an update
 * check and, in some cases, removal from the device. Both actions run through one helper that
 * shares a busy flag and a status line, so one can't be started from its button while the other
 * marks the view busy.
 */
import { useState } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';
import { STUB_COPY } from '../../copy';
import { usePlaylists, usePlaylistsStore } from '../../editor';

/** A playlist of the account that only a newer version opens. */
export function StubView() {
  const { cloud } = usePlaylistsStore();
  const stub = usePlaylists((state) => state.currentStub);
  // True when a local playlist carries the same server id as the stub. It hides the remove button
  // and changes the explanation below. A list that is still null counts as having no copy.
  const hasCopy = usePlaylists(
    ({ playlists }) => playlists?.some(({ server_id }) => server_id === stub?.server_id) ?? false,
  );
  const [status, setStatus] = useState<string | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  if (!stub) return null;

  // Builds a click handler around an action that resolves to a message or null. The message given
  // as meanwhile stands until the answer replaces it; without one, the previous status is cleared
  // first. The cloud functions are handed over detached, so they must work without their object as
  // this.
  const tell =
    (ask: () => Promise<string | null>, meanwhile: string | null = null) =>
    async () => {
      setIsBusy(true);
      setStatus(meanwhile);
      setStatus(await ask());
      setIsBusy(false);
    };
  return (
    <section className="qx-empty qx-editor-empty">
      <Icon name="lock" />
      <h1 className="qx-title">{stub.title || 'Playlist'}</h1>
      <p>
        <Spell>{`This playlist was saved with a newer version of the app. Update to version ${stub.min_app_version} or later to use it.`}</Spell>
      </p>
      <div className="qx-actions">
        <Button variant="primary" busy={isBusy} onClick={tell(cloud.checkForNewerVersion, STUB_COPY.checking)}>
          <Icon name="rotate-right" />
          <span>
            <Spell>Check for updates</Spell>
          </span>
        </Button>
        {!hasCopy && (
          <Button variant="text" className="qx-text-danger" disabled={isBusy} onClick={tell(cloud.removeStub)}>
            <Icon name="trash" />
            <span>
              <Spell>Remove from this device</Spell>
            </span>
          </Button>
        )}
      </div>
      <p className="qx-detail">
        <Spell>
          {hasCopy
            ? 'An older copy of this playlist is still on this device, so this notice stays until you update the app. That keeps the older copy from being saved over the newer one in the cloud.'
            : 'Removing it only clears it from this device — the playlist stays in your cloud account.'}
        </Spell>
      </p>
      <p className="qx-detail" role="status">
        {status && <Spell>{status}</Spell>}
      </p>
    </section>
  );
}
