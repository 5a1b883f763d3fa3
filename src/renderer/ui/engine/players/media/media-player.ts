/*
 * Drives a slide's media elements, called laps, through one sound path, from preparation to
 * release. Without a loop there is a single lap; with one, the loop controller asks for further
 * laps and promotes each in turn to live, the lap that position, errors and the end are read from.
 * Playing and resting meet in intendedPlaying, which steers the frame callback and tells late
 * answers whether they still matter. Pausing and teardown fade the sound first and touch the
 * elements only afterwards, on one shared timer.
 */
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { createMediaHealthWatchers } from '../../health/media-health';
import { loopFadePlan } from '../../media/loop-plan';
import { isStreamingUrl } from '../../media/media-source';
import { SOFT_EDGE_SEC, softEndMs } from '../../media/ramp-gain';
import { createEachFrame } from '../../stack/each-frame';
import { createPlayerEmitter } from '../emitter';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { isPadSlide } from './audio-player';
import { createLoopController, type Lap } from './loop-controller';
import {
  answerOf,
  createMediaElement,
  isBuffering,
  type MediaElementKind,
  readyToPlay,
  refusedPlay,
  releaseMediaElement,
} from './media-element';
import { createSoundPath, type SoundPathOptions } from './sound-path';

/** Plays a video or sound file: from its start time to its end time, once or lap after lap. */
export function createVideoSplitTrackPlayer(
  context: PlayerContext,
  slide: PreparedSlide,
  { kind, ...options }: SoundPathOptions & { readonly kind: MediaElementKind },
): SlidePlayer {
  const { container, host, log, audioContext } = context;
  const emitter = createPlayerEmitter();
  const health = createMediaHealthWatchers();
  const eachFrame = createEachFrame(window);
  const sound = createSoundPath(slide, context, options, eachFrame);
  const streams = isStreamingUrl(slide.mediaUrl);
  const isPad = isPadSlide(slide);
  const tornDown = new AbortController();
  const laps: Lap[] = [];

  // createLap uses laps, sound, health and tornDown, so these must be initialised above. Its
  // listeners read loop only once an event fires, which is after loop is set.
  let live = createLap(1);
  let loopArmed = true;
  let intendedPlaying = false;
  let endedEmitted = false;
  let buffering = false;
  let stopFrames: (() => void) | null = null;
  let silencing: ReturnType<typeof setTimeout>;

  const loop =
    slide.loop && !host.staticPreview
      ? createLoopController(
          {
            live: () => live,
            createLap: () => createLap(0),
            promote(lap) {
              live = lap;
              // This lap's metadata and error events were dropped while it wasn't live, so both
              // are made up for here.
              announcePicture(lap);
              if (lap.element.error) tellError();
            },
            play: ({ element }) => void play(element),
            isArmed: () => loopArmed,
            intendedPlaying: () => intendedPlaying,
            log,
          },
          { ...slide, fadeSecOf: (lapSec) => loopFadePlan(lapSec, slide.loopCrossfade) },
        )
      : null;

  function createLap(share: 0 | 1): Lap {
    // A static preview never plays, so the thumbnail stands in for the picture.
    const element = createMediaElement(kind, slide, host.staticPreview ? slide.thumbnailUrl : null);
    element.style.opacity = String(share);
    const lap = { element, sound: sound.addElement(element, share) };
    laps.push(lap);
    health.watch({ element, role: isPad ? 'pad' : 'slide', log, meta: () => ({ slideId: slide.id, kind }) });
    listen(lap);
    return lap;
  }

  function listen(lap: Lap) {
    const { element } = lap;
    function on(names: readonly string[], hear: () => void) {
      for (const name of names) {
        // Liveness is checked when the event fires, not when listening starts, so a promoted lap
        // is heard without new listeners and the one it replaced falls silent.
        element.addEventListener(name, () => lap === live && hear(), { signal: tornDown.signal });
      }
    }
    on(['ended'], () => (loop && loopArmed ? loop.onEnded() : finish()));
    on(['error'], tellError);
    on(['loadedmetadata'], () => announcePicture(lap));
    on(['waiting', 'stalled', 'canplay', 'playing'], tellBuffering);
  }

  function tellError() {
    emitter.emit('error', `This ${isPad ? 'pad' : 'media'} could not be played.`);
  }

  function tellBuffering() {
    // Several events may report the same state; only a change passes, so listeners get true and
    // false in turn.
    if (!streams || buffering === isBuffering(live.element)) return;
    buffering = !buffering;
    emitter.emit('stalled', buffering);
  }

  function announcePicture({ element }: Lap) {
    if (!(element instanceof HTMLVideoElement)) return;
    emitter.emit('firstFrame', { width: element.videoWidth, height: element.videoHeight });
  }

  function isAtEnd() {
    const { ended, currentTime } = live.element;
    return ended || (slide.endTime !== null && currentTime >= slide.endTime);
  }

  // An end time inside the file fires no event, so it is looked for each frame: with endTime 12.5,
  // the first frame at or past 12.5 finishes. While the loop is armed, the end is the
  // controller's. Returning false stops the frames.
  function onFrame(elapsedMs: number) {
    loop?.onFrame(elapsedMs);
    if (!(loop && loopArmed) && isAtEnd()) finish();
    return intendedPlaying;
  }

  /** Settles once the media plays, or won't. */
  async function run() {
    intendedPlaying = true;
    // A resume during the fade-out must call off the pause still waiting, or the element would
    // stop after it was asked to play.
    clearTimeout(silencing);
    if (host.staticPreview) return;
    // A file's own beginning sounds as recorded; anywhere else the sound would begin with a click.
    if (live.element.currentTime === 0) sound.fade(1, 0);
    // Running twice without a rest between keeps the one frame callback.
    stopFrames ??= eachFrame(onFrame);
    loop?.onResume();
    // An element asked to play at its end begins again.
    if (!isAtEnd()) await play(live.element);
    // A pause may have come while play was awaited; fading in then would undo its fade-out.
    if (intendedPlaying) sound.fade(1, SOFT_EDGE_SEC, audioContext.baseLatency);
  }

  async function play(element: HTMLMediaElement): Promise<void> {
    const refusal = await refusedPlay(element);
    // Pausing can itself make a pending play fail, and that is no refusal worth a warning.
    if (!refusal || !intendedPlaying) return;
    // Browsers may refuse sound before a user gesture but allow muted playback. The muted check
    // limits this to one retry.
    if (refusal.name === 'NotAllowedError' && !element.muted) {
      element.muted = true;
      await play(element);
      return;
    }
    log.warn('engine.media.autoplay-refused', { slideId: slide.id, reason: refusal.message });
  }

  /** The sound goes first: an element that stops in mid-sound clicks. */
  function rest(silent: () => void) {
    intendedPlaying = false;
    stopFrames?.();
    stopFrames = null;
    loop?.onPause();
    sound.fade(0, SOFT_EDGE_SEC);
    clearTimeout(silencing);
    // A later rest replaces the waiting callback, so a teardown soon after a pause releases the
    // elements instead of just pausing them.
    silencing = setTimeout(silent, softEndMs(audioContext));
  }

  function pause() {
    rest(() => {
      // In mid-seam two laps may be playing, so pausing the live one isn't enough.
      for (const { element } of laps) element.pause();
    });
  }

  function finish() {
    pause();
    // The ended event and the frame check can both find the same end; the first one tells it,
    // until a start or seek resets the flag.
    if (endedEmitted) return;
    endedEmitted = true;
    emitter.emit('ended');
  }

  function moveTo(sec: number) {
    loop?.onSeek();
    // Read after onSeek, so the position goes to whichever lap is live by then.
    live.element.currentTime = sec;
    endedEmitted = false;
  }

  return {
    async prepare() {
      container.append(live.element);
      if (slide.startTime > 0) live.element.currentTime = slide.startTime;
      tellBuffering();
      await sound.prepare();
    },
    preload: () => readyToPlay(live.element),
    // Without a position, playback goes on from where the element stands, such as the start time
    // set by prepare.
    async start(atSec) {
      endedEmitted = false;
      if (atSec !== undefined) moveTo(atSec);
      await Promise.race([run(), answerOf(live.element)]);
    },
    pause,
    resume: () => void run(),
    async seek(toSec) {
      moveTo(toSec);
    },
    // Fades here, in run and in rest share one gain, so a new fade takes over from the one under
    // way. The operator's level is kept apart from it.
    fadeIn: (seconds) => sound.fade(1, seconds),
    fadeOut: (seconds, delaySec) => sound.fade(0, seconds, delaySec),
    stop: pause,
    teardown() {
      if (tornDown.signal.aborted) return;
      // Ends listening before the sources are taken away, so that unloading them isn't told as an
      // error.
      tornDown.abort();
      loop?.close();
      health.detachAll();
      emitter.clear();
      // The slot is free at once, while the sound takes its moment to end.
      for (const { element } of laps) {
        element.style.display = 'none';
        // The element stays in the document because browsers pause media that is removed from it,
        // which would cut off the fade.
        document.body.append(element);
      }
      rest(() => {
        for (const { element } of laps) releaseMediaElement(element);
        sound.close();
      });
    },
    // The duration is NaN until metadata arrives, and is then given as infinite, like that of a
    // live stream.
    time() {
      const { currentTime, duration } = live.element;
      return {
        kind: 'media',
        currentSec: currentTime,
        durationSec: Number.isFinite(duration) ? duration : Number.POSITIVE_INFINITY,
      };
    },
    on: emitter.on,
    levelFader: () => sound.fader,
    setPlacement: sound.setPlacement,
    setSplitTrackVolumes: sound.setSplitTrackVolumes,
    applyLiveKeyTempo: sound.setKeyTempo,
    setPlaybackRate: sound.setRate,
    setRateTrim: sound.setRateTrim,
    // Takes effect at the next end: once disarmed, the current lap plays out and the slide
    // finishes instead of starting over.
    setLoopArmed(armed) {
      loopArmed = armed;
    },
    describeFailure() {
      const { error, networkState, readyState } = live.element;
      // Never the address: one that streams may hold a key to the media.
      return {
        mediaErrorCode: error?.code ?? null,
        mediaErrorMessage: error?.message ?? null,
        networkState,
        readyState,
      };
    },
  };
}
