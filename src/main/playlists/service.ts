/*
 * Joins the separately built parts of playlist handling into one service object. The settings
 * writer is made first, because the slide additions call it and it is also offered as a member of
 * its own. Every part gets the caller's ports, and three of them also get the order upkeep's
 * reconcile function, so a change in one part leaves the order to the same upkeep as a change in
 * another.
 */
import { type Connectors, createConnectors } from './connectors/connectors';
import { createSlideConversions, type SlideConversions } from './conversions/conversions';
import type { TransitionFactsProvider } from './facts/transition-facts';
import type { OrderUpkeep } from './order/order-upkeep';
import type { PlaylistsGround, SlideKeys, SongsInPlaylists } from './ports';
import type { ReportSlidesChanged } from './reports/slide-changes';
import type { PlaylistRows } from './rows/playlist-rows';
import { createColumnWriter } from './save/write-columns';
import { createSlideAdditions, type SlideAdditions } from './slides/add-slides';
import { createSlidePlaces, type SlidePlaces } from './slides/place-slides';
import { createSlideSettings, type UpdateSlide } from './slides/slide-settings';
import { createWholePlaylists, type WholePlaylists } from './whole-playlists';

/**
 * What the windows do with stored playlists and their slides. An operation stores all that it does or nothing, and fails
 * with the reason in words; whoever follows the slides is told once that is stored.
 */
export interface PlaylistsService extends WholePlaylists, SlideAdditions, SlidePlaces, SlideConversions, Connectors {
  readonly updateSlide: UpdateSlide;
}

export interface PlaylistsServicePorts extends PlaylistsGround {
  readonly rows: PlaylistRows;
  readonly order: OrderUpkeep;
  readonly reportSlidesChanged: ReportSlidesChanged;
  readonly songs: SongsInPlaylists;
  readonly keys: SlideKeys;
  readonly transitionFacts: readonly TransitionFactsProvider[];
  /**
   * Duplicating a playlist calls this with `force` set, once the copy is stored, and doesn't use
   * what it answers.
   */
  readonly validatePlaylist: (playlistId: string, force: boolean) => unknown;
  readonly defaultRightChannelLevel: () => number | null;
}

export function createPlaylistsService(ports: PlaylistsServicePorts): PlaylistsService {
  const { playlists } = ports;
  // Handed on as a bare function: the parts call it without `order` before it, so it must not rely
  // on `this`.
  const { reconcilePlaylistOrder } = ports.order;
  const updateSlide = createSlideSettings(ports);

  // Members are spread flat, so two parts must not use the same member name: the later one would
  // silently replace the earlier.
  return {
    ...createWholePlaylists({ ...ports, reconcilePlaylistOrder }),
    ...createSlideAdditions({ ...ports, reconcilePlaylistOrder, updateSlide }),
    ...createSlidePlaces({ ...ports, reconcilePlaylistOrder }),
    ...createSlideConversions({
      ...ports,
      reconcilePlaylistOrder,
      writeLegacyColumns: createColumnWriter(playlists),
    }),
    ...createConnectors(ports),
    updateSlide,
  };
}
