/*
 * Shows what a slide's song has changed of its recording, with a choice between two ways of
 * drawing the order. The slide's row gives the song at once, while the full arrangement is read
 * separately and turned into a view; until it arrives, the panel shows its heading and the edit
 * button without the order. The chosen way of drawing is kept in the shell's store under one key,
 * not per slide.
 */
import { useEffect, useState } from 'react';
import type { SongSlideView } from '../../../../../../shared/playlists/playlist-rows';
import { choiceOf } from '../../../../../../shared/values/choice';
import { TabPill, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../kit/controls/icon';
import { OptionRow } from '../../../../kit/controls/option-row';
import { PanelSection } from '../../../../kit/panel/panel';
import { useShellApi } from '../../../../window/shell-api';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { songArrangementView } from '../../facts/arrangement-view';
import { useOpenSlide } from '../slide/open-slide';
import { ArrangementOrder, ArrangementStrip, ChangeLines } from './arrangement-parts';
import { EditArrangement } from './edit-song';
import { SongDisplay } from './song-display';
import { useSongOpening } from './use-song-opening';

/** A song in an order or a mix of its own: what it has changed of the recording. */
export function SongArrangement() {
  const { row } = useOpenSlide();
  // The key makes a new component for each slide. Without it, the opening read for the last slide
  // would stand under the next one until its own had been read.
  return row.song && <Arrangement key={row.id} slideId={row.id} song={row.song} />;
}

function Arrangement({ slideId, song }: { readonly slideId: string; readonly song: SongSlideView }) {
  const opening = useSongOpening(slideId, song);
  const [display, setDisplay] = useArrangementDisplay();
  const spell = useSpell();
  // This comes after the hooks because React needs them called in the same order on each render,
  // whether or not the song is here.
  if (song.title === null) {
    return (
      <PanelSection title="Arrangement">
        <p className="qx-note qx-tone-warning">
          <Spell>This song isn’t downloaded on this computer, so it can’t be played or edited here.</Spell>
        </p>
      </PanelSection>
    );
  }
  // Null until the opening has been read. Meanwhile the label below falls back to the "changed"
  // wording, and the pills, the order and the change lines are held back.
  const view = opening && songArrangementView(opening);
  const changed = song.playlistOnly ? 'Changed for this playlist' : 'Changed from the recording';
  return (
    <>
      <PanelSection title="Arrangement">
        <OptionRow label={view?.asRecorded ? 'As recorded' : changed}>
          {view && (
            <TabPills ariaLabel={spell('Show the arrangement as')}>
              {DISPLAYS.map(({ value, label, icon }) => (
                <TabPill
                  key={value}
                  active={value === display}
                  ariaPressed={value === display}
                  ariaLabel={spell(label)}
                  onClick={() => setDisplay(value)}
                >
                  <Icon name={icon} />
                </TabPill>
              ))}
            </TabPills>
          )}
        </OptionRow>
        {view &&
          (display === 'sections' ? <ArrangementStrip rows={view.rows} /> : <ArrangementOrder rows={view.rows} />)}
        {view && <ChangeLines view={view} />}
        <EditArrangement />
      </PanelSection>
      <SongDisplay song={song} opening={opening} />
    </>
  );
}

/**
 * The pills are drawn from this list, and the Display type is derived from its values.
 */
const DISPLAYS = [
  { value: 'sections', label: 'Sections', icon: 'table-columns' },
  { value: 'runningOrder', label: 'Running order', icon: 'list-ol' },
] as const;
type Display = (typeof DISPLAYS)[number]['value'];

const DISPLAY_KEY = 'songSlide.arrangementDisplay';
/**
 * Repeats the values of DISPLAYS, so a new way of drawing has to be added in both places.
 */
const readDisplay = choiceOf(['sections', 'runningOrder'], 'sections');

/** One choice for every song slide of this computer. */
function useArrangementDisplay(): [Display, (display: Display) => void] {
  const { store } = useShellApi();
  // Null means that nothing has been read or chosen yet, which is not the same as having chosen
  // 'sections'.
  const [display, setDisplay] = useState<Display | null>(null);
  useEffect(() => {
    // The read may finish after the user has already clicked. Because the updater keeps a value
    // that is there, a late 'runningOrder' can't undo a click on Sections. A failed read leaves
    // null, and so the default.
    store.get(DISPLAY_KEY).then(
      (stored) => setDisplay((chosen) => chosen ?? readDisplay(stored)),
      () => undefined,
    );
  }, [store]);
  function choose(chosen: Display): void {
    // The screen changes before the store has answered. If the write fails, the choice still holds
    // for as long as this component is mounted.
    setDisplay(chosen);
    store.set(DISPLAY_KEY, chosen).catch(() => undefined);
  }
  return [display ?? 'sections', choose];
}
