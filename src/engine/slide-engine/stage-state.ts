import type { PreparedSlide } from '../../shared/playback/prepared-slide';
import type { LevelFader } from '../media/level-fader';
import type { CrossfadeLevel } from '../stack/crossfade-level';
import type { BuiltPlayer } from './upcoming-players';

/** What one engine has on its stage; the modules of this folder share it. */
export interface StageState {
  /** The slide on screen, or the one that a load is about to show. */
  current: StagedPlayer | null;
  /** What the crossfade that runs brings in. */
  incoming: IncomingPlayer | null;
  /** Silent already: their pictures lie beneath until the next cut is drawn. */
  leaving: StagedPlayer[];
  /** The load that still prepares its slide; a later one takes its place. */
  loading: { readonly slideId: string } | null;
  /** The level slider, from 0 to 1. */
  level: number;
}

/** A player whose reports are heard, under the occupancy that it was shown for. */
export interface StagedPlayer extends BuiltPlayer {
  /** A Save takes the place of the slide that the player was built for. */
  slide: PreparedSlide;
  readonly slideId: string;
  readonly occupancyId: string;
  /** Nothing that the player says is heard any more. */
  leave(): void;
}

export interface IncomingPlayer extends StagedPlayer {
  readonly fade: CrossfadeLevel;
}

export function createStageState(): StageState {
  return { current: null, incoming: null, leaving: [], loading: null, level: 1 };
}

/** Null without a slide, or for one without sound. */
export function faderOf(staged: StagedPlayer | null): LevelFader | null {
  return staged?.player.levelFader?.() ?? null;
}
