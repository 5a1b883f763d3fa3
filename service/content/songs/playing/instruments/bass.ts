/*
 * Plays a bass line that sounds roots, octaves and fifths by their marks and fills other marks
 * with a note leading to the next chord. The last root is shared by all sections, so they must be
 * played in song order.
 */
import { pitchClassOf, readPitchClass } from '../../notes';
import type { PlayedChord } from '../../score';
import { follow, type Playing } from '../plan';
import type { Stage } from '../stage';

/** Roots near the one before, and steps towards the next chord. */
export function playBass({ song, play }: Stage): Playing {
  const chords = song.sections.flatMap(({ chordsPlayed }) => chordsPlayed);
  const scale = scaleOf(song.score.key);
  let last = 33;

  return (section, steps) => {
    const isInKey = (pitch: number) => scale.includes(pitchClassOf(pitch - section.up));
    for (const { chord, mark, beat, length } of follow(section, steps)) {
      const root = rootNear(last, chord);
      // The song's final chord has no successor and stands in for itself; `next` then equals
      // `root` and the fifth is played.
      const next = rootNear(last, chords[chords.indexOf(chord) + 1] ?? chord);
      const fifth = fifthOver(root, chord);
      const leading = next === root ? fifth : stepTowards(next, root, isInKey);
      const pitch = { r: root, o: root + 12, 5: fifth }[mark] ?? leading;
      // Stops a little short of the full length, which leaves a gap before the next note.
      play(section, beat, length * 0.96, pitch, mark === 'r' ? 1 : 0.94);
      if (mark === 'r') last = root;
    }
  };
}

function scaleOf(key: string): readonly number[] {
  const home = readPitchClass(key);
  const steps = /m$/.test(key) ? [0, 2, 3, 5, 7, 8, 10] : [0, 2, 4, 5, 7, 9, 11];
  return steps.map((step) => pitchClassOf(home + step));
}

/** Between E1 and G2, and rather in the middle of that. */
function rootNear(last: number, { bass }: PlayedChord): number {
  const far = (pitch: number) => Math.abs(pitch - last) + Math.abs(pitch - 34) * 0.6;
  // Only pitch classes 4 to 7 fit in both octaves, as E does at 28 and 40; the others have one
  // choice.
  const inReach = [bass + 24, bass + 36].filter((pitch) => pitch >= 28 && pitch <= 43);
  return inReach.sort((a, b) => far(a) - far(b))[0] ?? 33;
}

/** The octave where the chord has no fifth. */
function fifthOver(root: number, { bass, tones }: PlayedChord): number {
  const fifth = root + ([7, 8].find((steps) => tones.includes(pitchClassOf(bass + steps))) ?? 12);
  // A fifth over 40 would be 47, so it drops to 35, below the root.
  return fifth > 45 ? fifth - 12 : fifth;
}

function stepTowards(next: number, root: number, isInKey: (pitch: number) => boolean): number {
  if (Math.abs(next - root) < 3) return root;
  const side = next > root ? -1 : 1;
  return isInKey(next + side) ? next + side : next + 2 * side;
}
