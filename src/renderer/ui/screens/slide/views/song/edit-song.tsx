import { useState } from 'react';
import { SettingsActionButton } from '../../../../kit/panel/panel';
import { type SongEditing, songEditorPort } from '../../../../window/ports/song-editor-port';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../../playlists/editor';
import { useOpenSlide } from '../slide/open-slide';

export const EditArrangement = () => <EditSong icon="sliders" label="Edit arrangement" />;
export const EditDisplay = () => <EditSong opensAt="display" icon="image" label="Edit display" />;

/** The way into the Song Editor, which opens over the panel on what is stored by then. */
function EditSong({
  opensAt,
  icon,
  label,
}: Pick<SongEditing, 'opensAt'> & { readonly icon: string; readonly label: string }) {
  const { row } = useOpenSlide();
  const { flushSlideEdits, refreshEditor } = usePlaylistsStore();
  const onAir = usePlaylists(({ songOnAir }) => (songOnAir?.slideId === row.id ? songOnAir : null));
  const [isOpen, setIsOpen] = useState(false);
  const Editor = songEditorPort.value;
  if (!Editor || row.song?.title === null) return null;
  return (
    <>
      <SettingsActionButton icon={icon} onClick={() => void flushSlideEdits().then(() => setIsOpen(true))}>
        <Spell>{label}</Spell>
      </SettingsActionButton>
      {isOpen && (
        <Editor
          song={{ kind: 'slide', slideId: row.id }}
          opensAt={opensAt}
          onAir={onAir}
          onClose={() => {
            setIsOpen(false);
            void refreshEditor();
          }}
        />
      )}
    </>
  );
}
