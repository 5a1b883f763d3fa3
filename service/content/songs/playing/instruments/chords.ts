import { pitchClassOf } from '../../notes';
import type { PlayedChord, Section } from '../../score';
import { follow, type Playing, type Stroke } from '../plan';
import type { Sounded, Stage } from '../stage';
import { voiceChords } from './voicing';

/** Piano, organ, pad, strings and the choir's vowels: the voiced chord, or single notes of it. */
export function playChords({ song, player, play, extend }: Stage): Playing {
  const chords = song.sections.flatMap(({ chordsPlayed }) => chordsPlayed);
  const voicings = player.voices ? voiceChords(chords, player.voices) : new Map<PlayedChord, number[]>();

  /** `sounding` holds the last note on each pitch of the section. */
  function playVoiced(section: Section, { chord, mark, beat, length }: Stroke, sounding: Map<number, Held>): void {
    const pitches = chosen(voicings.get(chord) ?? [], mark);
    const isBreath = (beat - section.beat) % (song.beatsPerBar * 4) === 0;
    const top = pitches.length - 1;
    for (const [at, pitch] of pitches.entries()) {
      const held = sounding.get(pitch);
      const until = beat + length;
      // A note that both chords share sounds on.
      if (player.tied && !isBreath && held?.until === beat) {
        extend(held.note, until);
        held.until = until;
        continue;
      }
      const weight = top === 0 ? 1.1 : at === top ? 1.02 : 0.92;
      sounding.set(pitch, { note: play(section, beat, length, pitch, weight, at * 0.004), until });
    }
  }

  return (section, steps) => {
    const sounding = new Map<number, Held>();
    for (const stroke of follow(section, steps)) {
      const { chord, lane, mark, beat, length } = stroke;
      if (lane !== 'left') playVoiced(section, stroke, sounding);
      else for (const pitch of leftHand(chord, mark)) play(section, beat, length, pitch, 0.9);
    }
  };
}

interface Held {
  readonly note: Sounded;
  /** The beat on which it ends. */
  until: number;
}

function leftHand({ bass, tones }: PlayedChord, mark: string): readonly number[] {
  const root = 36 + bass - (bass > 7 ? 12 : 0);
  const fifth = root + (tones.includes(pitchClassOf(bass + 7)) ? 7 : 12);
  return { r: [root], o: [root + 12], b: [root, root + 12], 5: [fifth] }[mark] ?? [];
}

/** All notes, all but the lowest, or one by its number. */
function chosen(voicing: readonly number[], mark: string): readonly number[] {
  if (mark === 'c') return voicing;
  if (mark === 'u') return voicing.slice(1);
  return voicing.slice(Math.min(Number(mark), voicing.length) - 1).slice(0, 1);
}
