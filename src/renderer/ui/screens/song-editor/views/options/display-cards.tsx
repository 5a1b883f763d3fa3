/*
 * Lets the operator choose how lyrics and chords are shown, with settings filling in whatever the
 * arrangement leaves open. The cards share one hook that gives the stored choices, the display
 * that results from them, and two ways to write: choose stores a value as it is, pick first weighs
 * it against the settings. Null in a stored choice means that the settings decide, and both the
 * foot text and the ways back rest on that.
 */
import { type ReactNode, useId } from 'react';
import type { LyricDisplay, LyricDisplayChoice } from '../../../../../../shared/songs/lyrics/lyric-choices';
import { lyricDisplayChoosing, lyricDisplayOf } from '../../../../../../shared/songs/lyrics/lyric-display';
import { chordsEnabled } from '../../../../../../shared/songs/lyrics/lyric-pages';
import { LINES_PER_PAGE_OPTIONS, PillChoice } from '../../../../kit/controls/choices/tab-pills';
import { OptionRow } from '../../../../kit/controls/option-row';
import { ChordRows } from '../../../../kit/panel/chord-rows';
import { SongWaysBackRow } from '../../../../kit/panel/panel';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { chordsSummary } from '../../facts/display';
import { type WaysBack, waysBack } from '../../facts/ways-back';
import { useEdit, useEditor } from '../editor-context';
import { OptionCard } from './option-card';

const DEFAULT = 'Settings default';

/** How the words are shown. What isn't chosen here follows this computer's settings. */
export function LyricsCard() {
  const { opening } = useEditor();
  const { lyrics, display, choose, pick } = useLyricDisplay();
  const spell = useSpell();
  const name = useId();
  const opened = opening.content.lyrics.linesPerPage;
  // Asks the stored choice, not the resulting display, which has a number either way. With two
  // lines from the settings the subtitle reads "Settings default · 2 lines", with two lines chosen
  // here just "2 lines".
  const follows = lyrics.linesPerPage === null;
  // Uses choose, so that undo restores exactly what was opened. pick would drop a number that
  // equals the settings, and undo could then end in null where a number had been stored.
  const back = (linesPerPage: LyricDisplayChoice['linesPerPage']) => choose({ linesPerPage });
  const lines = spell(`${display.linesPerPage} lines`);
  return (
    <OptionCard icon="align-left" title="Lyrics" subtitle={follows ? `${spell(DEFAULT)} · ${lines}` : lines}>
      <OptionRow label="Lines per page">
        <PillChoice
          name={name}
          label="Lines per page"
          options={LINES_PER_PAGE_OPTIONS}
          value={display.linesPerPage}
          onSelect={(linesPerPage) => pick({ linesPerPage })}
        />
      </OptionRow>
      <DisplayFoot
        follows={follows}
        back={waysBack(lyrics.linesPerPage, opened, null)}
        onUndo={() => back(opened)}
        onReset={() => back(null)}
      />
    </OptionCard>
  );
}

/** How the chords are shown, to the musicians alone. A song may have none. */
export function ChordsCard() {
  const { opening, song } = useEditor();
  const { lyrics, display, choose, pick } = useLyricDisplay();
  const capoFret = useEdit((edit) => edit.capoFret);
  const keyOffset = useEdit((edit) => edit.keyOffset);
  const spell = useSpell();
  // Stands after the hooks, which must run on each render even for a song without chords.
  if (!chordsEnabled(opening.song)) return null;
  // The capo lies beside the lyrics in the edit, not within them. Packing the three into one
  // object lets them be compared, undone and reset together.
  const chosen = ({ chords, musiciansView }: LyricDisplayChoice, capo: number) => ({ chords, musiciansView, capo });
  const now = chosen(lyrics, capoFret);
  const opened = chosen(opening.content.lyrics, opening.content.capoFret);
  // Null hands the chords and the musicians' view back to the settings; the capo has no such
  // default and goes to fret 0.
  const unset = { chords: null, musiciansView: null, capo: 0 };
  const back = waysBack<typeof now>(now, opened, unset);
  // Takes two changes because the values lie in two fields of the edit. The lines per page aren't
  // named, so choose keeps them as they are.
  function goBack({ chords, musiciansView, capo }: typeof now): void {
    choose({ chords, musiciansView });
    song.change({ capoFret: capo });
  }
  const summary = chordsSummary(display, capoFret, spell).join(' · ');
  // Nothing to reset means that nothing is chosen here, so a missing reset doubles as the sign
  // that the card follows the settings.
  return (
    <OptionCard icon="guitar" title="Chords" subtitle={back.reset ? summary : `${spell(DEFAULT)} · ${summary}`}>
      <ChordRows
        display={display}
        capo={{
          fret: capoFret,
          song: { key: opening.song.key, offset: keyOffset },
          onChange: (fret) => song.change({ capoFret: fret }),
        }}
        onPick={pick}
      />
      <DisplayFoot
        follows={!back.reset}
        back={back}
        onUndo={() => goBack(opened)}
        onReset={() => goBack(unset)}
        note="Chords never show on a second screen."
      />
    </OptionCard>
  );
}

function useLyricDisplay() {
  const { opening, song } = useEditor();
  const lyrics = useEdit((edit) => edit.lyrics);
  // The stored choices with their gaps filled from the settings as they were at the opening; the
  // controls show this, never the nulls.
  const display = lyricDisplayOf(lyrics, opening.lyricDefaults);
  return {
    lyrics,
    display,
    // The whole lyrics object is written, so the present one is spread first: choosing {
    // linesPerPage: null } clears that one field and keeps the chords.
    choose: (choice: Partial<LyricDisplayChoice>) => song.change({ lyrics: { ...lyrics, ...choice } }),
    /** What the settings say as well isn't stored: a later change there still reaches it. */
    pick: (picked: Partial<LyricDisplay>) =>
      song.change({ lyrics: lyricDisplayChoosing({ ...display, ...picked }, opening.lyricDefaults) }),
  };
}

/**
 * Says whose choice is shown and offers the ways back. A false undo or reset becomes null for the
 * row, and the callback is then not handed on.
 */
function DisplayFoot({
  follows,
  note,
  back: { undo, reset },
  onUndo,
  onReset,
}: {
  readonly follows: boolean;
  readonly note?: string;
  readonly back: WaysBack;
  readonly onUndo: () => void;
  readonly onReset: () => void;
}): ReactNode {
  // A note is joined on as one string before the spelling, as in "This arrangement only. Chords
  // never show on a second screen."
  const whose = follows ? 'Using your default from Settings.' : 'This arrangement only.';
  return (
    <>
      <p className="qx-detail">
        <Spell>{note ? `${whose} ${note}` : whose}</Spell>
      </p>
      <SongWaysBackRow
        undo={undo ? onUndo : null}
        reset={reset ? { title: 'Reset to default', action: onReset } : null}
      />
    </>
  );
}
