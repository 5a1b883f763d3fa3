/*
 * Shows a song's arrangements and lets the user choose, play, name, copy, edit or remove them.
 * Arrangements holds the chosen id and the pending naming; a row menu sets the naming, which opens
 * NameDialog, and the dialog calls back into `name` to do the work. The list comes in as a prop
 * and is not altered here, so a change shows once the parent passes a new song.
 */
import { type ReactNode, useState } from 'react';
import type { DownloadedFile } from '../../../../../../shared/files/file-row';
import type { SongArrangementChoice, SongArrangements } from '../../../../../../shared/ipc/songs';
import { SavedArrangementCard } from '../../../../kit/arrangements/saved-arrangement-card';
import { SongArrangementChoices } from '../../../../kit/arrangements/song-arrangement-choices';
import { FileActions } from '../../../../kit/file-card/file-card';
import { OptionsMenu } from '../../../../kit/menus/menu';
import { MenuDivider, MenuItem } from '../../../../kit/menus/menu-item';
import { PanelSection } from '../../../../kit/panel/panel';
import { editSong, songEditorPort } from '../../../../window/ports/song-editor-port';
import { useSpell } from '../../../../window/spelling/spelling';
import type { HeldItem } from '../../facts/held-item';
import { useDownloads } from '../../state/context';
import { NameDialog, type Naming } from './name-dialog';

/** The chosen arrangement with its poster, and the others to choose from. */
export function Arrangements({
  item,
  song,
  packageFile,
}: {
  readonly item: HeldItem;
  readonly song: SongArrangements;
  readonly packageFile: DownloadedFile;
}) {
  const { arrangements: doors, orders } = useDownloads();
  // Without an editor in the port, creating and both edit entries are left out, while renaming,
  // duplicating and removing stay.
  const canEdit = songEditorPort.value !== null;
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [naming, setNaming] = useState<Naming | null>(null);
  // Taken once at mount, in Unix seconds, so the choices get the same moment on each render.
  const [now] = useState(() => Date.now() / 1000);
  const { arrangements } = song;
  // Null or an id that the list does not hold falls back to the first arrangement. So a removal
  // needs no reset of `chosenId`, and a fresh copy may be chosen before the list has it: the first
  // one shows until it arrives.
  const chosen = arrangements.find(({ id }) => id === chosenId) ?? arrangements[0];
  // The hooks above have run by now, so leaving early on an empty list does not upset their order.
  if (!chosen) return null;

  // NameDialog closes on true and stays open on false.
  async function name({ kind, arrangementId }: Naming, to: string): Promise<boolean> {
    if (kind === 'rename') return doors.rename(arrangementId, to);
    // Null means that no copy was made: the choice stays where it was, and so does the dialog.
    const copyId = await doors.duplicate(arrangementId, to);
    if (copyId) setChosenId(copyId);
    return copyId !== null;
  }

  const menuOf = (id: string): ReactNode => {
    const arrangement = arrangements.find((saved) => saved.id === id);
    if (!arrangement) return null;
    // Disables Remove for the last arrangement, so this menu cannot empty the list.
    const isLast = arrangements.length === 1;
    return (
      <ArrangementMenu
        {...{ arrangement, isLast }}
        onName={setNaming}
        onEdit={canEdit ? (opensAt) => editSong({ song: { kind: 'edit', arrangementId: id }, opensAt }) : null}
      />
    );
  };

  // The card is keyed by the arrangement, so choosing another mounts a new card and no state of
  // the old one carries over.
  return (
    <>
      <SavedArrangementCard
        key={chosen.id}
        fileId={packageFile.file_id}
        song={song}
        arrangement={chosen}
        actions={<FileActions onAddToPlaylist={() => void orders.addToPlaylist(item, packageFile, chosen.id)} />}
        onPlay={() => void doors.play(chosen.id)}
      />
      <PanelSection title="Arrangements">
        <SongArrangementChoices
          arrangements={arrangements}
          chosenId={chosen.id}
          now={now}
          onChoose={setChosenId}
          onCreate={canEdit ? () => editSong({ song: { kind: 'create', songId: song.songId } }) : undefined}
          rowMenu={menuOf}
        />
      </PanelSection>
      <NameDialog naming={naming} onClose={() => setNaming(null)} onName={name} />
    </>
  );
}

/**
 * Renaming starts from the present name and duplicating from that name with a suffix, as "Sunday"
 * gives "Sunday (copy)". Both merely open the dialog, while Remove goes straight to
 * `doors.remove`.
 */
function ArrangementMenu({
  arrangement: { id, name },
  isLast,
  onName,
  onEdit,
}: {
  readonly arrangement: SongArrangementChoice;
  readonly isLast: boolean;
  readonly onName: (naming: Naming) => void;
  /**
   * Null hides the edit entries together with the divider under them.
   */
  readonly onEdit: ((opensAt?: 'display') => void) | null;
}) {
  const { arrangements: doors } = useDownloads();
  const spell = useSpell();
  return (
    <OptionsMenu align="end" label={`${name} ${spell('options')}`}>
      {onEdit && (
        <>
          <MenuItem icon="sliders" onClick={() => onEdit()}>
            {spell('Edit arrangement')}
          </MenuItem>
          <MenuItem icon="image" onClick={() => onEdit('display')}>
            {spell('Edit display')}
          </MenuItem>
          <MenuDivider />
        </>
      )}
      <MenuItem icon="pen" onClick={() => onName({ kind: 'rename', arrangementId: id, name })}>
        {spell('Rename')}
      </MenuItem>
      <MenuItem icon="copy" onClick={() => onName({ kind: 'duplicate', arrangementId: id, name: `${name} (copy)` })}>
        {spell('Duplicate')}
      </MenuItem>
      <MenuDivider />
      <MenuItem danger icon="trash" disabled={isLast} onClick={() => void doors.remove(id)}>
        {spell('Remove')}
      </MenuItem>
    </OptionsMenu>
  );
}
