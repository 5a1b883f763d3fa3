/*
 * Replaces what is on stage in two steps: the old slide is retired and any crossfade dropped at
 * once, and the cut follows when the new player and its group's background are ready. In between,
 * state.loading marks the load in progress, which holds back crossfades and tells an overtaken
 * load to leave the stage alone.
 */
import type { Log } from '../../shared/log';
import type { PreparedSlide } from '../../shared/playback/prepared-slide';
import type { GroupLayerPlayer } from '../players/protocol';
import type { CrossfadeStack } from '../stack/crossfade-stack';
import type { LiftBlack, OverlayStage } from '../stack/overlay-stage';
import type { PersistentLayer } from '../stack/persistent-layer';
import type { Crossfades } from './crossfades';
import { type Cut, retire } from './cut';
import type { EnteredGroup, GroupBackground } from './group/group-background';
import { isBedChild } from './group/group-slides';
import type { PlayerReports } from './player-reports';
import { faderOf, type StageState } from './stage-state';
import type { Transport } from './transport';
import type { UpcomingPlayers } from './upcoming-players';

/**
 * Cuts to a slide, which is the current one at once; the one before falls silent, and is seen until the new one is ready.
 * The background that either shares with its group changes in the same frame, and its music too.
 * Settles when the slide is on screen, or when a later one has taken its place.
 */
export type Load = (slide: PreparedSlide, occupancyId: string) => Promise<void>;

export interface LoadOptions {
  readonly state: StageState;
  readonly transport: Pick<Transport, 'stopClock'>;
  readonly stack: CrossfadeStack;
  readonly layer: PersistentLayer<GroupLayerPlayer>;
  readonly overlay: OverlayStage;
  readonly upcoming: UpcomingPlayers;
  readonly reports: PlayerReports;
  readonly background: GroupBackground;
  readonly crossfades: Crossfades;
  readonly cut: Cut;
  readonly log: Log;
}

export function createLoad(options: LoadOptions): Load {
  const { state, transport, stack, layer, overlay, upcoming, reports, background, crossfades, cut, log } = options;

  function clearStage(slide: PreparedSlide, group: EnteredGroup | null) {
    if (state.incoming) {
      log.warn('engine.load.cancelled-crossfade', { loading: slide.id, abandoned: state.incoming.slideId });
    }
    // Comes before state.current is emptied, because abandon may settle the backgrounds on the
    // slide it finds there. It also drops a held crossfade, so show releases only one that was
    // asked for during this load.
    crossfades.abandon();
    if (!group || !layer.isMounted(group.key)) layer.awaitCut();
    transport.stopClock();
    if (state.current) retire(state, state.current);
    state.current = null;
  }

  function show(group: EnteredGroup | null, liftBlack: LiftBlack, licence: string | null) {
    const { current } = state;
    const slot = stack.prepareIncoming();
    const fader = faderOf(current);
    if (current) {
      slot.append(current.element);
      fader?.setLevel(isBedChild(current.slide) ? current.slide.volume : state.level);
    }
    cut(fader, liftBlack);
    layer.cutTo(group?.key ?? null);
    overlay.showCcli(licence);
    // While this is set, crossfadeTo holds its requests. The release comes last, so a held
    // crossfade starts from the slide just shown.
    state.loading = null;
    crossfades.releaseHeld();
  }

  return async (slide, occupancyId) => {
    const group = background.take();
    clearStage(slide, group);
    // Compared by identity: if the same slide is loaded twice in a row, both marks carry the same
    // slideId, yet only the later call finds its own.
    const loading = { slideId: slide.id };
    const liftBlack = overlay.liftForSlide();
    state.loading = loading;
    // Runs alongside the player's preparation. mount catches its own failures, so a background
    // that can't be prepared doesn't fail the load.
    const backgroundReady = group?.mount();
    try {
      const current = reports.follow(upcoming.take(slide, occupancyId), occupancyId);
      state.current = current;
      await Promise.all([current.ready, backgroundReady]);
    } catch (failure) {
      // An overtaken load ends quietly even if it failed. Otherwise the cut still takes place, so
      // that the retired slide goes and held crossfades can run, before the caller gets the
      // failure.
      if (state.loading !== loading) return;
      show(group, liftBlack, null);
      throw failure;
    }
    if (state.loading === loading) show(group, liftBlack, slide.ccliOverlayText);
  };
}
