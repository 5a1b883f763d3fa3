import { useStore } from 'zustand';
import { END_PLAYLIST_PROMPT } from '../../../../../shared/customer-copy/playlists';
import { ConfirmDialog } from '../../../kit/dialogs/confirm-dialog';
import { usePlayback, usePlaybackStore } from '../state/playback-context';

/** Before what plays makes way, before a long item begins anew, and before a running service is ended. */
export function Questions() {
  const { question, answerEndPlaylist } = usePlayback();
  const asked = useStore(question.state);
  const isEndAsked = usePlaybackStore((state) => state.endPlaylistAsked);
  return (
    <>
      <ConfirmDialog prompt={asked} onAnswer={question.answer} />
      <ConfirmDialog prompt={isEndAsked ? END_PLAYLIST_PROMPT : null} onAnswer={answerEndPlaylist} />
    </>
  );
}
