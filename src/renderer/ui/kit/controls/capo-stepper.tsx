/*
 * Draws a minus button, the capo's fret in words and a plus button. It keeps no fret of its own: a
 * press hands the neighbouring fret to `onChange`, and the words change only when the caller
 * passes the new `fret` back. The buttons are disabled at 0 and at `CAPO_FRET_MAX`, so a press
 * can't lead out of that range.
 */
import { capoShapeKey } from '../../../../shared/music/song-transposition';
import { CAPO_FRET_MAX } from '../../../../shared/songs/lyrics/lyric-choices';
import { useSpell } from '../../window/spelling/spelling';
import { Button } from './button';
import { Icon } from './icon';

export interface CapoStepperProps {
  readonly fret: number;
  readonly onChange: (fret: number) => void;
  /** The recorded key, and the semitones it is moved by. */
  readonly song?: { readonly key: string; readonly offset: number } | null;
}

/** The fret of a guitarist's capo, with the key whose shapes are then played. */
export function CapoStepper({ fret, onChange, song = null }: CapoStepperProps) {
  const spell = useSpell();
  const shape = song && capoShapeKey(song.key, song.offset, fret);
  // Fret 0 wins even when a song is there. With fret 2 and the shape G it reads `Capo 2 (G)`,
  // without a song `Capo 2`.
  const label = fret === 0 ? 'No capo' : shape ? `Capo ${fret} (${shape})` : `Capo ${fret}`;
  return (
    <div className="qx-capo" role="group" aria-label={spell('Capo')}>
      <Button
        variant="icon"
        size="sm"
        aria-label={spell('Capo down')}
        disabled={fret <= 0}
        onClick={() => onChange(fret - 1)}
      >
        <Icon name="minus" />
      </Button>
      <span aria-live="polite">{spell(label)}</span>
      <Button
        variant="icon"
        size="sm"
        aria-label={spell('Capo up')}
        disabled={fret >= CAPO_FRET_MAX}
        onClick={() => onChange(fret + 1)}
      >
        <Icon name="plus" />
      </Button>
    </div>
  );
}
