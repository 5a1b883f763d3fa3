import { ownMember } from '../../values/json';
import { AS_RECORDED } from '../slide/simple-controls';
import type { SlotChannel } from '../slide/song-slot';

/**
 * An arrangement's mixer, with a channel for a group by its id and for a stem by its file. A channel that it leaves
 * out, or a part of one, is as recorded.
 */
export interface ArrangementMix {
  readonly groups?: ChannelMixes;
  readonly stems?: ChannelMixes;
  readonly master?: number;
  /** Absent until the Full mixer switch is first used. */
  readonly fullMixer?: boolean;
}

export type ChannelMixes = Readonly<Record<string, Partial<SlotChannel>>>;

/** Two levels no further apart than this are the same level. */
const LEVEL_TOLERANCE = 0.001;

export function levelsDiffer(a: number, b: number): boolean {
  return Math.abs(a - b) > LEVEL_TOLERANCE;
}

/** A channel with every part of it. */
export function channelOf(channels: ChannelMixes | undefined, id: string): SlotChannel {
  return { ...AS_RECORDED, ...(channels && ownMember(channels, id)) };
}
