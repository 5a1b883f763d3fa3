/*
 * Shows a dialog in which the user picks the playlist that a file goes on. A request comes in
 * through the port, straight into the chooser's `open`, and the chooser's store then decides what
 * is drawn: nothing without a request, a spinner while the playlists are read, then the rows or a
 * note that there are none. Clicking a row calls `choose`, which closes the dialog before the file
 * is added, so the outcome is told in a toast.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { Icon } from '../../kit/controls/icon';
import { Dialog, DialogTitle } from '../../kit/dialogs/dialog';
import { addToPlaylistPort } from '../../window/ports/add-to-playlist-port';
import { slideAddedPort } from '../../window/ports/slide-added-port';
import { useShellApi } from '../../window/shell-api';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { createPlaylistChooser, type PlaylistChoice } from './chooser';
import { resolveAddToPlaylistApi } from './playlists-api';
import './add-to-playlist-dialog.css';

/** Puts a file on a playlist from any screen, without leaving it. */
export function AddToPlaylistDialog({ port = addToPlaylistPort, slideAdded = slideAddedPort }) {
  const api = useShellApi();
  // The initialiser runs once per mount, so the chooser and its state outlive re-renders; a later
  // change of `api` or `slideAdded` doesn't reach it.
  const [chooser] = useState(() => createPlaylistChooser({ api: resolveAddToPlaylistApi(api), slideAdded }));
  const { request, playlists } = useStore(chooser.state);

  // What `register` returns becomes the effect's cleanup.
  useEffect(() => port.register(chooser.open), [chooser, port]);

  // Hooks have to stay above this return, because React needs the same ones on every render.
  if (!request) return null;
  return (
    <Dialog open harmless onClose={chooser.close} className="qx-dialog qx-atp-dialog">
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>Add to playlist</Spell>
        </DialogTitle>
        <Choices playlists={playlists} onChoose={chooser.choose} />
      </div>
    </Dialog>
  );
}

function Choices({
  playlists,
  onChoose,
}: {
  readonly playlists: readonly PlaylistChoice[] | null;
  readonly onChoose: (playlist: PlaylistChoice) => void;
}) {
  const spell = useSpell();
  // Null means still reading, an empty list means read and nothing found; the two must not be
  // merged.
  if (!playlists) return <div role="status" className="qx-spinner" aria-label={spell('Loading playlists')} />;
  if (playlists.length === 0) {
    return (
      <div className="qx-empty" data-atp-empty="true">
        <Icon name="list" />
        <p>
          <Spell>No playlists yet</Spell>
        </p>
      </div>
    );
  }
  // The first row takes the focus when it mounts. `focus` is one constant function, so React
  // doesn't call it again on re-renders, which would pull the focus back from another row.
  return (
    <div className="qx-rows qx-scroll">
      {playlists.map((playlist, index) => (
        <button
          key={playlist.id}
          ref={index === 0 ? focus : undefined}
          type="button"
          className="shared-slide-row"
          data-part="row"
          data-playlist-id={playlist.id}
          onClick={() => onChoose(playlist)}
        >
          <Icon name="list" />
          <span className="qx-row-words">{playlist.title}</span>
          <span className="qx-detail">
            <Spell>{playlist.slideCount === 1 ? '1 slide' : `${playlist.slideCount} slides`}</Spell>
          </span>
        </button>
      ))}
    </div>
  );
}

/** The list comes after the dialog, which has given the focus to its way out. */
const focus = (element: HTMLElement | null) => element?.focus();
