import { createRecordingLog } from '../../../../shared/testing/recording-log';
import type { PlayerContext, SlidePlayer } from '../../protocol';

export { preparedSlide } from '../../../../shared/testing/prepared-slide';
export { default as faces } from '../../../slide-faces.css?inline';
export { ensureStyles } from '../../../stack/stage-styles';
export { createColourPlayer } from '../colour-player';
export { createImagePlayer } from '../image-player';
export { createTextOverlayElement } from '../text-overlay';
export { createTextPlayer } from '../text-player';

/** A slot of the given size in the page's corner, and what still players need beside it. */
export function createSlot(width: number, height: number) {
  const container = document.createElement('div');
  Object.assign(container.style, {
    position: 'absolute',
    inset: '0 auto auto 0',
    width: `${width}px`,
    height: `${height}px`,
  });
  document.body.append(container);
  const log = createRecordingLog();
  // Still players play nothing: the rest of a context is never read.
  return { container, log, context: { container, log } as unknown as PlayerContext };
}

export function eventsOf(player: SlidePlayer) {
  const events: unknown[] = [];
  player.on('firstFrame', (size) => events.push(size));
  player.on('error', (message) => events.push(message));
  return events;
}

/** A drawing of the given size. */
export function pictureOf(width: number, height: number): string {
  return `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`)}`;
}

export const photoOf = (width: number, height: number): string =>
  Object.assign(document.createElement('canvas'), { width, height }).toDataURL('image/jpeg');

/** Left, top, width and height. */
export function placeOf(element: Element | null): number[] {
  const { left, top, width, height } = element?.getBoundingClientRect() ?? new DOMRect();
  return [left, top, width, height];
}
