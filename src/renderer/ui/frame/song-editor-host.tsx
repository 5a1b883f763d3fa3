/*
 * Renders the editor component that the port holds for the song in the editing store, and nothing
 * while that store is null. Closing the editor or signing out empties the store, which unmounts
 * it. Meanwhile a subscription to the playback session tells the editor whether its song is on
 * air.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { sameSongOnAir, songOnAirOf } from '../../../shared/songs/on-air/slide-on-air';
import { isStandaloneSongSlideId } from '../../../shared/songs/slide/unstored-slide-ids';
import { type SessionState, sessionState } from '../window/playback/session-state';
import { type EditedSong, songEditing, songEditorPort } from '../window/ports/song-editor-port';
import { useShellStore } from '../window/shell-store';

/** The Song Editor, over whichever screen is on show. It stays with its edit, whatever becomes of that screen. */
export function SongEditorHost() {
  const editing = useStore(songEditing);
  const isSignedOut = useShellStore(({ view }) => view === 'login');
  useEffect(() => {
    if (isSignedOut) songEditing.setState(null, true);
  }, [isSignedOut]);
  return editing && <Editor {...editing} />;
}

function Editor({ song, opensAt, onClose }: NonNullable<ReturnType<typeof songEditing.getState>>) {
  const onAir = useOnAir(song);
  const SongEditor = songEditorPort.value;
  function close(): void {
    // Emptied before the callback runs: an onClose that opens another song would otherwise have it
    // wiped out.
    songEditing.setState(null, true);
    onClose?.();
  }
  return (
    SongEditor && (
      // Its keys are its own, down to the last one.
      <div data-part="own-keys">
        <SongEditor song={song} opensAt={opensAt} onAir={onAir} onClose={close} />
      </div>
    )
  );
}

/** The song as the service holds it, while that plays it. */
function useOnAir(song: EditedSong) {
  const [onAir, setOnAir] = useState(() => onAirOf(song, sessionState.getState()));
  useEffect(() => {
    const follow = (state: SessionState) =>
      setOnAir((before) => {
        const now = onAirOf(song, state);
        // Handing back the former object lets React skip the render when the session changed but
        // this song's part in it did not.
        return sameSongOnAir(before, now) ? before : now;
      });
    // The session may have moved between the first render and this effect, and another song needs
    // its answer before the next change.
    follow(sessionState.getState());
    return sessionState.subscribe(follow);
  }, [song]);
  return onAir;
}

function onAirOf(song: EditedSong, { last }: SessionState) {
  const onAir = songOnAirOf(last);
  if (!onAir || song.kind === 'create') return null;
  const isSame =
    song.kind === 'slide'
      ? onAir.slideId === song.slideId
      : isStandaloneSongSlideId(onAir.slideId) && last?.currentSlide?.song?.content?.sourceId === song.arrangementId;
  return isSame ? onAir : null;
}
