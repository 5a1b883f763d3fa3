/*
 * Turns a song, timed in beats, into the plain data of its package. Sections, lines and calls get
 * their seconds from the song's own secondOf, rounded to milliseconds, while chords stay in beats,
 * counted from their line or section. The click and voice cues come from the same lists of clicks
 * and calls that cues.ts derives from the sections, and the audio part is passed through as given.
 */
import type {
  ClickCues,
  SongAudio,
  SongPackage,
  SongSection,
  VoiceCues,
} from '../../../src/shared/songs/package/manifest';
import { CALL_SEC, CLICK_HERTZ, callsOf, clicksOf } from './cues';
import type { Line, Section, Song } from './score';

const RATE = 48_000;

/** What a song's package tells the application of it. */
export function manifestOf(
  song: Song,
  { id, background, audio }: { id: string; background: string; audio: SongAudio },
): SongPackage {
  const { score, beatsPerBar, firstBar } = song;
  const { title, key, bpm, time, writers, tempoChanges } = score;
  // Milliseconds of one grid beat at a bpm of 1, where bpm counts quarter notes: 60000 for 4/4,
  // 30000 for 6/8. At 120 bpm that makes 500 and 250.
  const gridNoteDivisor = 240_000 / Number(time.split('/')[1]);
  return {
    schemaVersion: 1,
    id,
    title,
    key,
    bpm,
    timeSignature: { label: time, gridBeatsPerBar: beatsPerBar, gridNoteDivisor },
    msPerGridBeat: gridNoteDivisor / bpm,
    firstBar,
    ...(tempoChanges ? { tempoChanges } : {}),
    ccli: null,
    author: writers.join(', '),
    copyright: `© 2026 ${writers.join(', ')}`,
    lyricVariant: 'en-GB',
    defaultBackground: { motion: { type: 'video', background } },
    audio,
    sections: song.sections.map((section) => sectionOf(song, section)),
    display: { pageLeadSec: 1, cueLeadSec: 4, cueDurationSec: 3 },
    cues: { click: clickOf(song), voice: voiceOf(song) },
  };
}

function sectionOf({ secondOf }: Song, section: Section): SongSection {
  const { id, type, label, bar, beat, lines, chordsPlayed } = section;
  // Both are undefined in a section without lines. It then has no end for its last line, and any
  // chords played are listed as instrumentalChords instead.
  const [first, last] = [lines[0], lines.at(-1)];
  const endSec = last ? milli(secondOf(last.end)) : 0;
  return {
    id,
    type,
    label,
    startBar: bar,
    startSec: milli(Math.max(secondOf(beat), 0)),
    vocalOffsetBeats: first ? first.start - beat : 0,
    lines: lines.map(({ text, start, end, chords }) => ({
      text,
      tSec: milli(secondOf(start)),
      tSecRaw: milli(secondOf(start)),
      conf: 1,
      tEndSec: milli(secondOf(end)),
      chords: chords.map((chord) => ({ beat: chord.beat - start, symbol: chord.symbol, word: chord.word })),
    })),
    pages: pagesOf(lines),
    ...(last ? { lastLineEndSec: endSec, lastLineTailEndSec: endSec } : {}),
    ...(last || chordsPlayed.length === 0
      ? {}
      : { instrumentalChords: chordsPlayed.map((chord) => ({ beat: chord.beat - beat, symbol: chord.symbol })) }),
  };
}

/** Four lines a page; an answer in brackets stays with the line that it answers. */
export function pagesOf(lines: readonly Line[]): number[][] {
  const pages: number[][] = [];
  for (const [at, { text }] of lines.entries()) {
    const page = pages.at(-1);
    const isAnswer = /^\(.*\)$/.test(text);
    if (page && (page.length < 4 || isAnswer)) page.push(at);
    else pages.push([at]);
  }
  return pages;
}

function clickOf(song: Song): ClickCues {
  const clicks = clicksOf(song);
  const { low, high } = CLICK_HERTZ;
  // The clicks are computed from the beats, not heard, so the fit is perfect by definition. The
  // tone limits lie 50 Hz inside the two tones: 1050 and 1450.
  return {
    sampleRate: RATE,
    toneHz: CLICK_HERTZ,
    toneSeparation: { lowMaxHz: low + 50, highMinHz: high - 50, separated: true },
    ruleId: 'downbeat-high',
    rule: 'The first beat of a bar is high, every other one low.',
    ruleFit: { fraction: 1, contradicting: 0, hits: clicks.length },
    gridFit: { maxDriftMs: 0, offGridHits: 0, firstHitSec: 0, lastHitSec: milli(song.secondOf(clicks.length - 1)) },
    measured: clicks.map(({ beat, tone }) => ({ gridBeat: beat, tone })),
  };
}

function voiceOf(song: Song): VoiceCues {
  return {
    sampleMeta: {},
    sampleRate: RATE,
    script: callsOf(song).map(({ word, beat, section }) => {
      const sec = song.secondOf(beat);
      // This is one full bar, since callsOf places each call beatsPerBar before its section.
      const beatsBeforeSection = section.beat - beat;
      return {
        word,
        tSec: milli(sec),
        tEndSec: milli(sec + CALL_SEC),
        sectionId: section.id,
        gridBeat: beat,
        beatsBeforeSection,
      };
    }),
    convention: 'A section is called on the downbeat of the bar before it.',
    unassignedRegions: 0,
  };
}

const milli = (value: number): number => Math.round(value * 1000) / 1000;
