/** The feeds of service music and pads. */
export interface ServiceMusicEvents {
  'service-music.feed.launch-load-failed': { reason: string };
  'service-music.feed.load-failed': { reason: string };
  'auto-pad.stock-feed.unavailable': { error: string };
}
