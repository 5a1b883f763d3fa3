import { createStore } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { SlideRow } from '../../../../shared/playlists/editor/slide-row';
import { type ServiceMusicSelection, SOURCE_POOL } from '../../../../shared/service-music/selection';
import { healBed, type SlideshowBed } from '../../../../shared/slides/slideshow/healed-settings';
import { clampLevel } from '../../../../shared/values/clamp-level';
import { numberOrNull } from '../../../../shared/values/json';

/** What is known of the music before and after a service, as far as slideshows play it. */
export interface ServiceMusicFacts {
  /** What keeps a slideshow's package from playing; a download can mend it when it is queueable. */
  issueOf(slideshow: SlideRow): { readonly text: string; readonly queueable: boolean } | null;
  /** Per cent, while the package is on its way. */
  percentOf(selection: ServiceMusicSelection): number | null;
  download(selection: ServiceMusicSelection): Promise<void>;
}

/** The window's own: whoever knows the music puts new facts here at each change. Null while nobody knows. */
export const serviceMusic = createStore<{ readonly facts: ServiceMusicFacts | null }>(() => ({ facts: null }));

/** The level that the operator has set for music before and after services, from 0 to 1; null while they haven't. */
export async function serviceMusicLevel(settings: Pick<CorvaneAPI['store'], 'get'>): Promise<number | null> {
  const percent = numberOrNull(await settings.get('audio.defaultServiceMusicLevel').catch(() => null));
  return percent === null ? null : clampLevel(percent / 100);
}

/** A package as the music under a slideshow. */
export const serviceMusicBed = async (
  settings: Pick<CorvaneAPI['store'], 'get'>,
  pool: ServiceMusicSelection,
): Promise<SlideshowBed> => healBed({ source: SOURCE_POOL, pool, volume: await serviceMusicLevel(settings) });
