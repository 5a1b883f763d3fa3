/*
 * Turns a section's pattern marks into notes, in one way for drums, bass and guitar and another
 * for the chord instruments. The part's name picks a function that takes the stage once and sets
 * up what lasts for the whole song; the function it returns then plays one section at a time.
 * Sections must come in song order, because the bass carries its last root from one to the next.
 * Pitched parts cut their steps at chord changes with `follow`, and notes go out through the
 * stage's `play`.
 */
import { pitchClassOf, readPitchClass } from '../notes';
import type { PlayedChord, Section } from '../score';
import type { Part } from './band';
import { follow, type Step } from './plan';
import type { Sounded, Stage } from './stage';
import { fretChord, voiceChords } from './voicing';

/** Plays the steps of a section after those of the one before. */
type Playing = (section: Section, steps: readonly Step[]) => void;

/** Each instrument's own way with the steps. */
export function instrumentOf(part: Part): (stage: Stage) => Playing {
  return { drums: playDrums, bass: playBass, guitar: playGuitar }[part as string] ?? playChords;
}

/** Each drum's key, and how hard it is struck beside the others. */
const DRUMS: Readonly<Record<string, readonly [number, number]>> = {
  kick: [36, 1.08],
  snare: [38, 1],
  stick: [37, 0.8],
  clap: [39, 0.8],
  brush: [40, 1.25],
  hat: [42, 1.1],
  open: [46, 1],
  ride: [51, 1],
  crash: [49, 0.95],
  swell: [57, 0.8],
  high: [48, 0.9],
  mid: [45, 0.9],
  low: [41, 0.95],
  tambourine: [54, 0.6],
  shaker: [82, 0.5],
  conga: [63, 0.9],
};
const HITS: Readonly<Record<string, number>> = { X: 1.12, x: 0.94, o: 0.74, '-': 0.55 };

function playDrums({ play }: Stage): Playing {
  return (section, steps) => {
    for (const { lane, mark, beat } of steps) {
      const [key, force] = DRUMS[lane] ?? [36, 1];
      // The sound lasts 0.4 beats whatever the step's length, so held marks change nothing here. A
      // hard kick, X, weighs 1.12 * 1.08, about 1.21.
      play(section, beat, 0.4, key, (HITS[mark] ?? 1) * force);
    }
  };
}

/** Roots near the one before, between E1 and G2, and steps towards the next chord. */
function playBass({ song, play }: Stage): Playing {
  const { score, sections } = song;
  // The chords of the whole song in one row, so that the last chord of a section can lead into the
  // first of the next.
  const chain = sections.flatMap(({ chordsPlayed }) => chordsPlayed);
  const home = readPitchClass(score.key);
  const scale = (/m$/.test(score.key) ? [0, 2, 3, 5, 7, 8, 10] : [0, 2, 4, 5, 7, 9, 11]).map((step) =>
    pitchClassOf(home + step),
  );
  let root = 33;
  // Distance from the last root counts fully, distance from 34 at 0.6. After 33, a G costs 3.8 at
  // 31 but 15.4 at 43, so 31 wins.
  const far = (pitch: number) => Math.abs(pitch - root) + Math.abs(pitch - 34) * 0.6;
  const near = (tone: number) =>
    [tone + 24, tone + 36].filter((pitch) => pitch >= 28 && pitch <= 43).sort((a, b) => far(a) - far(b))[0] ?? 33;

  return (section, steps) => {
    // The scale is that of the written key, so the section's transposition is taken off before
    // looking a pitch up.
    const isInKey = (pitch: number) => scale.includes(pitchClassOf(pitch - section.up));
    for (const step of steps) {
      for (const { chord, beat, length } of follow(section, step)) {
        const low = near(chord.bass);
        const next = near((chain[chain.indexOf(chord) + 1] ?? chord).bass);
        // Seven semitones is the plain fifth; eight serves chords such as C over E, where the C
        // lies eight above the bass. Otherwise the octave stands in.
        const rise = [7, 8].find((steps) => chord.tones.includes(pitchClassOf(chord.bass + steps))) ?? 12;
        const fifth = low + rise > 45 ? low + rise - 12 : low + rise;
        const towards = () => {
          const side = next > low ? -1 : 1;
          if (next === low) return fifth;
          if (Math.abs(next - low) < 3) return low;
          // Comes from the side of the present root, a semitone off if that is in key, else a
          // whole tone. In C major from 33 to 38, 37 is out of key, so 36 is played.
          return isInKey(next + side) ? next + side : next + 2 * side;
        };
        const pitch = { r: low, o: low + 12, 5: fifth }[step.mark] ?? towards();
        play(section, beat, length * 0.96, pitch, step.mark === 'r' ? 1 : 0.94);
        // Only a played root moves the reference; octaves, fifths and leading notes would pull the
        // line away from its register.
        if (step.mark === 'r') root = low;
      }
    }
  };
}

function playGuitar({ song, player, play, random }: Stage): Playing {
  return (section, steps) => {
    for (const step of steps) {
      for (const { chord, beat, length, isStruck } of follow(section, step)) {
        const strings = fretChord(chord, player.capo ?? 0);
        const sounding = strings.filter((pitch) => pitch !== null);
        const stroke = step.mark.toLowerCase();
        // Strummed strokes sound again when the chord changes under them, at 0.85 of the force.
        // Picked strings do not, since their branch asks for `isStruck`.
        if (stroke === 'd' || stroke === 'u') {
          const isDown = stroke === 'd';
          const force = (step.mark === stroke ? 0.9 : 1.06) * (isDown ? 1 : 0.86) * (isStruck ? 1 : 0.85);
          const apart = 0.009 + 0.006 * random();
          // An upstroke catches just the four highest sounding strings, from the top down.
          const struck = isDown ? sounding : sounding.slice(-4).reverse();
          for (const [at, pitch] of struck.entries()) {
            play(section, beat, length, pitch, force * (1 - 0.03 * at), at * apart);
          }
        } else if (isStruck) {
          // A single string rings until the chord changes, or for three pulses.
          const rings = Math.min(chord.beat + chord.length - beat, song.pulse * 3);
          const isBass = stroke === 'b';
          // Strings are numbered from the highest: 1 is index 5 and 6 is index 0. If the chord
          // leaves that string out, the highest sounding one is taken.
          const pitch = isBass ? sounding[0] : (strings[6 - Number(stroke)] ?? sounding.at(-1));
          play(section, beat, Math.max(length, rings), pitch ?? 40, isBass ? 1.16 : 1.06);
        }
      }
    }
  };
}

/** Piano, organ, pad, strings and the choir's vowels: the voiced chord, or single notes of it. */
function playChords({ song, player, play, extend }: Stage): Playing {
  const chords = song.sections.flatMap(({ chordsPlayed }) => chordsPlayed);
  // Voiced once for the whole song, so that each chord can follow from the one before, even across
  // sections. The map is keyed by the chord object itself, not by its notes.
  const voicings = player.voices ? voiceChords(chords, player.voices) : new Map<PlayedChord, number[]>();

  return (section, steps) => {
    // Starts empty in each section, so a note is never tied over from the section before.
    const open = new Map<number, { note: Sounded; until: number }>();
    for (const step of steps) {
      for (const { chord, beat, length } of follow(section, step)) {
        if (step.lane === 'left') {
          for (const pitch of leftHand(chord, step.mark)) play(section, beat, length, pitch, 0.9);
          continue;
        }
        const pitches = chosen(voicings.get(chord) ?? [], step.mark);
        // Every four bars, counted from the section's start, tied notes are struck afresh.
        const isBreath = (beat - section.beat) % (song.beatsPerBar * 4) === 0;
        for (const [at, pitch] of pitches.entries()) {
          const held = open.get(pitch);
          const weight = at === pitches.length - 1 ? 1.02 : 0.92;
          // A note that both chords share sounds on.
          const before = player.tied && !isBreath && held?.until === beat ? held.note : null;
          if (before) extend(before, beat + length);
          const note = before ?? play(section, beat, length, pitch, pitches.length === 1 ? 1.1 : weight, at * 0.004);
          open.set(pitch, { note, until: beat + length });
        }
      }
    }
  };
}

function leftHand({ bass, tones }: PlayedChord, mark: string): readonly number[] {
  // Keeps the root between 32 and 43: a bass of 7 gives 43, while 9 gives 45 - 12 = 33.
  const root = 36 + bass - (bass > 7 ? 12 : 0);
  const fifth = root + (tones.includes(pitchClassOf(bass + 7)) ? 7 : 12);
  return { r: [root], o: [root + 12], b: [root, root + 12], 5: [fifth] }[mark] ?? [];
}

/** All notes, all but the lowest, or one by its number. */
function chosen(voicing: readonly number[], mark: string): readonly number[] {
  if (mark === 'c') return voicing;
  if (mark === 'u') return voicing.slice(1);
  // Numbers count from 1 at the bottom, and one beyond the top gives the top note: 5 on a voicing
  // of four becomes index 3.
  return voicing.slice(Math.min(Number(mark), voicing.length) - 1).slice(0, 1);
}
