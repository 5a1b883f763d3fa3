import { slideTimingInput } from '../../../../../shared/playlists/editor/row-timing';
import { isSlideshow, runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { slideshowDuration } from '../../../../../shared/playlists/editor/slideshow-length';
import { slideshowConfig } from '../../../../../shared/slides/slideshow/healed-settings';
import { resolve } from '../../../../../shared/timing/slide-timing';
import { durationWords } from '../../../../../shared/words/duration-words';

/** How long a playlist plays. */
export interface PlaylistTotal {
  /** Whole seconds, as the label counts them. */
  readonly seconds: number;
  /** "48m 10s + loops/pauses" where some of it lasts until the operator goes on. */
  readonly label: string;
}

export function playlistTotal(rows: readonly SlideRow[]): PlaylistTotal {
  const { cards, childrenOf } = runningOrder(rows);
  let total = 0;
  let isOpen = false;
  for (const card of cards) {
    const { seconds, indeterminate } = isSlideshow(card)
      ? slideshowDuration(slideshowConfig(card), childrenOf(card.id))
      : resolve(slideTimingInput(card), 'playlistTotalStep');
    total += seconds;
    isOpen ||= indeterminate || card.transition?.type === 'pause_until_advanced';
  }
  return { seconds: Math.floor(total), label: `${durationWords(total)}${isOpen ? ' + loops/pauses' : ''}` };
}

/** A playlist's length in the list: "1h 5m", "5m 30s", "45s", and nothing where none is known. */
export function formatDurationShort(seconds: number | null): string {
  if (!seconds || seconds < 0) return '';
  const whole = Math.floor(seconds);
  const minutes = Math.floor(whole / 60);
  if (minutes >= 60) return `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
  return minutes > 0 ? `${minutes}m ${whole % 60}s` : `${whole}s`;
}
