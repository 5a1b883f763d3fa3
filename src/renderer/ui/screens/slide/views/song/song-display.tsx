/*
 * Sums up in one line how a song is shown, with its background, its lines per page and its chords,
 * above the button that edits them. The background comes from the slide's song, and the lyric
 * settings from the opening, read separately by the parent.
 */
import type { SongEditorOpening } from '../../../../../../shared/ipc/songs';
import type { SongSlideView } from '../../../../../../shared/playlists/playlist-rows';
import { backgroundName } from '../../../../../../shared/songs/look/background-words';
import { lyricDisplayOf } from '../../../../../../shared/songs/lyrics/lyric-display';
import { chordsEnabled } from '../../../../../../shared/songs/lyrics/lyric-pages';
import { CHORD_MODE_OPTIONS } from '../../../../kit/controls/choices/tab-pills';
import { PanelSection } from '../../../../kit/panel/panel';
import { useFileRow } from '../../../../window/downloads/use-file-row';
import { useSpell } from '../../../../window/spelling/spelling';
import { EditDisplay } from './edit-song';

/** How the room sees a song: its background and its words. */
export function SongDisplay({
  song,
  opening,
}: {
  readonly song: SongSlideView;
  readonly opening: SongEditorOpening | null;
}) {
  const spell = useSpell();
  // Called before the early return so that the hooks keep their order; a song without a background
  // file asks for null.
  const file = useFileRow(song.background?.fileId ?? null)?.file ?? null;
  if (!opening) return null;
  const { linesPerPage, chords } = lyricDisplayOf(opening.content.lyrics, opening.lyricDefaults);
  const name = backgroundName(song.background, file);
  // A mode that has no option of its own reads as Off.
  const chordMode = CHORD_MODE_OPTIONS.find(({ value }) => value === chords)?.label ?? 'Off';
  // Parts that don't apply are falsy and are filtered out before joining. With no background name,
  // 4 lines and chords not enabled, only "Lyrics: 4 lines" is left, with no stray dot.
  const line = [
    name && `${spell('Background')}: ${'copy' in name ? spell(name.copy) : name.name}`,
    spell(`Lyrics: ${linesPerPage} lines`),
    chordsEnabled(opening.song) && spell(`Chords: ${chordMode}`),
  ];
  return (
    <PanelSection title="Display">
      <p className="qx-note">{line.filter(Boolean).join(' · ')}</p>
      <EditDisplay />
    </PanelSection>
  );
}
