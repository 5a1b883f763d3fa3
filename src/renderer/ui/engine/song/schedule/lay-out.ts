import type { SongPackage } from '../../../../../shared/songs/package/manifest';
import { openingLeadSec, openingRunInSec } from '../../../../../shared/songs/plan/pickups';
import { type Plan, position } from '../../../../../shared/songs/plan/song-plan';
import type { PadEnvelope } from '../pads/envelope';
import { ledInto, openingRun } from '../pieces/opening-run';
import { totalFrames } from '../pieces/piece-list';
import { EDGE_FRAMES, type StemPiece, type StemStep } from '../pieces/stem-piece';
import { bordersOf, fitted, type Hush, hushed, laid, type Tail } from '../pieces/vocal-edits';
import { type Neighbours, tailsCarriedOn } from './carry-on';
import { intoPad } from './passages/into-pad';
import { onward } from './passages/onward';
import type { Item, LeadIn, Passage, PassageParts } from './passages/passage';
import { runOut } from './passages/run-out';
import { type RecordingFacts, recordedSong, roundFrames } from './recorded-song';
import { hushEnd } from './vocal-leave';

export interface ScheduleOptions extends RecordingFacts {
  /** Below 0 for a play from the top that opens with a lead. */
  readonly fromPlanSec: number;
  /** The plan's entry that a pad follows, and how the band falls into that. */
  readonly stopAfter?: number | null;
  readonly intoPad?: PadEnvelope | null;
  readonly leadIn?: LeadIn | null;
  /** The recording frame at the end of what the deck holds, to carry on from; else the music starts afresh. */
  readonly continuingFrom?: number | null;
  /** The sections before and after the playing one, as the deck's sound was scheduled. */
  readonly queuedAfter?: string | null;
  readonly queuedBefore?: string | null;
}

/** What the band and the vocals play, as long as each other, before the two are paired. */
export interface SongParts {
  readonly band: readonly StemPiece[];
  readonly vocals: readonly StemPiece[];
  readonly ringOut: readonly StemStep[];
}

/** Null when there is nothing to play from there, or when what the deck holds no longer leads there. */
export function layOut(song: SongPackage, plan: Plan, options: ScheduleOptions): SongParts | null {
  const { fromPlanSec, leadIn = null, continuingFrom = null, stopAfter = null } = options;
  const recorded = recordedSong(song, options);
  const { frameOf } = recorded;
  const items: Item[] = plan.entries.map(({ sectionId, recordingStartSec, durationSec }) => ({
    section: sectionId,
    start: frameOf(recordingStartSec),
    end: frameOf(recordingStartSec + durationSec),
  }));
  const nextAfter = (index: number) => (index === stopAfter ? null : (items[index + 1] ?? null));

  const firstIndex = position(plan, fromPlanSec).itemIndex;
  const entry = plan.entries[firstIndex];
  const first = items[firstIndex];
  if (!entry || !first || fromPlanSec >= plan.durationSec) return null;

  const planned = frameOf(entry.recordingStartSec + Math.max(0, fromPlanSec) - entry.planStartSec);
  // What the deck holds may end with the item before, at a frame that this one has too: the same section played again.
  const carriesOn =
    continuingFrom !== null &&
    continuingFrom >= first.start &&
    continuingFrom <= first.end &&
    Math.abs(continuingFrom - planned) < EDGE_FRAMES;
  const from = carriesOn ? continuingFrom : planned;
  const band: StemPiece[] = [];
  const vocals: StemPiece[] = [];
  const hushes: Hush[] = [];
  const tails: Tail[] = [];
  let ringOut: readonly StemStep[] = [];

  if (continuingFrom !== null) {
    const { queuedAfter = null, queuedBefore = null } = options;
    const neighbours: Neighbours = {
      previous: items[firstIndex - 1] ?? null,
      next: nextAfter(firstIndex),
      queuedAfter,
      queuedBefore,
    };
    const carried = tailsCarriedOn(recorded, first, from, neighbours);
    if (!carried) return null;
    tails.push(...carried);
  }

  let passage: Passage | null = { item: first, cursor: from, at: 0, fadeIn: continuingFrom === null };
  const next = nextAfter(firstIndex);
  if (leadIn?.recordedRun && next) {
    // As long as the end of the held item would have been.
    const cursor = Math.max(0, next.start - (first.end - from));
    const section = recorded.section(next.section)?.before ?? first.section;
    passage = { ...passage, cursor, item: { section, start: cursor, end: next.start } };
  }

  let sungFrom = items[firstIndex - 1] ?? null;
  for (let index = firstIndex; passage; index += 1) {
    const { item, cursor, at }: Passage = passage;
    const following = nextAfter(index);
    const isFirst = index === firstIndex;
    const runOutEnd = index === items.length - 1 ? frameOf(recordingEndSec(plan)) : 0;
    const parts: PassageParts =
      index === stopAfter
        ? intoPad(recorded, passage, options.intoPad ?? null)
        : runOutEnd > item.end
          ? runOut(recorded, passage, runOutEnd)
          : onward(recorded, passage, {
              next: following,
              leadIn: isFirst ? leadIn : null,
              carriesOn: isFirst && carriesOn,
            });
    band.push(...parts.band);
    vocals.push(...parts.vocals);
    tails.push(...parts.tails);
    ringOut = parts.ringOut;

    const hushTo = hushEnd(recorded, sungFrom?.end === item.start ? sungFrom.section : null, item.section);
    if (hushTo !== null) hushes.push({ at, count: Math.min(hushTo, parts.bodyEnd) - cursor });
    // Nobody sang on the way back from a pad.
    sungFrom = isFirst && leadIn ? null : item;
    passage =
      following && parts.goesOnFrom !== null
        ? { item: following, cursor: parts.goesOnFrom, at: totalFrames(band), fadeIn: false }
        : null;
  }

  const borders = bordersOf(band);
  const quiet = hushes.reduce<readonly StemPiece[]>((list, hush) => hushed(hush, list, borders) ?? list, vocals);
  const sung = tails.reduce((list, tail) => laid(fitted(tail, list, borders), list) ?? list, quiet);
  if (continuingFrom !== null || fromPlanSec >= 0) return { band, vocals: sung, ringOut };

  const lead = roundFrames(-fromPlanSec * recorded.sampleRate);
  const opening = (sec: number) => openingRun(lead, frameOf(sec), first.start);
  return {
    band: ledInto(opening(openingRunInSec(song, plan)), band),
    vocals: ledInto(opening(openingLeadSec(song, plan)), sung),
    ringOut,
  };
}

/** The recording second that the plan's last item plays on to. */
function recordingEndSec({ entries, runOutSec }: Plan): number {
  const last = entries.at(-1);
  return last ? last.recordingStartSec + last.durationSec + runOutSec : 0;
}
