import type { SlideRecord } from '../../db/slides/slide-reads';
import type { PlaylistsGround } from '../ports';
import { planServiceMusicTitles } from './service-music-titles';
import { planServiceRoles } from './service-roles';

/** Keeps right what depends on a playlist's running order. Every change of its top level ends with it, a pull too. */
export interface OrderUpkeep {
  /** Answers how much it mended. */
  reconcilePlaylistOrder(playlistId: string): OrderRepairs;
  /** Mends slides whose document doesn't fit the file that is here; answers how many. */
  repairSlideShapesOf(playlistId: string): number;
}

export interface OrderRepairs {
  /** Slides moved and roles cleared. */
  readonly repaired: number;
  readonly retitled: number;
  readonly reshaped: number;
}

export interface OrderUpkeepPorts extends Pick<PlaylistsGround, 'playlists' | 'transact' | 'log'> {
  readonly repairSlideShapes: (playlistId: string) => number;
}

export function createOrderUpkeep(ports: OrderUpkeepPorts): OrderUpkeep {
  const { playlists, transact, log } = ports;

  function normaliseServiceRoles(playlistId: string, slides: readonly SlideRecord[]): number {
    const { clear, toStart, toEnd } = planServiceRoles(slides);
    clear.forEach(playlists.clearServiceRole);
    const moved =
      (toStart === null ? 0 : playlists.moveTopLevel(toStart, 0)) +
      (toEnd === null ? 0 : playlists.moveTopLevel(toEnd, slides.length));
    const cleared = clear.length;
    if (moved + cleared > 0) log.event('playlists.service-roles.repaired', { playlistId, moved, cleared });
    return moved + cleared;
  }

  function recomputeServiceMusicTitles(playlistId: string, slides: readonly SlideRecord[]): number {
    const changes = planServiceMusicTitles(slides);
    for (const { slideId, title } of changes) playlists.updateSlideMeta(slideId, { customTitle: title });
    const changed = changes.length;
    if (changed > 0) log.event('playlists.service-music.titles-recomputed', { playlistId, changed });
    return changed;
  }

  function repairSlideShapesOf(playlistId: string): number {
    const slides = transact(() => ports.repairSlideShapes(playlistId));
    if (slides > 0) log.event('playlists.slide-shape.repaired', { playlistId, slides });
    return slides;
  }

  return {
    reconcilePlaylistOrder: (playlistId) =>
      transact(() => {
        const slides = playlists.getSlides(playlistId);
        const repaired = normaliseServiceRoles(playlistId, slides);
        // The titles follow from the places, so those have to be final.
        const inOrder = repaired > 0 ? playlists.getSlides(playlistId) : slides;
        const retitled = recomputeServiceMusicTitles(playlistId, inOrder);
        return { repaired, retitled, reshaped: repairSlideShapesOf(playlistId) };
      }),
    repairSlideShapesOf,
  };
}
