/*
 * Plays a song for one part, section by section, and gathers its notes and controller moves. The
 * plan gives written notes, steps and singing ranges, which go through one shared stage that
 * collects the results. The order of calls matters: the stage's random numbers are drawn in turn,
 * so an added or moved note shifts the timing and force of those after it.
 */
import type { Section, Song } from '../score';
import type { Part, Player } from './band';
import { playBass } from './instruments/bass';
import { playChords } from './instruments/chords';
import { playDrums } from './instruments/drums';
import { playGuitar } from './instruments/guitar';
import { type Playing, readPlan } from './plan';
import { sing } from './singing';
import { createStage, type Move, type Sounded, type Stage } from './stage';

/** All that one part plays. */
export interface Performance {
  readonly player: Player;
  readonly notes: readonly Sounded[];
  readonly moves: readonly Move[];
}

/** Each instrument's own way with the steps; all others play chords. */
const INSTRUMENTS: Readonly<Partial<Record<Part, (stage: Stage) => Playing>>> = {
  guitar: playGuitar,
  bass: playBass,
  drums: playDrums,
};

export function perform(song: Song, part: Part): Performance {
  const stage = createStage(song, part);
  const { player, play, move, notes, moves } = stage;
  // Made once, outside the loop, so that an instrument can remember things from section to
  // section.
  const playSteps = (INSTRUMENTS[part] ?? playChords)(stage);
  for (const section of song.sections) {
    const { steps, written, singing } = readPlan(song.score, song.beatsPerBar, part, section);
    for (const { beat, length, pitches } of written) {
      for (const [at, pitch] of pitches.entries()) play(section, beat, length, pitch, 1.1, at * 0.006);
    }
    playSteps(section, steps);
    if (part === 'lead' || part === 'choir') sing(stage, section, singing);
    if (part === 'lead' || player.tied) breathe(stage, section);
    if (part === 'piano') pedal(stage, section);
  }
  // Lifts the last pedal, which no later chord would release.
  if (part === 'piano') move(song.seconds - 0.4, 64, 0);
  return { player, notes, moves };
}

/** Louder and softer within four bars. */
function breathe({ song, part, secondOf, energyAt, move }: Stage, section: Section): void {
  for (let beat = section.beat; beat < section.beat + section.beats; beat += song.pulse / 2) {
    // An arch over four bars: 0 at the start, 1 after two bars. With energy 0.5 the lead goes from
    // 102 to 112.
    const phrase = Math.sin((Math.PI * (((beat - section.beat) / song.beatsPerBar) % 4)) / 4);
    const energy = energyAt(section, beat);
    const level = part === 'lead' ? 96 + 12 * energy + 10 * phrase : 74 + 40 * energy + 8 * phrase;
    move(secondOf(beat) - 0.06, 11, level);
  }
}

/** A new pedal for each chord. */
function pedal({ secondOf, move }: Stage, { chordsPlayed }: Section): void {
  for (const { beat } of chordsPlayed) {
    // Up just before the chord and down after it has begun, so the old chord does not ring into
    // the new.
    move(secondOf(beat) - 0.01, 64, 0);
    move(secondOf(beat) + 0.07, 64, 100);
  }
}
