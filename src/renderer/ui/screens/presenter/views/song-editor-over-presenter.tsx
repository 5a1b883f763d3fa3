import { useEffect, useState } from 'react';
import { standaloneArrangementId } from '../../../../../shared/songs/slide/unstored-slide-ids';
import { type EditedSong, songEditorPort } from '../../../window/ports/song-editor-port';
import { usePlayback, usePlaybackStore } from '../state/playback-context';
import type { PlaybackStore } from '../state/playback-store';
import { isOnController } from '../state/selectors';

/** The Song Editor on the song that plays. Leaving the presenter for another screen, or for the room's picture, closes it. */
export function SongEditorOverPresenter() {
  const { closeSongEditor } = usePlayback();
  const slideId = usePlaybackStore((state) => state.songEditorSlideId);
  const isOpen = usePlaybackStore(isOnController) && songEditorPort.value !== null;
  useEffect(() => {
    if (slideId && !isOpen) closeSongEditor();
  }, [slideId, isOpen, closeSongEditor]);
  return slideId && isOpen && <Editor key={slideId} slideId={slideId} />;
}

function Editor({ slideId }: { readonly slideId: string }) {
  const playback = usePlayback();
  const SongEditor = songEditorPort.value;
  const onAir = usePlaybackStore((state) => (state.songOnAir?.slideId === slideId ? state.songOnAir : null));
  const [song] = useState(() => editedSong(playback, slideId));
  useEffect(() => {
    if (!song) playback.closeSongEditor();
  }, [song, playback]);
  if (!SongEditor || !song) return null;
  return (
    // Its keys are its own, down to the last one.
    <div className="qx-owns-keys">
      <SongEditor song={song} onAir={onAir} onClose={playback.closeSongEditor} />
    </div>
  );
}

/** As it stands when the editor opens: later slides don't move it. Null when there is nothing to edit. */
function editedSong({ getState }: PlaybackStore, slideId: string): EditedSong | null {
  if (standaloneArrangementId(slideId) === null) return { kind: 'slide', slideId };
  const { currentSlide } = getState();
  const arrangementId = currentSlide?.id === slideId ? currentSlide.song?.content?.sourceId : null;
  return arrangementId ? { kind: 'edit', arrangementId } : null;
}
