import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import { attempt } from '../../../../../../shared/values/attempt';
import { displayTitleOf, isStill } from '../../facts/slide-facts';
import { goOn } from '../keys';
import type { PlaybackStore } from '../playback-store';
import { isSessionActive } from '../selectors';

const ARTWORK_SIZES = ['96x96', '192x192', '512x512'];
const POSITION_EVERY_MS = 1000;

/**
 * Gives the system's media keys to the service, and tells the system what plays. Nothing of it may ever disturb the service.
 * Answers what takes both back.
 */
export function bindMediaSession(
  store: PlaybackStore,
  { brand, session = navigator.mediaSession, now = Date.now }: MediaSessionPorts,
): () => void {
  const whileLive = (act: () => void) => () => isSessionActive(store.getState()) && act();
  const keys: Readonly<Partial<Record<MediaSessionAction, () => void>>> = {
    play: whileLive(store.togglePlayPause),
    pause: whileLive(store.togglePlayPause),
    nexttrack: whileLive(() => goOn(store)),
    previoustrack: whileLive(store.previous),
  };
  let told = '';
  let positionMs = 0;

  function rest(): void {
    told = '';
    session.metadata = null;
    session.playbackState = 'none';
  }

  function tell(): void {
    const { snapshot, currentSlide: slide, playlist, elapsedSec } = store.getState();
    if (!snapshot) {
      if (session.playbackState !== 'none') rest();
      return;
    }
    // The browser passes each word on to the system, also one that it has been told before.
    const playbackState = snapshot.isPlaying ? 'playing' : 'paused';
    if (session.playbackState !== playbackState) session.playbackState = playbackState;
    if (!slide) return;
    tellTitle(slide, playlist?.title ?? '');
    if (!isStill(slide)) tellPosition(elapsedSec, snapshot.slideDurationSec);
  }

  function tellTitle(slide: PreparedSlide, album: string): void {
    const key = `${slide.id} ${album}`;
    if (key === told) return;
    told = key;
    const title = [album, displayTitleOf(slide)].filter(Boolean).join(' · ');
    const src = slide.thumbnailUrl;
    // The browser refuses to read a file of this computer for the system, and complains each time.
    const artwork = src && !/^(file|qxmedia):/i.test(src) ? ARTWORK_SIZES.map((sizes) => ({ src, sizes })) : [];
    session.metadata = attempt(() => new MediaMetadata({ title, artist: brand, album, artwork }), null);
  }

  function tellPosition(elapsedSec: number, duration: number): void {
    if (!Number.isFinite(duration) || duration <= 0 || now() - positionMs < POSITION_EVERY_MS) return;
    positionMs = now();
    const position = Math.min(duration, Math.max(0, elapsedSec));
    attempt(() => session.setPositionState({ duration, position, playbackRate: 1 }), undefined);
  }

  for (const [key, handler] of Object.entries(keys)) session.setActionHandler(key as MediaSessionAction, handler);
  tell();
  const stop = store.subscribe(tell);
  return () => {
    stop();
    for (const key of Object.keys(keys)) session.setActionHandler(key as MediaSessionAction, null);
    rest();
  };
}

export interface MediaSessionPorts {
  readonly brand: string;
  readonly session?: MediaSession;
  readonly now?: () => number;
}
