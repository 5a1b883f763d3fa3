import type { SongOrder, SongPadState, StripItem } from '../../../playback/song-on-air';
import { shareOf } from '../../../values/share-of';
import type { SongPackage, SongSection } from '../../package/manifest';
import { openingPickupSec } from '../../plan/pickups';
import { barLineSec, type Plan, plan, position } from '../../plan/song-plan';
import { isChanged, isRepeat, nextId, type StripPlaying } from '../strip-order';
import { drawnPosition, stripSoundingIndex } from '../strip-position';
import { shortLabel } from './short-label';
import { padEndsSong, type StripPad, stripPads } from './strip-pads';

/**
 * The strip of a song at a moment: a block for each section of the slide's own order, whatever taps have the song play. A
 * copy that a tap added sounds in the block that it copies.
 */
export type SongStrip = (moment: StripMoment) => SongStripView;

export interface StripSource {
  readonly song: SongPackage;
  /** Null while it isn't measured. */
  readonly recordingEndSec: number | null;
  /** The slide's own order. */
  readonly items: readonly StripItem[];
  /** A pad in the song's key is on this computer. */
  readonly padAvailable: boolean;
}

export interface StripMoment {
  /** A second of the plan that plays; negative before the song's own start. */
  readonly planSec: number;
  readonly pad: SongPadState | null;
  /** Nothing can change any more what plays next. */
  readonly nextFixed: boolean;
}

export interface SongStripView {
  readonly blocks: readonly StripBlock[];
  /** What is sung before the first bar line; null when nothing is. */
  readonly lead: StripPart | null;
  /** What the recording plays on past the last section; null when it ends there. */
  readonly runOut: StripPart | null;
  /** Over what plays next, once the operator has chosen it. */
  readonly badge: 'NEXT' | 'REPEAT' | null;
  readonly holding: boolean;
  readonly chip: { readonly available: boolean; readonly lit: boolean };
  /** What plays next is fixed. */
  readonly locked: boolean;
}

/** Played from 0 to 1, as everywhere on the strip. */
export interface StripPart {
  readonly played: number;
}

export interface StripBlock extends StripPart {
  readonly itemId: string;
  readonly sectionType: string;
  readonly name: string;
  readonly label: string;
  /** In seconds of the slide's own order. */
  readonly startSec: number;
  readonly durationSec: number;
  /** Of all sections' length. */
  readonly share: number;
  readonly sounding: boolean;
  readonly next: boolean;
  readonly pad: StripPad | null;
}

/** Null when the song has none of the sections. `order` is what plays after taps; null is the slide's own. */
export function songStripOf(source: StripSource, order: SongOrder | null): SongStrip | null {
  const { song, recordingEndSec, padAvailable } = source;
  const sections = new Map(song.sections.map((section) => [section.id, section]));
  // A plan leaves out what the song lacks, and its entries are counted as the order's items are.
  const ofSong = (items: readonly StripItem[]) => items.filter(({ sectionId }) => sections.has(sectionId));
  const base = ofSong(source.items);
  const playing = order ? { ...order, items: ofSong(order.items) } : { items: base, origins: {} };
  const drawnPlan = plan(song, base, recordingEndSec);
  const playingPlan = order ? plan(song, playing.items, recordingEndSec) : drawnPlan;
  const last = base.at(-1);
  if (!last) return null;
  const pickupSec = openingPickupSec(song, drawnPlan);
  const blocks = blocksOf(drawnPlan, sections);

  return ({ planSec, pad, nextFixed }) => {
    const heard = position(playingPlan, planSec);
    const drawn = drawnPosition(heard, playingPlan, drawnPlan, playing.origins);
    const now: StripPlaying = { ...playing, sounding: stripSoundingIndex(heard, pad?.returning ?? null) };
    const pads = stripPads(base, playing, pad, heard.planSec);
    const isPadNext = base.some(({ id }) => pads.get(id)?.state === 'waiting');
    const next = isPadNext ? null : nextId(base, now);
    const hasRunOut = drawnPlan.runOutSec > 0 && !padEndsSong(last.id, pads, playing, pad);

    return {
      blocks: blocks.map((block, index) => {
        const padAfter = pads.get(block.itemId) ?? null;
        const isPassed = padAfter?.state === 'holding' || padAfter?.state === 'leading';
        return {
          ...block,
          played: isPassed ? 1 : shareOf(drawn.planSec - block.startSec, block.durationSec),
          sounding: index === drawn.itemIndex,
          next: block.itemId === next,
          pad: padAfter,
        };
      }),
      lead: pickupSec > 0 ? { played: leadPlayed(pickupSec, planSec) } : null,
      runOut: hasRunOut ? { played: shareOf(heard.planSec - barLineSec(playingPlan), playingPlan.runOutSec) } : null,
      badge: isPadNext ? 'NEXT' : badgeOf(base, now),
      holding: pad?.holding ?? false,
      chip: { available: padAvailable, lit: pad?.next ?? false },
      locked: nextFixed,
    };
  };
}

function blocksOf(drawn: Plan, sections: ReadonlyMap<string, SongSection>) {
  const sectionsSec = barLineSec(drawn);
  return drawn.entries.map(({ itemId, sectionId, planStartSec: startSec, durationSec }) => {
    const { type = '', label = '' } = sections.get(sectionId) ?? {};
    return {
      itemId,
      sectionType: type,
      name: label,
      label: shortLabel({ type, label }),
      startSec,
      durationSec,
      share: shareOf(durationSec, sectionsSec),
    };
  });
}

/** A song at its top that isn't under way yet has sung nothing of it. */
function leadPlayed(pickupSec: number, planSec: number): number {
  if (planSec === 0) return 0;
  return planSec > 0 ? 1 : shareOf(planSec + pickupSec, pickupSec);
}

function badgeOf(base: readonly StripItem[], now: StripPlaying): SongStripView['badge'] {
  if (!isChanged(base, now)) return null;
  return isRepeat(base, now) ? 'REPEAT' : 'NEXT';
}
