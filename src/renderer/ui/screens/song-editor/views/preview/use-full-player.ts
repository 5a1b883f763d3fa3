/*
 * Opens the current edit in the presenter and tells the editor when to stand aside. The presenter
 * reports through a callback that it is showing, and a later render that finds the shell in
 * another view ends the standing aside. A refusal is kept as text until the next attempt.
 */
import { useRef, useState } from 'react';
import { PLAYBACK_REFUSAL_COPY } from '../../../../../../shared/customer-copy/playlists';
import { playSongEdit } from '../../../../window/playback/one-slide-doors';
import { useShellStore, useShellStoreApi } from '../../../../window/shell-store';
import { useEditor } from '../editor-context';

/** The edit in the presenter. The editor stands aside until the operator is back. */
export function useFullPlayer() {
  const { song, play } = useEditor();
  const shell = useShellStoreApi();
  const isPresenting = useShellStore(({ view }) => view === 'playback');
  const [isAside, setIsAside] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);
  // A ref and not state, because a second press can come before the next render and has to see it.
  const isStarting = useRef(false);
  // It has been left.
  if (isAside && !isPresenting) setIsAside(false);

  async function open(): Promise<void> {
    if (isStarting.current) return;
    isStarting.current = true;
    setRefusal(null);
    const { edit } = song.state.getState();
    const result = await playSongEdit(() => play(edit), { shell, presenting: () => setIsAside(true) });
    isStarting.current = false;
    if (result?.outcome === 'refused') setRefusal(result.answer.error ?? PLAYBACK_REFUSAL_COPY.cannotPlay);
  }

  return { open, isAside: isAside && isPresenting, refusal };
}
