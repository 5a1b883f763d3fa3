/*
 * Shows the notes of the slide on air in the sidebar; a slide without notes leaves out the heading
 * as well, not just the text.
 */
import { Spell } from '../../../../window/spelling/spelling';
import { presenterNotesOf } from '../../facts/notes';
import { usePlaybackStore } from '../../state/playback-context';

export function PresenterNotes() {
  const notes = usePlaybackStore((state) => presenterNotesOf(state.currentSlide));
  if (!notes) return null;
  return (
    <section>
      <h3 className="qx-caption">
        <Spell>Presenter Notes</Spell>
      </h3>
      <div className="qx-notes qx-scroll">{notes}</div>
    </section>
  );
}
