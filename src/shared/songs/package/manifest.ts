/**
 * The song package manifest, `song.json` version 1, exactly as it was read: nothing is filled in, so whoever reads an
 * optional field takes its default. Seconds are seconds of the recording, and a grid beat is one note of the time
 * signature's denominator.
 */
export interface SongPackage {
  schemaVersion: 1;
  id: string;
  title: string;
  /** The key of the recording. */
  key: string;
  /** Quarter notes a minute, whatever the time signature. */
  bpm: number;
  timeSignature: TimeSignature;
  /** Derived: the milliseconds of a grid beat. */
  msPerGridBeat: number;
  /** The number of the recording's first bar; 1 when absent. Only the Start section may sit before it. */
  firstBar?: number;
  /** The grid beats of recording before the downbeat of the first bar; 0 when absent. */
  preRollBeats?: number;
  /** Where bars change length; absent when every bar has `gridBeatsPerBar`. */
  bars?: readonly BarRun[];
  /** False turns the chords off wherever they would be drawn. */
  chordsEnabled?: boolean;
  tempoChanges?: readonly TempoChange[];
  ccli: string | null;
  author: string | null;
  copyright: string | null;
  /** How every lyric is spelt. */
  lyricVariant: 'en-GB';
  defaultBackground: Looks;
  audio: SongAudio;
  /** In recorded order, from a section of type "start" to one of type "end", which only bounds the one before it. */
  sections: readonly SongSection[];
  display: LyricLeads;
  cues: { click: ClickCues; voice: VoiceCues };
}

export interface TimeSignature {
  /** Such as "6/8". */
  label: string;
  gridBeatsPerBar: number;
  /** Derived. */
  gridNoteDivisor?: number;
}

/** From `bar` on, up to the next run, every bar has this many grid beats. */
export interface BarRun {
  bar: number;
  beats: number;
}

/** A bar whose grid beats were measured off the click, one length each, instead of following the tempo. */
export interface TempoChange {
  bar: number;
  beatMs: readonly number[];
}

/** The song's looks by name; `motion` names the stock video that is its own background. */
export interface Looks {
  motion: { type: 'video'; background: string };
  [look: string]: { type: 'video' | 'color'; background: string };
}

export interface SongAudio {
  /** The sums of the Simple mix. */
  coreTier: readonly CoreSum[];
  /** The gain the sums were scaled by, so that none clips. */
  coreTierGain: number;
  /** The Full mix's groups and stems; a version of a song has neither. */
  groups?: readonly StemGroup[];
  fullStems?: readonly FullStem[];
}

export type CoreRole = 'vocals' | 'drums' | 'pitched';

export interface CoreSum {
  file: string;
  role: CoreRole;
}

export interface StemGroup {
  id: string;
  title: string;
  order: number;
}

export interface FullStem {
  file: string;
  label: string;
  group: string;
  /** A key change moves it. */
  pitched: boolean;
  /** It carries cues only and never plays in a mix. */
  cueOnly: boolean;
}

export interface SongSection {
  id: string;
  /** An open set: an unknown type is drawn, never refused. */
  type: string;
  label: string;
  startBar: number;
  /** Derived and rounded; sections are timed through the derivation, never through this copy. */
  startSec: number;
  /** Where the singing starts against the downbeat, in grid beats; negative before it. */
  vocalOffsetBeats: number;
  lines: readonly SungLine[];
  /** The lyric pages, each a list of indexes into `lines`; every line is on exactly one. */
  pages: readonly (readonly number[])[];
  lastLineEndSec?: number;
  lastLineTailEndSec?: number;
  /** The chords of a stretch without words. */
  instrumentalChords?: readonly InstrumentalChord[];
}

export interface SungLine {
  text: string;
  tSec: number;
  /** The start as measured, before it was snapped to the grid. */
  tSecRaw: number;
  conf: number;
  /** When the last word ends; absent for a line never heard ending. */
  tEndSec?: number;
  /** When the voice the line ends on stops. */
  tEndVoicedSec?: number;
  lowConf?: boolean;
  interpolated?: boolean;
  voiceSnapped?: boolean;
  chords: readonly LineChord[];
}

export interface LineChord {
  beat: number;
  symbol: string;
  /** The index of the word it stands over; null after the line's last word. */
  word: number | null;
  reordered?: boolean;
}

export interface InstrumentalChord {
  /** Grid beats from the section's downbeat. */
  beat: number;
  symbol: string;
  interpolated?: boolean;
}

/** How long before its first line a lyric page and its upcoming-line cue come up, and how long the cue shows. */
export interface LyricLeads {
  pageLeadSec: number;
  cueLeadSec: number;
  cueDurationSec: number;
}

export interface ClickCues {
  /** The package's own click sounds; absent, the application's are used. */
  samples?: { low: string; high: string };
  sampleRate: number;
  toneHz: { low: number; high: number };
  toneSeparation: { lowMaxHz: number; highMinHz: number; separated: true };
  ruleId: string;
  rule: string;
  ruleFit: { fraction: number; contradicting: number; hits: number };
  gridFit: { maxDriftMs: number; offGridHits: number; firstHitSec: number; lastHitSec: number };
  /** Every click heard, by its grid beat from the recording's start. */
  measured: readonly ClickHit[];
}

export interface ClickHit {
  gridBeat: number;
  tone: 'low' | 'high';
}

export interface VoiceCues {
  /** The package's own spoken cues, word to file; absent, the application's are used. */
  samples?: Readonly<Record<string, string>>;
  sampleMeta: Readonly<Record<string, VoiceSample>>;
  sampleRate: number;
  script: readonly SpokenCue[];
  convention: string;
  unassignedRegions: number;
}

export interface VoiceSample {
  fromSec: number;
  durationSec: number;
  prob: number;
  isolated: boolean;
  peakDbfs: number;
  occurrences: number;
}

export interface SpokenCue {
  word: string;
  tSec: number;
  tEndSec: number;
  sectionId: string;
  gridBeat?: number;
  gridBeatSnapped?: number;
  beatsBeforeSection?: number;
  prob?: number;
  /** The word's plain form, whose sample also serves. */
  plainWord?: string;
}
