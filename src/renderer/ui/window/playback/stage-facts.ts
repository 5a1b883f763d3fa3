import { createStore } from 'zustand/vanilla';
import type { ChannelMap } from '../../../../engine/bus/channel-map';

/** What the live stage tells of its sound, for whoever sets it up. */
export interface StageFacts {
  /** Some outputs open only when the service is over: opening them would interrupt its sound. */
  readonly outputsWaitForNextStart: boolean;
  readonly clickPlays: boolean;
  /** Where songs play; null while they play where everything else does. */
  readonly movedSongs: ChannelMap | null;
  /** Nothing is routed anew under music. */
  readonly songPlaying: boolean;
}

export const NO_STAGE: StageFacts = {
  outputsWaitForNextStart: false,
  clickPlays: false,
  movedSongs: null,
  songPlaying: false,
};

export const stageFacts = createStore<StageFacts>(() => NO_STAGE);
