import type { WindowRole } from '../../shared/ipc/define';
import type { SongOrderReport } from '../../shared/ipc/playback-reports';
import type { PlaybackPublicState } from '../../shared/playback/session-records';
import type { DecidedOrder, SongUpNow } from '../slide-engine/operator/song-up-now';
import type { Subscriptions } from './subscriptions';

/**
 * Takes the operator's song actions to the song on screen. Only the window that sounds the song knows which section
 * plays, so it alone decides what a tap does, and tells the session the order that it then plays.
 */
export function bindSongPushes(
  { on }: Subscriptions<WindowRole>,
  song: SongUpNow,
  { decides, reportOrder }: { readonly decides: boolean; reportOrder(report: SongOrderReport): void },
): void {
  function report(decided: DecidedOrder | null) {
    if (decided) reportOrder({ ...decided.order, occupancyId: decided.occupancyId });
  }

  if (decides) {
    on('playback:song-strip-tap', ({ itemId }) => report(song.tapStrip(itemId)));
    on('playback:song-pad-tap', () => report(song.tapPad()));
    on('playback:song-pad-release', song.releasePad);
  }
  on('playback:song-content', ({ slide }) => {
    const order = song.applyContent(slide);
    if (decides) report(order);
  });
  on('playback:song-mixes', ({ packageFileId, mixes }) => song.takeMixes(packageFileId, mixes));
  on('playback:song-pad-landed', ({ slideId, padUrl }) => song.takePad(slideId, padUrl));
  on('playback:song-own-order', ({ slideId, order }) => song.setOrder(slideId, order));
  on('playback:song-mix-taken', ({ slideId, live, capo }) => song.setLive(slideId, live, capo, { eased: true }));
}

/**
 * Tells the song on screen what the session holds of it. The order and the pad come from the taps that the sounding window
 * decided: told back to it, an earlier one would undo the latest.
 */
export function tellSong(song: SongUpNow, state: PlaybackPublicState, { withTaps }: { withTaps: boolean }): void {
  const { currentSlide: slide, songOrder, songPad } = state;
  if (!slide) return;
  if (withTaps && songOrder) song.setOrder(slide.id, songOrder);
  if (withTaps && songPad) song.setPad(slide.id, songPad);
  if (!slide.song) return;
  song.setLive(slide.id, state.songLive, state.songCapo);
  song.setCountIn(state.songCountIn);
}
