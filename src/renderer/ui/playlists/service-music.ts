import { createStore } from 'zustand/vanilla';
import type { SlideRow } from '../../../shared/playlists/editor/slide-row';
import type { ServiceMusicSelection } from '../../../shared/service-music/selection';

/** What is known of the music before and after a service, as far as slideshows play it. */
export interface ServiceMusicFacts {
  /** What keeps a slideshow's package from playing; a download can mend it when it is queueable. */
  issueOf(slideshow: SlideRow): { readonly text: string; readonly queueable: boolean } | null;
  /** Per cent, while the package is on its way. */
  percentOf(selection: ServiceMusicSelection): number | null;
}

/** The window's own: whoever knows the music puts new facts here at each change. Null while nobody knows. */
export const serviceMusic = createStore<{ readonly facts: ServiceMusicFacts | null }>(() => ({ facts: null }));
