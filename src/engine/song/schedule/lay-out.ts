/*
 * Turns a plan into two lists of pieces, the band's and the vocals', and the steps that ring out
 * after them. `beginning` finds the first passage; from there each passage's parts name the frame
 * at which the next item goes on, until one names none. Hushes and tails are gathered on the way
 * and worked into the vocals only once the lists are whole, as they are placed by frame in the
 * entire schedule. `leadsOn` asks `beginning` alone, so its answer agrees with whether `layOut`
 * returns null.
 */
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { openingLeadSec, openingRunInSec } from '../../../shared/songs/plan/pickups';
import type { Plan } from '../../../shared/songs/plan/song-plan';
import { ledInto, openingRun } from '../pieces/opening-run';
import { totalFrames } from '../pieces/piece-list';
import type { StemPiece, StemStep } from '../pieces/stem-piece';
import { bordersOf, fitted, type Hush, hushed, laid, type Tail } from '../pieces/vocal-edits';
import { beginning } from './beginning';
import { intoPad } from './passages/into-pad';
import { onward } from './passages/onward';
import type { Item, Passage, PassageParts } from './passages/passage';
import { runOut } from './passages/run-out';
import { type RecordedSong, recordedSong, roundFrames } from './recorded-song';
import type { ScheduleOptions } from './schedule-options';
import { hushEnd } from './vocal-leave';

/** What the band and the vocals play, as long as each other, before the two are paired. */
export interface SongParts {
  readonly band: readonly StemPiece[];
  readonly vocals: readonly StemPiece[];
  /**
   * Already paired, unlike the two lists, and taken from the last passage alone.
   */
  readonly ringOut: readonly StemStep[];
}

/** Null when there is nothing to play from there, or when what the deck holds no longer leads there. */
export function layOut(song: SongPackage, plan: Plan, options: ScheduleOptions): SongParts | null {
  const { fromPlanSec, leadIn = null, stopAfter = null } = options;
  const recorded = recordedSong(song, options);
  const { frameOf } = recorded;
  const items = itemsOf(recorded, plan);
  const begun = beginning(recorded, plan, items, options);
  if (!begun) return null;

  const band: StemPiece[] = [];
  const vocals: StemPiece[] = [];
  const hushes: Hush[] = [];
  const tails: Tail[] = [...begun.tails];
  let ringOut: readonly StemStep[] = [];
  // An item that is led back into counts as having nothing sung before it, as it does in
  // `beginning`.
  let sungBefore = begun.index === options.ledBackInto ? null : (items[begun.index - 1] ?? null);
  let passage: Passage | null = begun.passage;
  for (let index = begun.index; passage; index += 1) {
    const isFirst = index === begun.index;
    const next: Item | null = items[index + 1] ?? null;
    const parts = partsOf(passage, index, next);
    const { item, cursor, at }: Passage = passage;
    // The section before matters only if it ends on the very frame where this item starts; after a
    // jump in the recording, null is passed for it.
    const hushTo = hushEnd(recorded, sungBefore?.end === item.start ? sungBefore.section : null, item.section);
    // Counted from the cursor and cut at the body's end: from 1,000, a hush to 1,800 in a body
    // that ends at 1,500 lasts 500 frames.
    if (hushTo !== null) hushes.push({ at, count: Math.min(hushTo, parts.bodyEnd) - cursor });
    // Nobody sang on the way back from a pad.
    sungBefore = isFirst && leadIn ? null : item;

    band.push(...parts.band);
    vocals.push(...parts.vocals);
    tails.push(...parts.tails);
    ringOut = parts.ringOut;
    const { goesOnFrom } = parts;
    // `at` is the band's length so far, so this passage's pieces must be pushed first.
    passage =
      next && goesOnFrom !== null ? { item: next, cursor: goesOnFrom, at: totalFrames(band), fadeIn: false } : null;
  }

  // A stop comes before a run-out, and only the plan's last item can run out. If it ends at frame
  // 480,000 and `runOutSec` is 2 at 48,000 Hz, it plays on to 576,000; with 0 it takes the
  // ordinary way.
  function partsOf(played: Passage, index: number, next: Item | null): PassageParts {
    if (index === stopAfter) return intoPad(recorded, played, options.intoPad ?? null);
    const runOutEnd = next ? 0 : frameOf(recordingEndSec(plan));
    if (runOutEnd > played.item.end) return runOut(recorded, played, runOutEnd);
    const isFirst = index === begun?.index;
    return onward(recorded, played, {
      next,
      leadIn: isFirst ? leadIn : null,
      carriesOn: isFirst && begun.carriesOn,
    });
  }

  const borders = bordersOf(band);
  const quiet = hushes.reduce<readonly StemPiece[]>((list, hush) => hushed(hush, list, borders) ?? list, vocals);
  // Tails are laid over the hushed list, so no hush cuts them. One that can't be laid leaves the
  // list as it was.
  const sung = tails.reduce((list, tail) => laid(fitted(tail, list, borders), list) ?? list, quiet);
  const { fadeIn } = begun.passage;
  if (!fadeIn || fromPlanSec >= 0) return { band, vocals: sung, ringOut };

  // A start before the plan's zero is negative: -2 seconds at 48,000 Hz gives a lead of 96,000
  // frames. Band and vocals share it, but each has its own second of the recording to open from.
  const lead = roundFrames(-fromPlanSec * recorded.sampleRate);
  const opening = (sec: number) => openingRun(lead, frameOf(sec), begun.passage.item.start);
  return {
    band: ledInto(opening(openingRunInSec(song, plan)), band),
    vocals: ledInto(opening(openingLeadSec(song, plan)), sung),
    ringOut,
  };
}

/** Whether anything is left to play from there, and fits what the deck holds. */
export function leadsOn(song: SongPackage, plan: Plan, options: ScheduleOptions): boolean {
  const recorded = recordedSong(song, options);
  return beginning(recorded, plan, itemsOf(recorded, plan), options) !== null;
}

/**
 * Each end comes from the summed seconds, not from a rounded length, so rounding doesn't build up
 * between items.
 */
function itemsOf({ frameOf }: RecordedSong, { entries }: Plan): Item[] {
  return entries.map(({ sectionId, recordingStartSec, durationSec }) => ({
    section: sectionId,
    start: frameOf(recordingStartSec),
    end: frameOf(recordingStartSec + durationSec),
  }));
}

/** The recording second that the plan's last item plays on to. */
function recordingEndSec({ entries, runOutSec }: Plan): number {
  const last = entries.at(-1);
  return last ? last.recordingStartSec + last.durationSec + runOutSec : 0;
}
