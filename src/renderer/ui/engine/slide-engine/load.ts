import type { Log } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { GroupLayerPlayer } from '../players/protocol';
import type { CrossfadeStack } from '../stack/crossfade-stack';
import type { OverlayStage } from '../stack/overlay-stage';
import type { PersistentLayer } from '../stack/persistent-layer';
import type { Crossfades } from './crossfades';
import { type Cut, retire } from './cut';
import { isBedChild } from './group/group-slides';
import type { PlayerReports } from './player-reports';
import { faderOf, type StageState } from './stage-state';
import type { UpcomingPlayers } from './upcoming-players';

/**
 * Cuts to a slide, which is the current one at once; the one before falls silent, and is seen until the new one is ready.
 * Settles when the slide is on screen, or when a later one has taken its place.
 */
export type Load = (slide: PreparedSlide, occupancyId: string) => Promise<void>;

export interface LoadOptions {
  readonly state: StageState;
  readonly stack: CrossfadeStack;
  readonly layer: PersistentLayer<GroupLayerPlayer>;
  readonly overlay: OverlayStage;
  readonly upcoming: UpcomingPlayers;
  readonly reports: PlayerReports;
  readonly crossfades: Crossfades;
  readonly cut: Cut;
  readonly log: Log;
}

export function createLoad(options: LoadOptions): Load {
  const { state, stack, layer, overlay, upcoming, reports, crossfades, cut, log } = options;

  function clearStage(slide: PreparedSlide) {
    if (state.incoming) {
      log.warn('engine.load.cancelled-crossfade', { loading: slide.id, abandoned: state.incoming.slideId });
    }
    // First: a cancelled crossfade brings back the parked group in place of the one that was entered for this slide.
    layer.dropParked('cut');
    crossfades.abandon(slide);
    reports.stopClock();
    if (state.current) retire(state, state.current);
    state.current = null;
  }

  function show(liftBlack: () => void, licence: string | null) {
    const { current } = state;
    const slot = stack.prepareIncoming();
    const fader = faderOf(current);
    if (current) {
      slot.append(current.element);
      fader?.setLevel(isBedChild(current.slide) ? current.slide.volume : state.level);
    }
    cut(fader, liftBlack);
    overlay.showCcli(licence);
    state.loading = null;
    crossfades.releaseHeld();
  }

  return async (slide, occupancyId) => {
    clearStage(slide);
    const loading = { slideId: slide.id };
    const liftBlack = overlay.liftForSlide();
    state.loading = loading;
    try {
      const current = reports.follow(upcoming.take(slide, occupancyId), occupancyId);
      state.current = current;
      await current.ready;
    } catch (failure) {
      if (state.loading !== loading) return;
      show(liftBlack, null);
      throw failure;
    }
    if (state.loading === loading) show(liftBlack, slide.ccliOverlayText);
  };
}
