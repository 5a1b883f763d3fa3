/*
 * Shows the fields for key and tempo and writes each change straight to the edit. While the song
 * is on air in a service, the fields are held and the undo goes away with them. Undo takes both
 * values back to what the editor opened with.
 */
import { keyLabel, tempoLabel } from '../../../../../../shared/words/key-words';
import { KeyTempoFields } from '../../../../kit/panel/key-tempo-section';
import { SongWaysBackRow } from '../../../../kit/panel/panel';
import { useSpell } from '../../../../window/spelling/spelling';
import { waysBack } from '../../facts/ways-back';
import { useEdit, useEditor, useSong } from '../editor-context';
import { OptionCard } from './option-card';

/** The controls themselves show what is recorded: there is only the way back to how the editor opened. */
export function KeyTempoCard() {
  const { opening, song } = useEditor();
  const keyOffset = useEdit((edit) => edit.keyOffset);
  const tempoPercent = useEdit((edit) => edit.tempoPercent);
  // No onAir at all counts as not held, and so does being on air outside a service.
  const isHeld = useSong(({ onAir }) => onAir?.inService ?? false);
  const spell = useSpell();
  const { keyOffset: openedKey, tempoPercent: openedTempo } = opening.content;
  // Compared as a pair, so a change to either offers one undo for both: opened at [0, 100] and now
  // at [2, 100], it writes offset 0 and 100 percent.
  const { undo } = waysBack([keyOffset, tempoPercent], [openedKey, openedTempo]);
  const tempo = tempoLabel(tempoPercent);
  // The filter drops a missing key or tempo label, so the dot stands only between two labels.
  const subtitle = [keyLabel(opening.song.key, keyOffset), tempo && spell(tempo)].filter(Boolean).join(' · ');
  return (
    <OptionCard icon="music" title="Key & Tempo" subtitle={subtitle}>
      <KeyTempoFields
        songKey={opening.song.key}
        held={isHeld}
        keyOffset={keyOffset}
        tempoPercent={tempoPercent}
        onKeyOffset={(offset) => song.change({ keyOffset: offset })}
        onTempoPercent={(percent) => song.change({ tempoPercent: percent })}
      />
      <SongWaysBackRow
        undo={undo && !isHeld ? () => song.change({ keyOffset: openedKey, tempoPercent: openedTempo }) : null}
      />
    </OptionCard>
  );
}
