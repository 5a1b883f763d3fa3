/** The feeds of service music and pads. */
export type ServiceMusicEvent =
  'service-music.feed.launch-load-failed' | 'service-music.feed.load-failed' | 'auto-pad.stock-feed.unavailable';
