import type { Section, Song } from '../score';
import { BAND, type Part, type Player } from './band';

/** A note as it is played, in seconds of the recording. */
export interface Sounded {
  readonly pitch: number;
  readonly start: number;
  readonly velocity: number;
  end: number;
}

/** A move of a MIDI controller. */
export interface Move {
  readonly time: number;
  readonly number: number;
  readonly value: number;
}

/** Where one part plays: its hand is never quite exact, and always the same for the same song. */
export interface Stage {
  readonly song: Song;
  readonly part: Part;
  readonly player: Player;
  readonly notes: readonly Sounded[];
  readonly moves: readonly Move[];
  random(): number;
  secondOf(beat: number): number;
  energyAt(section: Section, beat: number): number;
  play(section: Section, beat: number, length: number, pitch: number, weight?: number, late?: number): Sounded;
  /** Lets a note sound on to a beat. */
  extend(note: Sounded, beat: number): void;
  move(time: number, number: number, value: number): void;
}

export function createStage(song: Song, part: Part): Stage {
  const { score, beatsPerBar, pulse } = song;
  const player: Player = { ...BAND[part], ...score.band?.[part] };
  const random = createDice(score.title + part);
  const wobble = () => random() + random() - 1;
  const notes: Sounded[] = [];
  const moves: Move[] = [];

  /** Swing makes the first half of a beat longer than the second. */
  function secondOf(beat: number): number {
    const swing = score.swing ?? 0.5;
    const whole = Math.floor(beat + 1e-6);
    const rest = beat - whole;
    return song.secondOf(whole + (rest < 0.5 ? rest * 2 * swing : swing + (rest - 0.5) * 2 * (1 - swing)));
  }

  const energyAt = ({ energyFrom, energyTo, ...section }: Section, beat: number) =>
    energyFrom + (energyTo - energyFrom) * within((beat - section.beat) / section.beats, 0, 1);

  function extend(note: Sounded, beat: number): void {
    note.end = Math.max(secondOf(beat) - 0.012, note.start + 0.05);
  }

  function accentAt(inBar: number): number {
    if (inBar === 0) return 1.04;
    if (inBar % pulse === 0) return 1;
    if (inBar % 1 === 0) return 0.95;
    return inBar % 0.5 === 0 ? 0.92 : 0.86;
  }

  return {
    song,
    part,
    player,
    notes,
    moves,
    random,
    secondOf,
    energyAt,
    extend,
    play(section, beat, length, pitch, weight = 1, late = 0) {
      const accent = accentAt((beat - section.beat + beatsPerBar * 4) % beatsPerBar);
      // Held sounds swell by a controller instead.
      const force = 82 + 24 * (player.tied ? 0.6 : energyAt(section, beat));
      const start = Math.max(secondOf(beat) + late - (player.early ?? 0) + player.loose * wobble(), 0);
      const velocity = Math.round(within(force * accent * weight * (1 + 0.05 * wobble()), 12, 124));
      const note = { pitch, start, velocity, end: start };
      extend(note, beat + length);
      notes.push(note);
      return note;
    },
    move(time, number, value) {
      moves.push({ time: Math.max(time, 0), number, value: Math.round(within(value, 0, 127)) });
    },
  };
}

const within = (value: number, least: number, most: number): number => Math.min(Math.max(value, least), most);

/** Steady chance: the same seed always falls the same. */
function createDice(seed: string): () => number {
  let state = [...seed].reduce((sum, letter) => Math.imul(sum ^ letter.charCodeAt(0), 16777619), 2166136261);
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}
