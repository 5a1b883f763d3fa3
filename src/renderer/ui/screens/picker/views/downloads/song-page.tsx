/*
 * Lets the operator choose one saved arrangement of a song and hand it to the host. The song is
 * read by its file id, and until one is picked the first arrangement counts as chosen. The card,
 * the list and the take button all work from that same arrangement, so what is shown is what is
 * taken.
 */
import { useState } from 'react';
import { SavedArrangementCard } from '../../../../kit/arrangements/saved-arrangement-card';
import { SongArrangementChoices } from '../../../../kit/arrangements/song-arrangement-choices';
import { useReadArrangements } from '../../../../kit/arrangements/use-song-arrangements';
import { PanelSection } from '../../../../kit/panel/panel';
import { editSong, songEditorPort } from '../../../../window/ports/song-editor-port';
import { DOWNLOADS_TITLE } from '../../facts/landing';
import type { PickerHost } from '../../state/host';
import { usePicker } from '../picker-context';
import { Nothing, PickerPage, Reading, TakeButton } from '../picker-page';

/** The saved arrangements of a song; the one used last is chosen. */
export function SongPage({
  fileId,
  takeSong,
}: {
  readonly fileId: string;
  readonly takeSong: NonNullable<PickerHost['takeSong']>;
}) {
  const { addsSlides } = usePicker().host;
  const song = useReadArrangements(fileId);
  const [chosenId, setChosenId] = useState<string | null>(null);
  // Without an editor port onCreate is left undefined, so that no new arrangement can be asked for
  // here.
  const canEdit = songEditorPort.value !== null;
  // The clock is read once, in seconds, so the list gets the same moment at every render while the
  // page is open.
  const [now] = useState(() => Date.now() / 1000);
  // Only the id is kept and the arrangement is looked up at each render, so a change to the song
  // shows at once. An id that is null or no longer in the list falls back to the first one, which
  // makes the order of the arrangements matter.
  const chosen = song?.arrangements.find(({ id }) => id === chosenId) ?? song?.arrangements[0];
  const back = `Back to ${DOWNLOADS_TITLE}`;
  // Undefined means that the song is still being read. Any other value without an arrangement to
  // choose, an empty list included, ends in the words that it could not be opened.
  if (!song || !chosen) {
    return (
      <PickerPage back={back}>
        {song === undefined ? <Reading /> : <Nothing words="This song could not be opened" />}
      </PickerPage>
    );
  }
  // The operator's own name for it stands as it is.
  const label = addsSlides ? `Add ‘${chosen.name}’ to playlist` : `Use ‘${chosen.name}’ on this slide`;
  return (
    <PickerPage
      back={back}
      commit={
        <TakeButton icon={addsSlides ? 'plus' : 'rotate'} label={label} choose={() => takeSong(fileId, chosen.id)} />
      }
    >
      <h3 className="qx-title">{song.title}</h3>
      <SavedArrangementCard key={chosen.id} fileId={fileId} song={song} arrangement={chosen} />
      <PanelSection title="Arrangements">
        <SongArrangementChoices
          arrangements={song.arrangements}
          chosenId={chosen.id}
          now={now}
          onChoose={setChosenId}
          onCreate={canEdit ? () => editSong({ song: { kind: 'create', songId: song.songId } }) : undefined}
        />
      </PanelSection>
    </PickerPage>
  );
}
