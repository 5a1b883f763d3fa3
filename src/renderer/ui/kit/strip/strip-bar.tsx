/*
 * Shows how far a song has played and turns a press into a second of it. Both go by the same
 * StripPlaces as the blocks above, so fill and press agree with what is drawn there.
 */
import type { PointerEvent, RefObject } from 'react';
import type { SongStripView } from '../../../../shared/songs/strip/drawn/song-strip';
import { useSpell } from '../../window/spelling/spelling';
import { leavingWidth } from './leaving-pads';
import type { StripPlaces } from './strip-places';

/** How far a song has played, under its blocks. A press goes to what is drawn above it. */
export function StripBar({
  view,
  places,
  track,
  onSeek,
}: {
  readonly view: SongStripView;
  readonly places: StripPlaces;
  readonly track: RefObject<HTMLElement | null>;
  readonly onSeek: ((planSec: number) => void) | undefined;
}) {
  const name = useSpell()('Playback progress');
  // For assistive technology only; the fill also counts pads and edges. Shares of 0.25 and 0.75,
  // the first played and the second half played, give 0.625, announced as 63.
  const share = view.blocks.reduce((sum, block) => sum + block.share * block.played, 0);

  function seek({ button, clientX, currentTarget }: PointerEvent<HTMLElement>) {
    // Only the main button seeks; touch and pen contact report 0, too.
    if (button !== 0) return;
    const { left, width } = currentTarget.getBoundingClientRect();
    // The width of leaving pads is read at the press, as it changes while they shrink. A bar
    // without width has no places to press.
    if (width > 0) onSeek?.(places.secondAt(clientX - left, width, leavingWidth(track.current)));
  }

  return (
    <div
      className={`playback-progress-bar qx-seek-bar ${onSeek ? '' : 'disabled'}`.trimEnd()}
      role="progressbar"
      aria-label={name}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      onPointerDown={onSeek && seek}
    >
      <div className="playback-progress-filled" style={{ width: places.played }} />
    </div>
  );
}
