/** Who plays, in the mixer's order. */
export const PARTS = ['lead', 'choir', 'piano', 'guitar', 'strings', 'organ', 'pad', 'bass', 'drums'] as const;
export type Part = (typeof PARTS)[number];

/** How an instrument sounds and is played. */
export interface Player {
  /** General MIDI programs, counted from 0, each with its level. */
  readonly sound: readonly (readonly number[])[];
  /** The drum kit's program. */
  readonly kit?: number;
  readonly pan: number;
  readonly reverb: number;
  readonly lowCut: number;
  /** Hertz and decibels. */
  readonly tone?: readonly (readonly number[])[];
  /** Seconds by which a slow attack is played ahead. */
  readonly early?: number;
  /** Seconds by which a hand is early or late. */
  readonly loose: number;
  /** How many notes a chord gets, and between which pitches. */
  readonly voices?: readonly number[];
  /** A note that two chords share sounds on. */
  readonly tied?: boolean;
  /** The loudest that it may get. */
  readonly ceiling?: number;
  readonly capo?: number;
}

export const BAND: Readonly<Record<Part, Player>> = {
  lead: {
    sound: [
      [53, 100],
      [73, 92],
    ],
    pan: 64,
    reverb: 58,
    lowCut: 160,
    tone: [
      [340, -2],
      [3000, 7],
    ],
    early: 0.03,
    loose: 0.008,
  },
  choir: {
    sound: [
      [52, 110],
      [53, 70],
    ],
    pan: 64,
    reverb: 80,
    lowCut: 170,
    tone: [
      [330, -2],
      [3200, 3],
    ],
    early: 0.05,
    loose: 0.014,
    voices: [3, 55, 72],
    tied: true,
  },
  piano: {
    sound: [[0, 112]],
    pan: 58,
    reverb: 34,
    lowCut: 60,
    tone: [
      [300, -3.5],
      [5200, 5],
    ],
    loose: 0.006,
    voices: [4, 55, 74],
    ceiling: 0.45,
  },
  guitar: {
    sound: [[25, 108]],
    pan: 88,
    reverb: 30,
    lowCut: 130,
    tone: [
      [260, -3],
      [6000, 3],
    ],
    loose: 0.006,
    ceiling: 0.42,
  },
  strings: {
    sound: [[48, 110]],
    pan: 46,
    reverb: 70,
    lowCut: 180,
    tone: [[350, -2]],
    early: 0.05,
    loose: 0.01,
    voices: [4, 55, 79],
    tied: true,
  },
  organ: {
    sound: [[16, 100]],
    pan: 76,
    reverb: 50,
    lowCut: 180,
    early: 0.01,
    loose: 0.006,
    voices: [3, 64, 81],
    tied: true,
  },
  pad: {
    sound: [[89, 104]],
    pan: 70,
    reverb: 80,
    lowCut: 200,
    tone: [
      [360, -4],
      [3500, 6],
    ],
    early: 0.08,
    loose: 0.01,
    voices: [3, 55, 74],
    tied: true,
  },
  bass: {
    sound: [[33, 112]],
    pan: 64,
    reverb: 6,
    lowCut: 35,
    tone: [[230, -2]],
    early: 0.002,
    loose: 0.005,
    ceiling: 0.3,
  },
  drums: {
    kit: 8,
    sound: [[0, 112]],
    pan: 64,
    reverb: 22,
    lowCut: 35,
    tone: [[350, -2]],
    loose: 0.004,
    ceiling: 0.4,
  },
};
