/*
 * Offers two buttons that open the same editor over a slide's song, each on its own page. A click
 * first stores the slide's typed edits and only then mounts the editor; closing it unmounts it and
 * refreshes the playlist editor.
 */
import { useState } from 'react';
import { SettingsActionButton } from '../../../kit/panel/panel';
import { usePlaylists, usePlaylistsStore } from '../../../playlists/editor';
import { Spell } from '../../../shell/spelling/spelling';
import { type SlideSongEditor, songEditorSlot } from '../../song-editor-slot';
import { useOpenSlide } from '../slide/open-slide';

export const EditArrangement = () => <EditSong page="arrangement" icon="sliders" label="Edit arrangement" />;
export const EditDisplay = () => <EditSong page="display" icon="image" label="Edit display" />;

/** The way into the Song Editor, which opens over the panel on what is stored by then. */
function EditSong({
  page,
  icon,
  label,
}: Pick<SlideSongEditor, 'page'> & { readonly icon: string; readonly label: string }) {
  const { row } = useOpenSlide();
  const { flushSlideEdits, refreshEditor } = usePlaylistsStore();
  // Another slide's song on air counts as none, which gives this editor no lock and `inService`
  // false.
  const onAir = usePlaylists(({ songOnAir }) => (songOnAir?.slideId === row.id ? songOnAir : null));
  const [isOpen, setIsOpen] = useState(false);
  // Read at render and not subscribed to: an editor put in the slot later shows up with the next
  // render.
  const { Editor } = songEditorSlot;
  if (!Editor || row.song?.title === null) return null;
  return (
    <>
      <SettingsActionButton icon={icon} onClick={() => void flushSlideEdits().then(() => setIsOpen(true))}>
        <Spell>{label}</Spell>
      </SettingsActionButton>
      {isOpen && (
        <Editor
          slideId={row.id}
          page={page}
          lock={onAir?.lock ?? null}
          inService={onAir?.inService ?? false}
          onClose={() => {
            setIsOpen(false);
            void refreshEditor();
          }}
        />
      )}
    </>
  );
}
