import type { Backdrop, PreparedSlide } from '../../../shared/playback/prepared-slide';
import { slideWords } from '../../../shared/playback/slide-words';
import { resolveImageFit } from '../../../shared/slides/look/appearance';
import { createPlayerEmitter } from '../emitter';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { drawBackdrop, type PictureSource, STILL } from './backdrop-picture';
import type { BackdropPicture } from './backdrop-video';

/**
 * Draws what the audience sees behind a sound or a song, and leaves all the rest to the player that makes it. The sound
 * never waits for the picture. A picture whose file is still on its way is drawn once that has landed.
 */
export function createAudioBackdropPlayer(context: PlayerContext, sound: SlidePlayer): SlidePlayer {
  const { container, host, eachFrame, log } = context;
  const emitter = createPlayerEmitter();
  let drawn: PreparedSlide | null = null;
  let picture: BackdropPicture | null = null;
  let running = false;
  let shown = false;
  let refused = false;
  let landed = false;

  function draw(slide: PreparedSlide) {
    picture?.remove();
    drawn = slide;
    shown = false;
    refused = false;
    landed = false;
    const source = pictureBehind(slide);
    picture =
      source &&
      drawBackdrop(container, source, {
        host,
        eachFrame,
        log,
        name: 'engine.audio-backdrop',
        facts: { slideId: slide.id },
        onShown(size) {
          shown = true;
          // It can be seen without: should it fail one day, only another landing brings it back.
          landed = false;
          emitter.emit('firstFrame', size);
        },
        onFailed() {
          refused = true;
          drawLanded(slide);
        },
      });
    picture ??= drawArtwork(slide);
    if (running) picture?.play();
  }

  /** In whichever order the refusal and the landing come, one of each draws the picture once more. */
  function drawLanded(slide: PreparedSlide) {
    if (!refused || !landed) return;
    log.event('engine.audio-backdrop.landed', { slideId: slide.id });
    draw(slide);
  }

  /** What is playing, for the operator alone: a page's own style keeps it small. Words have the stage to themselves. */
  function drawArtwork(slide: PreparedSlide): BackdropPicture | null {
    const { id, thumbnailUrl, sharedBackgroundGroup } = slide;
    if (host.role !== 'controller' || !host.operatorArtwork || !thumbnailUrl) return null;
    if (sharedBackgroundGroup || slideWords(slide)) return null;
    const artwork = new Image();
    artwork.className = 'audio-slide-artwork';
    Object.assign(artwork.style, { position: 'absolute', inset: '0', margin: 'auto', objectFit: 'contain' });
    artwork.addEventListener('error', () => log.warn('engine.audio-backdrop.artwork-failed', { slideId: id }));
    artwork.src = thumbnailUrl;
    container.prepend(artwork);
    return { ...STILL, remove: () => artwork.remove() };
  }

  function rest() {
    running = false;
    picture?.pause();
  }

  return {
    ...sound,
    async prepare(slide, given) {
      draw(slide);
      await sound.prepare(slide, given);
    },
    async preload() {
      await Promise.all([sound.preload(), picture?.loaded()]);
    },
    async start(atSec) {
      running = true;
      picture?.play();
      await sound.start(atSec);
    },
    pause() {
      rest();
      sound.pause();
    },
    resume() {
      running = true;
      picture?.play();
      sound.resume();
    },
    stop() {
      rest();
      sound.stop();
    },
    teardown() {
      picture?.remove();
      picture = null;
      drawn = null;
      emitter.clear();
      sound.teardown();
    },
    on(name, listener) {
      const unfollow = [sound.on(name, listener), emitter.on(name, listener)];
      return () => {
        for (const stop of unfollow) stop();
      };
    },
    backdropLanded(fileId) {
      const backdrop = drawn?.audioBackdrop;
      if (!drawn || !backdrop || backdrop.kind === 'color' || backdrop.fileId !== fileId) return;
      if (shown && !refused) return;
      landed = true;
      drawLanded(drawn);
    },
    ...(sound.song && {
      song: {
        ...sound.song,
        applyContent(saved) {
          if (drawn && !sameBackdrop(saved.audioBackdrop, drawn.audioBackdrop)) draw(saved);
          return sound.song?.applyContent(saved) ?? null;
        },
      },
    }),
  };
}

/** Null also for a picture that several slides share: it lies on the layer beneath them. */
function pictureBehind(slide: PreparedSlide): PictureSource | null {
  const { audioBackdrop, sharedBackgroundGroup, backgroundColor, transparentBackground } = slide;
  if (!audioBackdrop) {
    // A pad brings the colour of its bridge here.
    return backgroundColor && !transparentBackground ? { kind: 'color', colour: backgroundColor } : null;
  }
  if (sharedBackgroundGroup) return null;
  switch (audioBackdrop.kind) {
    case 'color':
      return audioBackdrop;
    case 'image':
      return { ...audioBackdrop, fit: resolveImageFit(audioBackdrop.fit, 'cover') };
    case 'video':
      return {
        ...audioBackdrop,
        fit: 'contain',
        poster: slide.thumbnailUrl,
        still: audioBackdrop.thumbnailUrl ?? null,
      };
  }
}

function sameBackdrop(a: Backdrop | null, b: Backdrop | null): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
