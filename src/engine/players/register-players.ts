/*
 * Fills a registry with a player factory for each of six kinds of slide, mostly by wrapping one
 * player in another. Those that need the pitch engine get it through closures, because a factory
 * is called with the context and the slide alone. A slideshow gets no factory here, so resolving
 * one throws unless it is registered elsewhere.
 */
import type { PitchEngine } from '../pitch/pitch-engine';
import { createAudioBackdropPlayer } from './backdrop/audio-backdrop-player';
import { withOwnMusic } from './bed/music-player';
import { createAudioPlayer } from './media/audio-player';
import { createVideoSplitTrackPlayer } from './media/media-player';
import { createPadPlayer } from './media/pad-player';
import type { PlayerFactory } from './protocol';
import type { PlayerRegistry } from './registry';
import { createSongPlayer } from './song/song-player';
import { createColourPlayer } from './still/colour-player';
import { createImagePlayer } from './still/image-player';
import { createTextPlayer } from './still/text-player';

/** Gives an engine its players; a window's engines share one pitch engine. */
export function registerDefaultPlayers(registry: PlayerRegistry, pitchEngine: PitchEngine): void {
  const sound = createAudioPlayer({
    pad: (context, slide) => createPadPlayer(context, slide, pitchEngine),
    media: (context, slide) => createVideoSplitTrackPlayer(context, slide, { kind: 'audio', pitchEngine }),
  });

  /** A slide's words lie over its picture, and its music under it. */
  function withMusicAndText(picture: PlayerFactory): PlayerFactory {
    // The music wrapper is made once, at registration; each call of the returned factory then
    // builds a new inner player and puts the text player around it.
    const whole = withOwnMusic(picture);
    return (context, slide) => createTextPlayer(context, whole(context, slide));
  }

  registry.register(
    'video',
    withMusicAndText((context, slide) => createVideoSplitTrackPlayer(context, slide, { kind: 'video', pitchEngine })),
  );
  registry.register(
    'audio',
    withMusicAndText((context, slide) => createAudioBackdropPlayer(context, sound(context, slide))),
  );
  registry.register('image', withMusicAndText(createImagePlayer));
  registry.register('color', withMusicAndText(createColourPlayer));
  // This kind differs from a colour slide only in having a bed and no words, so the same player
  // draws it.
  registry.register('music', withMusicAndText(createColourPlayer));
  // A song goes without the wrapper for music and text.
  registry.register('song', (context, slide) =>
    createAudioBackdropPlayer(context, createSongPlayer(context, slide, pitchEngine)),
  );
}
