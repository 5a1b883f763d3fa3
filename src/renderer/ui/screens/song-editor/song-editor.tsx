/*
 * Opens a song for editing and shows one of two editors for it, or a dialog when it can't be
 * opened. Opening fetches the song and waits until the playback state is known; only then does
 * OpenEditor mount and build the edit store and the preview, once for its lifetime. The views
 * reach both through EditorContext, while effects carry edits and the still flag on to the
 * preview. The key made from the song starts all of this afresh when the song changes.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { SONG_EDITOR_COPY } from '../../../../shared/customer-copy/songs';
import { Button } from '../../kit/controls/button';
import { Dialog, DialogTitle } from '../../kit/dialogs/dialog';
import { useDownloadQueue } from '../../window/downloads/download-queue';
import { lastCompletedProduct } from '../../window/downloads/queue/selectors';
import type { SongEditorProps } from '../../window/ports/song-editor-port';
import { openPreviewEngine } from '../../window/previews/preview-engine';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { Spell } from '../../window/spelling/spelling';
import { readThenFollow } from '../../window/tools/read-then-follow';
import { useLatest } from '../../window/tools/use-latest';
import { type OpenedSong, openSong } from './state/doors';
import { createEditorPreview } from './state/preview/editor-preview';
import { createSongEdit } from './state/song-edit';
import { ArrangementEditor } from './views/arrangement-editor';
import { DisplayEditor } from './views/display-editor';
import { EditorContext } from './views/editor-context';
import { useNews } from './views/use-news';

/** A song made one's own, over the whole window. It opens on what is stored by then. */
export const SongEditor = (editing: SongEditorProps) => <Opening key={JSON.stringify(editing.song)} {...editing} />;

function Opening({ song, opensAt, onAir = null, onClose }: SongEditorProps) {
  const api = useShellApi();
  const isServicePlaying = useServicePlaying();
  // Held from the first render, so that an equal song in a new object, or a change of onAir,
  // doesn't ask for the song again.
  const [asked] = useState({ song, isOnAir: onAir !== null });
  const [opened, setOpened] = useState<OpenedSong | 'unreadable' | null>(null);
  useEffect(() => {
    let isWanted = true;
    // Null already stands for an answer still to come, so a song that can't be opened becomes
    // 'unreadable'. An answer that arrives after the cleanup is dropped.
    openSong(api, asked.song, asked.isOnAir).then((answer) => isWanted && setOpened(answer ?? 'unreadable'));
    return () => {
      isWanted = false;
    };
  }, [api, asked]);

  if (opened === 'unreadable') return <Unreadable onClose={onClose} />;
  // Without the playback state the preview might open in the wrong way, and would have to close
  // and open again once it was told.
  if (!opened || isServicePlaying === null) return null;
  return <OpenEditor {...{ opened, opensAt, onAir, onClose }} isStill={isServicePlaying || onAir !== null} />;
}

function OpenEditor({
  opened,
  opensAt,
  onAir,
  isStill,
  onClose,
}: Required<Pick<SongEditorProps, 'onAir' | 'onClose'>> &
  Pick<SongEditorProps, 'opensAt'> & { readonly opened: OpenedSong; readonly isStill: boolean }) {
  const api = useShellApi();
  const log = useRendererLog();
  // The edit store is built once, so it closes through this reference and reaches the onClose of
  // the latest render.
  const close = useLatest(onClose);
  const [stores] = useState(() => {
    const { opening, play, save, preview: prepare } = opened;
    const open = (container: HTMLElement, still: boolean) =>
      openPreviewEngine({ container, still, getSetting: api.store.get, log });
    return {
      opening,
      play,
      song: createSongEdit({ opening, onAir, save, close: () => close.current() }),
      preview: createEditorPreview({ open, prepare, log }),
    };
  });
  const { song, preview } = stores;
  const edit = useStore(song.state, (state) => state.edit);

  // Before anything is drawn: a row that the room has heard is never seen out of its place.
  useLayoutEffect(() => song.follow(onAir), [song, onAir]);
  useEffect(() => preview.follow(), [preview]);
  // Stands before the effect that hands over the first edit: that edit starts the opening, which
  // would otherwise have to start over as a still one.
  useEffect(() => preview.setStill(isStill), [preview, isStill]);
  useEffect(() => preview.edit(edit), [preview, edit]);
  const lacksPad = useStore(preview.state, ({ missingPadKey }) => missingPadKey !== null);
  // The number follows finished downloads only while a pad is missing, and is 0 otherwise.
  // prepareAgain goes the way of an edit: the slide is asked for anew after the same short rest.
  useNews(
    useDownloadQueue((queue) => (lacksPad ? lastCompletedProduct(queue).seq : 0)),
    preview.prepareAgain,
  );

  return (
    <EditorContext value={{ ...stores, isStill }}>
      {opensAt === 'display' ? <DisplayEditor /> : <ArrangementEditor />}
    </EditorContext>
  );
}

/** Whether a playlist plays; null until it is known. A session that can't be asked counts as one. */
function useServicePlaying(): boolean | null {
  const { playback, on } = useShellApi();
  const [isPlaying, setIsPlaying] = useState<boolean | null>(null);
  useEffect(
    () =>
      readThenFollow({
        read: async () => {
          const session = await playback.getSession().catch(() => 'unknown' as const);
          // No session gives false. A failed read gives true, which keeps the preview still
          // instead of letting it sound over a service that may be playing.
          return session === 'unknown' || Boolean(session?.playlistId);
        },
        follow: (listener) => on('playback:state-update', (state) => listener(Boolean(state?.playlistId))),
        take: setIsPlaying,
      }),
    [playback, on],
  );
  return isPlaying;
}

function Unreadable({ onClose }: Pick<SongEditorProps, 'onClose'>) {
  return (
    <Dialog open showClose={false} onClose={onClose}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>{SONG_EDITOR_COPY.unreadable}</Spell>
        </DialogTitle>
      </div>
      <div className="qx-dialog-actions">
        <Button variant="primary" onClick={onClose}>
          <Spell>OK</Spell>
        </Button>
      </div>
    </Dialog>
  );
}
