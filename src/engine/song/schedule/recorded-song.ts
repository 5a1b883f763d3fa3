import { sectionTimes } from '../../../shared/songs/beats/section-times';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { vocalPickupSec } from '../../../shared/songs/plan/pickups';
import { EDGE_FRAMES } from '../pieces/stem-piece';

/** A song in the frames of its recording: every length and place that a schedule reckons with. */
export interface RecordedSong {
  readonly sampleRate: number;
  /** Of the shortest stem. */
  readonly fileLength: number;
  /** Half the length of a join between two sections; 0 for a cut. */
  readonly half: number;
  /** The longest pickup that isn't worth a run of its own: a join and two edges reach as far. */
  readonly shortestPickup: number;
  /** One beat of the song's grid. */
  readonly beat: number;
  /** The recording frame at a recording second, held inside the recording. */
  frameOf(sec: number): number;
  /** The facts of a section; null for one that the song lacks. */
  section(id: string | null): RecordedSection | null;
}

/** Null is what the package doesn't tell. */
export interface RecordedSection {
  readonly id: string;
  readonly type: string;
  readonly start: number;
  readonly end: number;
  /** How long before its downbeat its vocal comes in. */
  readonly pickup: number;
  readonly firstLine: number | null;
  readonly lastWordEnd: number | null;
  /** Where its last line's held note has died; 0 when it wasn't measured. */
  readonly tailEnd: number;
  /** Its neighbours in the recording. */
  readonly before: string | null;
  readonly after: string | null;
}

export type SectionJoin = { readonly kind: 'cut' } | { readonly kind: 'crossfade'; readonly milliseconds: number };

/** How two sections meet that weren't recorded one after the other. */
export const SECTION_JOIN: SectionJoin = { kind: 'crossfade', milliseconds: 30 };

export interface RecordingFacts {
  readonly sampleRate: number;
  readonly fileLength: number;
  readonly join: SectionJoin;
}

export function recordedSong(song: SongPackage, { sampleRate, fileLength, join }: RecordingFacts): RecordedSong {
  const frameOf = (sec: number) => Math.min(fileLength, Math.max(0, roundFrames(sec * sampleRate)));
  const times = sectionTimes(song, fileLength / sampleRate);
  const sections = new Map<string, RecordedSection>();
  for (const [index, { id, type, lines, lastLineTailEndSec }] of song.sections.entries()) {
    const { startSec, durationSec } = times.get(id) ?? { startSec: 0, durationSec: 0 };
    const firstLineSec = lines[0]?.tSec;
    const lastWordEndSec = lines.at(-1)?.tEndSec;
    sections.set(id, {
      id,
      type,
      start: frameOf(startSec),
      end: frameOf(startSec + durationSec),
      pickup: frameOf(vocalPickupSec(song, id)),
      firstLine: firstLineSec === undefined ? null : frameOf(firstLineSec),
      lastWordEnd: lastWordEndSec === undefined ? null : frameOf(lastWordEndSec),
      tailEnd: frameOf(lastLineTailEndSec ?? 0),
      before: song.sections[index - 1]?.id ?? null,
      after: song.sections[index + 1]?.id ?? null,
    });
  }

  const half = join.kind === 'cut' ? 0 : roundFrames(((join.milliseconds / 1000) * sampleRate) / 2);
  return {
    sampleRate,
    fileLength,
    half,
    shortestPickup: half + 2 * EDGE_FRAMES,
    beat: roundFrames((song.msPerGridBeat / 1000) * sampleRate),
    frameOf,
    section: (id) => (id === null ? null : (sections.get(id) ?? null)),
  };
}

/** Whole frames of a time, a half going away from zero. */
export function roundFrames(frames: number): number {
  return Math.sign(frames) * Math.round(Math.abs(frames));
}
