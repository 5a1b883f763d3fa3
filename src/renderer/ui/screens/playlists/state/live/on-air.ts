import type { PlaybackPublicState, SessionDescriptor } from '../../../../../../shared/playback/session-records';
import { sameSongOnAir, songOnAirOf } from '../../../../../../shared/songs/on-air/slide-on-air';
import type { StoreContext } from '../context';
import { isLive, type PlaylistOnAir } from '../state';

/** A playlist that plays, told by the state that both windows are pushed; null for an item played on its own. */
function onAirOf(state: PlaybackPublicState | null): PlaylistOnAir | null {
  if (!state?.playlistId) return null;
  const { playlistId, currentSlideId, currentSlide } = state;
  return { playlistId, currentSlideId, currentGroupId: currentSlide?.isGroupChild ? currentSlide.groupId : null };
}

const onAirOfSession = (session: SessionDescriptor | null): PlaylistOnAir | null =>
  session?.playlistId
    ? {
        playlistId: session.playlistId,
        currentSlideId: session.currentSlideId,
        currentGroupId: session.currentGroupId,
      }
    : null;

/** The session as it was read, or a state that it has pushed since. */
export type AirNews = { readonly session: SessionDescriptor | null } | { readonly state: PlaybackPublicState | null };

/** Takes what is on air now; `moved` hears when that touches the open playlist. Most states bring nothing new. */
export function createOnAir({ data: { getState, setState } }: StoreContext, { moved }: { readonly moved: () => void }) {
  return {
    take(news: AirNews): void {
      const before = getState();
      const onAir = 'state' in news ? onAirOf(news.state) : onAirOfSession(news.session);
      const songOnAir = 'state' in news ? songOnAirOf(news.state) : before.songOnAir;
      const isSamePlace = samePlace(before.onAir, onAir);
      if (isSamePlace && sameSongOnAir(before.songOnAir, songOnAir)) return;
      setState({ onAir, songOnAir, ...(!onAir && { applyInFlight: false }) });
      if (!isSamePlace && (isLive(before) || isLive(getState()))) moved();
    },
  };
}

const samePlace = (a: PlaylistOnAir | null, b: PlaylistOnAir | null): boolean =>
  a?.playlistId === b?.playlistId && a?.currentSlideId === b?.currentSlideId && a?.currentGroupId === b?.currentGroupId;
