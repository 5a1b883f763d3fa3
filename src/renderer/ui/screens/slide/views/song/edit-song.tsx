/*
 * Draws the buttons that lead from a slide's panel into the Song Editor, one for the arrangement
 * and one for the display. Both share one component, which stores the pending edits, opens the
 * editor on the slide, and refreshes the playlist editor once it closes.
 */
import { SettingsActionButton } from '../../../../kit/panel/panel';
import { editSong, type SongEditing, songEditorPort } from '../../../../window/ports/song-editor-port';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlaylistsStore } from '../../../playlists/editor';
import { useOpenSlide } from '../slide/open-slide';

export const EditArrangement = () => <EditSong icon="sliders" label="Edit arrangement" />;
export const EditDisplay = () => <EditSong opensAt="display" icon="image" label="Edit display" />;

/** The way into the Song Editor, which opens on what is stored by then. */
function EditSong({
  opensAt,
  icon,
  label,
}: Pick<SongEditing, 'opensAt'> & { readonly icon: string; readonly label: string }) {
  const { row } = useOpenSlide();
  const { flushSlideEdits, refreshEditor } = usePlaylistsStore();
  // A null title marks a song that isn't on this computer, so there is nothing to edit.
  if (!songEditorPort.value || row.song?.title === null) return null;

  async function open(): Promise<void> {
    // The editor is given the slide's id and not its edits, so these must be stored first. If that
    // fails, the editor stays shut.
    await flushSlideEdits();
    editSong({ song: { kind: 'slide', slideId: row.id }, opensAt, onClose: () => void refreshEditor() });
  }
  return (
    <SettingsActionButton icon={icon} onClick={() => void open()}>
      <Spell>{label}</Spell>
    </SettingsActionButton>
  );
}
