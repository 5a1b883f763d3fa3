import { useEffect, useState } from 'react';
import { standaloneArrangementId } from '../../../../shared/songs/slide/unstored-slide-ids';
import { usePlayback, usePlaybackStore } from '../store/playback-context';
import type { PlaybackStore } from '../store/playback-store';
import { isOnController } from '../store/selectors';
import { useOverPresenter } from './over-presenter';

/** The Song Editor on the song that plays. Leaving the presenter for another screen, or for the room's picture, closes it. */
export function SongEditorOverPresenter() {
  const { closeSongEditor } = usePlayback();
  const { SongEditor } = useOverPresenter();
  const slideId = usePlaybackStore((state) => state.songEditorSlideId);
  const isOpen = usePlaybackStore(isOnController) && Boolean(SongEditor);
  useEffect(() => {
    if (slideId && !isOpen) closeSongEditor();
  }, [slideId, isOpen, closeSongEditor]);
  return slideId && isOpen && <Editor key={slideId} slideId={slideId} />;
}

function Editor({ slideId }: { readonly slideId: string }) {
  const playback = usePlayback();
  const { SongEditor } = useOverPresenter();
  const onAir = usePlaybackStore((state) => (state.songOnAir?.slideId === slideId ? state.songOnAir : null));
  const [arrangementId] = useState(() => arrangementOf(playback, slideId));
  const isStandalone = standaloneArrangementId(slideId) !== null;
  const cannotOpen = isStandalone && !arrangementId;
  useEffect(() => {
    if (cannotOpen) playback.closeSongEditor();
  }, [cannotOpen, playback]);
  if (!SongEditor || cannotOpen) return null;
  return (
    // Its keys are its own, down to the last one.
    <div className="qx-owns-keys">
      <SongEditor
        slideId={isStandalone ? null : slideId}
        arrangementId={arrangementId}
        lock={onAir?.lock ?? null}
        inService={onAir?.inService ?? false}
        onClose={playback.closeSongEditor}
      />
    </div>
  );
}

/** As it stands when the editor opens: later slides don't move it. */
function arrangementOf({ getState }: PlaybackStore, slideId: string): string | null {
  const { currentSlide } = getState();
  if (standaloneArrangementId(slideId) === null || currentSlide?.id !== slideId) return null;
  return currentSlide.song?.content?.sourceId ?? null;
}
