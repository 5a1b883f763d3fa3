/*
 * Plays one slide's file through a live media element and, when the slide loops, a second one that
 * takes turns with it. prepare() places the element, start() and resume lead to run(), which plays
 * it and opens the sound, and pause, finish and teardown go through rest(), which closes the sound
 * again. `live`, `intendedPlaying` and `seekingTo` are shared state that may change during an
 * await, so they are read again before the sound is opened. A pause and a seek during play wait
 * for the sound to fade before they touch the element.
 */
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { watchMediaHealth } from '../../health/media-health';
import { crossTo, fadeLeadSec, fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import { loopFadePlan } from '../../media/loop-plan';
import { isStreamingUrl } from '../../media/media-source';
import type { PitchEngine } from '../../pitch/pitch-engine';
import { createPlayerEmitter } from '../emitter';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { isPadSlide } from './audio-player';
import { createLoopController, type Lap } from './loop-controller';
import { answerOf, hasPicture, isBuffering, loadMedia, readyToPlay, refusedPlay } from './media-element';
import { createSecondTries } from './second-tries';
import { createSlideSound } from './slide-sound';
import { type MediaElementKind, releaseMediaElement, takeSoundingElement } from './sounding-elements';

/** Plays a video or sound file: from its start time to its end time, once or lap after lap. */
export function createVideoSplitTrackPlayer(
  context: PlayerContext,
  slide: PreparedSlide,
  { kind, pitchEngine }: { readonly kind: MediaElementKind; readonly pitchEngine: PitchEngine },
): SlidePlayer {
  const { container, host, log, audioContext, eachFrame } = context;
  const emitter = createPlayerEmitter();
  const sound = createSlideSound(slide, context, pitchEngine);
  const streams = isStreamingUrl(slide.mediaUrl);
  const isPad = isPadSlide(slide);
  // An empty trim has no lap in it: the whole file is one.
  const endTime = slide.loop && slide.endTime !== null && slide.endTime <= slide.startTime ? null : slide.endTime;
  const tornDown = new AbortController();
  const laps: Lap[] = [];
  const secondTries = createSecondTries();

  // Has to come after `sound`, `tornDown` and `laps`, which createLap() uses at once. Its
  // listeners read `live` only when an event fires, by which time it is set.
  let live = createLap(1);
  let loopArmed = true;
  let intendedPlaying = false;
  let endedEmitted = false;
  let buffering = false;
  let stopFrames: (() => void) | null = null;
  let inKey: Promise<void> | null = null;
  let tryingAgain: ReturnType<typeof setTimeout>;
  /** Where the media goes as soon as it is silent. */
  let seekingTo: number | null = null;

  const loop =
    slide.loop && !host.staticPreview
      ? createLoopController(
          {
            live: () => live,
            createLap: () => createLap(0),
            // While the lap was resting, listen() passed over its events. What they would have
            // told is caught up on here: its picture, its buffering and a failure.
            promote(lap) {
              live = lap;
              announcePicture(lap);
              tellBuffering();
              if (lap.element.error) fail();
            },
            play: ({ element }) => void play(element),
            isArmed: () => loopArmed,
            intendedPlaying: () => intendedPlaying,
            soundLeadSec: fadeLeadSec(audioContext),
            log,
          },
          { ...slide, endTime, fadeSecOf: (lapSec) => loopFadePlan(lapSec, slide.loopCrossfade) },
        )
      : null;

  // The share is both opacity and gain: 1 for the first lap, 0 for one that waits for its seam.
  function createLap(share: 0 | 1): Lap {
    const element = host.muted ? document.createElement(kind) : takeSoundingElement(audioContext, kind);
    element.muted = host.muted;
    loadMedia(element, slide, host.staticPreview ? slide.thumbnailUrl : null);
    element.style.opacity = String(share);
    const own = sound.addElement(element, share);
    const cross = slide.loopBlend === 'equal-power' ? crossTo : fadeTo;
    const lap: Lap = {
      element,
      setShare: (next) => fadeTo(audioContext, own, next, SOFT_EDGE_SEC),
      crossTo: (next, seconds) => cross(audioContext, own, next, seconds),
    };
    laps.push(lap);
    const meta = () => ({ slideId: slide.id, kind });
    watchMediaHealth({ element, role: isPad ? 'pad' : 'slide', log, until: tornDown.signal, meta });
    listen(lap);
    return lap;
  }

  function listen(lap: Lap) {
    const { element } = lap;
    function on(names: readonly string[], hear: () => void) {
      for (const name of names) {
        // Compared when the event fires, not when the listener is added, so a promotion hands the
        // events over without any listener being moved.
        element.addEventListener(name, () => lap === live && hear(), { signal: tornDown.signal });
      }
    }
    on(['ended'], () => {
      if (!isAtEnd()) return;
      if (loop && loopArmed) loop.onEnded();
      else finish();
    });
    on(['error'], fail);
    on(['loadedmetadata'], () => {
      announcePicture(lap);
      if (kind === 'video' && !hasPicture(element)) emitter.emit('error', "This video's picture could not be played.");
    });
    on(['waiting', 'stalled', 'canplay', 'playing'], tellBuffering);
  }

  function fail() {
    const { element } = live;
    clearTimeout(tryingAgain);
    // Its server may keep the sound out of the graph: the picture is seen all the same.
    if (streams && element.crossOrigin !== null && element.readyState === HTMLMediaElement.HAVE_NOTHING) {
      // Can't go round in circles: a further failure finds crossOrigin null and goes on to the
      // error below.
      element.crossOrigin = null;
      void loadAgain(live);
      return;
    }
    const waitMs = streams ? null : secondTries.afterFailure(element);
    if (waitMs === null) emitter.emit('error', `This ${isPad ? 'pad' : 'media'} could not be played.`);
    else tryingAgain = setTimeout(() => void loadAgain(live), waitMs);
  }

  /** From the second at which it failed. */
  async function loadAgain({ element }: Lap) {
    // Read before load(), which sets the position back to 0. Set again afterwards, it is kept by
    // the element until the metadata is there.
    const { currentTime } = element;
    sound.end(() => undefined);
    element.load();
    element.currentTime = currentTime;
    if (!intendedPlaying) return;
    await play(element);
    if (intendedPlaying && !element.error) sound.begin();
  }

  function tellBuffering() {
    // Tells changes only, so true and false alternate. A stream that has no data yet in prepare()
    // is told as stalled right there.
    if (!streams || buffering === isBuffering(live.element)) return;
    buffering = !buffering;
    emitter.emit('stalled', buffering);
  }

  function announcePicture({ element }: Lap) {
    if (hasPicture(element)) emitter.emit('firstFrame', { width: element.videoWidth, height: element.videoHeight });
  }

  function isAtEnd() {
    // Media that is about to be moved plays on from there, though it may run out until then.
    if (seekingTo !== null) return false;
    const { ended, currentTime } = live.element;
    return ended || (endTime !== null && currentTime >= endTime);
  }

  function onFrame(elapsedMs: number) {
    loop?.onFrame(elapsedMs);
    // An armed loop deals with the end itself. Otherwise the end time is caught here, as the
    // element's own ended event comes only at the end of the file.
    if (!(loop && loopArmed) && isAtEnd()) finish();
    return intendedPlaying;
  }

  /** Settles once the media plays, or won't. */
  async function run() {
    if (host.staticPreview) return;
    // A seek that still waits for silence is carried out now, so that the position read below is
    // the new one.
    void endSeek();
    intendedPlaying = true;
    // Otherwise a pause that is still fading would stop the elements just after they were resumed.
    sound.callOffEnd();
    // Measured against the file, not the trim: a slide that starts at 3 s begins in mid-sound and
    // needs the soft edge. Read before play() moves it.
    const isAtStart = live.element.currentTime === 0;
    // A pad has no beginning of its own: its file sounds in full from the first sample.
    if (isAtStart && !isPad) sound.beginAtOnce();
    stopFrames ??= eachFrame(onFrame);
    loop?.onResume();
    // An element asked to play at its end begins again.
    if (!isAtEnd()) await play(live.element);
    // A pause may have come while the element was starting; the sound must then stay shut.
    if (!intendedPlaying) return;
    if (isAtStart && isPad) sound.takeOver();
    else sound.begin();
  }

  async function play(element: HTMLMediaElement): Promise<void> {
    const refusal = await refusedPlay(element);
    if (!refusal || !intendedPlaying) return;
    // Without leave to sound, the element plays on muted. The second call finds it muted, so there
    // is no third.
    if (refusal.name === 'NotAllowedError' && !element.muted) {
      element.muted = true;
      await play(element);
      return;
    }
    if (isPad) log.warn('engine.pad.play-rejected', { slideId: slide.id, reason: refusal.name });
    else log.warn('engine.media.autoplay-refused', { slideId: slide.id, reason: refusal.message });
  }

  function rest(silent: () => void) {
    // Cleared first: endSeek() then moves the media without playing it, and a run() or loadAgain()
    // that is still waiting won't open the sound.
    intendedPlaying = false;
    void endSeek();
    stopFrames?.();
    stopFrames = null;
    loop?.onPause();
    sound.end(silent);
  }

  function pause() {
    rest(() => {
      // Not the live lap alone, since in a crossfade two are playing.
      for (const { element } of laps) element.pause();
    });
  }

  function finish() {
    pause();
    // The frames and the ended event can both find the same end. It is told once, until start() or
    // moveTo() clears the flag.
    if (endedEmitted) return;
    endedEmitted = true;
    emitter.emit('ended');
  }

  function moveTo(sec: number) {
    // Comes before the move, as it puts the other lap to rest and gives the live one its full
    // share.
    loop?.onSeek();
    seekingTo = null;
    live.element.currentTime = sec;
    endedEmitted = false;
  }

  async function endSeek() {
    if (seekingTo === null) return;
    moveTo(seekingTo);
    if (intendedPlaying && !isAtEnd()) void play(live.element);
    await answerOf(live.element, 'seeked');
    // If another seek came in while this one settled, `seekingTo` is set again, and that seek
    // opens the sound when it is done.
    if (intendedPlaying && seekingTo === null) sound.beginElsewhere();
  }

  return {
    async prepare() {
      container.append(live.element);
      if (slide.startTime > 0) live.element.currentTime = slide.startTime;
      tellBuffering();
      inKey = sound.prepare();
    },
    async preload() {
      await Promise.all([readyToPlay(live.element), inKey]);
    },
    async start(atSec) {
      endedEmitted = false;
      if (atSec !== undefined) moveTo(atSec);
      // With no event names, answerOf() settles on a failure or after its time limit, so a play()
      // that never answers can't hold up start().
      await Promise.race([run(), answerOf(live.element)]);
    },
    pause,
    resume: () => void run(),
    async seek(toSec) {
      // Seeks to 30, 40 and 50 within one fade only replace the target: the first has begun the
      // fade, and the media moves once, to 50.
      const isUnderWay = seekingTo !== null;
      seekingTo = toSec;
      if (!intendedPlaying) void endSeek();
      else if (!isUnderWay) sound.end(endSeek);
    },
    stop: pause,
    teardown() {
      if (tornDown.signal.aborted) return;
      tornDown.abort();
      clearTimeout(tryingAgain);
      loop?.close();
      emitter.clear();
      // The slot is free at once, while the sound takes its moment to end.
      for (const { element } of laps) {
        // Browsers pause a media element that leaves the document. Hidden in the body, it plays on
        // until the fade is over, and is released only then.
        element.style.display = 'none';
        document.body.append(element);
      }
      rest(() => {
        for (const { element } of laps) releaseMediaElement(element);
        sound.close();
      });
    },
    time() {
      // During a seek the target is answered, so the time doesn't jump back while the sound fades.
      // The duration is the whole file's, whatever the trim, and infinite while unknown.
      const { currentTime, duration } = live.element;
      return {
        kind: 'media',
        currentSec: seekingTo ?? currentTime,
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
    setLoopArmed(armed) {
      // Stops nothing at once: when disarmed, the live lap plays to its end, and the slide
      // finishes there.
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
