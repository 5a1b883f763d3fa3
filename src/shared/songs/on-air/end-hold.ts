import type { PreparedTransition } from '../../playback/prepared-slide';

/**
 * Whether a song may hold on its own pad after its last item. A crossfade or an automatic pad is the song's end already,
 * and two pads never sound in one transition.
 */
export function songEndHoldAllowed(transition: Pick<PreparedTransition, 'type'> | null): boolean {
  return transition?.type !== 'crossfade' && transition?.type !== 'auto_pad';
}
