import { clampLevel } from '../../../shared/values/clamp-level';
import type { GroupLayerPlayer } from '../../players/protocol';
import type { CrossfadeStack } from '../../stack/crossfade-stack';
import type { PersistentLayer } from '../../stack/persistent-layer';
import { isBedChild } from '../group/group-slides';
import { faderOf, type StageState } from '../stage-state';

/**
 * Takes a move of the level slider to whatever it is the level of: the slide on screen, both slides of a crossfade, or a
 * slideshow's bed. The session names the slide that it set the level for, by its occupancy, where it knows it.
 */
export type SetVolume = (level: number, occupancyId?: string | null) => void;

export function createLevelSlider(
  state: StageState,
  stack: Pick<CrossfadeStack, 'setLiveLevel'>,
  layer: PersistentLayer<GroupLayerPlayer>,
): SetVolume {
  const isOnStage = (occupancyId: string) =>
    [state.current, state.incoming].some((staged) => staged?.occupancyId === occupancyId);

  /** The slideshow's slides are silent; but a level set while a crossfade leaves it is the arriving slide's. */
  function movesBed(): boolean {
    const { current, incoming } = state;
    if (!current || !isBedChild(current.slide)) return false;
    return !incoming || (incoming.slide.isGroupChild && incoming.slide.groupId === current.slide.groupId);
  }

  function moveBed() {
    const key = state.current?.slide.groupId;
    if (key && layer.isMounted(key)) layer.player?.setBedLevel(state.level);
  }

  function moveSlides(occupancyId: string | null | undefined) {
    const { current, incoming, level } = state;
    const fader = faderOf(current);
    const fade = incoming?.fade;
    if (fade && !fade.arrivingOwnsLevel && occupancyId === incoming.occupancyId) {
      // The session is through with the crossfade, before this window.
      fade.handToArriving(level, fader?.level() ?? null);
    }
    if (stack.setLiveLevel(level)) return;
    fade?.move(level);
    if (!current || isBedChild(current.slide)) return;
    // A slide that still prepares owns the slider: the leaving one keeps its level, scaled by later moves.
    const own = fade?.arrivingOwnsLevel ? fade.leaving() : level;
    if (own !== null) fader?.setLevel(own);
  }

  return (level, occupancyId) => {
    if (!Number.isFinite(level)) return;
    state.level = clampLevel(level);
    // The session sets a slide's level a moment before it sends the slide: the one on screen keeps its own.
    if (occupancyId && !isOnStage(occupancyId)) return;
    if (movesBed()) moveBed();
    else moveSlides(occupancyId);
  };
}
