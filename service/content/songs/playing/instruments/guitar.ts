import type { PlayedChord, Section } from '../../score';
import { follow, type Playing, type Stroke } from '../plan';
import type { Stage } from '../stage';

/** The pitch on each string from the lowest; null is not struck. */
type Fretted = readonly (number | null)[];

export function playGuitar({ song, player, play, random }: Stage): Playing {
  /** A capital letter is a stroke with an accent. */
  function strum(section: Section, { mark, beat, length, isStruck }: Stroke, strings: Fretted): void {
    const sounding = strings.filter((pitch) => pitch !== null);
    const isDown = mark.toLowerCase() === 'd';
    const isAccented = mark !== mark.toLowerCase();
    const force = (isAccented ? 1.06 : 0.9) * (isDown ? 1 : 0.86) * (isStruck ? 1 : 0.85);
    const apartSec = 0.009 + 0.006 * random();
    const struck = isDown ? sounding : sounding.slice(-4).reverse();
    for (const [at, pitch] of struck.entries()) {
      play(section, beat, length, pitch, force * (1 - 0.03 * at), at * apartSec);
    }
  }

  /** A single string rings until the chord changes, or for three pulses. */
  function pick(section: Section, { mark, chord, beat, length }: Stroke, strings: Fretted): void {
    const sounding = strings.filter((pitch) => pitch !== null);
    const rings = Math.min(chord.beat + chord.length - beat, song.pulse * 3);
    const isBass = mark.toLowerCase() === 'b';
    const pitch = isBass ? sounding[0] : (strings[6 - Number(mark)] ?? sounding.at(-1));
    play(section, beat, Math.max(length, rings), pitch ?? 40, isBass ? 1.16 : 1.06);
  }

  return (section, steps) => {
    for (const stroke of follow(section, steps)) {
      const strings = fretChord(stroke.chord, player.capo ?? 0);
      if (/[du]/i.test(stroke.mark)) strum(section, stroke, strings);
      else if (stroke.isStruck) pick(section, stroke, strings);
    }
  };
}

const STRINGS = [40, 45, 50, 55, 59, 64];

/** A guitarist's chord: the lowest fret on each string that belongs to it, above the bass. */
function fretChord({ bass, root, tones }: PlayedChord, capo: number): Fretted {
  const strings = STRINGS.map((open) => open + capo);
  const fret = (open: number, wanted: readonly number[]) =>
    [0, 1, 2, 3, 4].map((step) => open + step).find((pitch) => wanted.includes(pitch % 12)) ?? null;
  const withBass = strings.findIndex((open, at) => at < 3 && fret(open, [bass]) !== null);
  const from = withBass >= 0 ? withBass : strings.findIndex((open) => fret(open, [root]) !== null);
  return strings.map((open, at) => {
    if (at < from) return null;
    return at === from ? (fret(open, [bass]) ?? fret(open, [root])) : fret(open, tones);
  });
}
