/*
 * Fills the slot with one div in the slide's colour, black if it has none, and leaves time and
 * teardown to the still player.
 */
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createStillPlayer } from './still-player';

/** Shows a colour, or leaves its slideshow's background in sight. */
export function createColourPlayer({ container }: Pick<PlayerContext, 'container'>): SlidePlayer {
  return createStillPlayer('ColourPlayer', ({ transparentBackground, backgroundColor }) => {
    const fill = document.createElement('div');
    fill.className = 'playback-background';
    Object.assign(fill.style, {
      width: '100%',
      height: '100%',
      backgroundColor: transparentBackground ? 'transparent' : backgroundColor || '#000000',
    });
    container.append(fill);
    // An element has its own `remove`, and lacks `loaded`, so preloading settles at once.
    return fill;
  });
}
