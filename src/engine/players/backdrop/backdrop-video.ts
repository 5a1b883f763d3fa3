import { type Log, silentLog } from '../../../shared/log';
import type { BackdropFacts } from '../../../shared/log/playback/engine';
import type { ImageFit } from '../../../shared/slides/look/appearance';
import { watchMediaHealth } from '../../health/media-health';
import { createLoopController, type Lap } from '../media/loop-controller';
import { hasPicture, loadMedia, readyToPlay, refusedPlay } from '../media/media-element';
import { createSecondTries } from '../media/second-tries';
import { releaseMediaElement } from '../media/sounding-elements';
import type { PlayerContext, PlayerEvents } from '../protocol';

/** What lies behind sound, or behind a slideshow's slides. It is decoration: nothing waits for it or fails with it. */
export interface BackdropPicture {
  /** Settles once it can be seen, or has failed. */
  loaded(): Promise<void>;
  /** Only a video moves. */
  play(): void;
  pause(): void;
  remove(): void;
}

/** Whose picture it is, and who hears of it. */
export interface BackdropOwner extends Pick<PlayerContext, 'host' | 'eachFrame'> {
  readonly log: Log;
  /** Begins the names of its log lines. */
  readonly name: 'engine.audio-backdrop' | 'engine.group-background';
  readonly facts: BackdropFacts;
  onShown(size: PlayerEvents['firstFrame'][0]): void;
  onFailed?(): void;
}

export interface BackdropVideo {
  readonly kind: 'video';
  readonly mediaUrl: string;
  readonly fit: ImageFit;
  /** How long one lap crosses with the next; 0 asks for the usual length. */
  readonly loopCrossfadeSec: number;
  /** What a static preview shows, which never plays. */
  readonly poster: string | null;
  /** Stands in its place while its file is still to come. */
  readonly still: string | null;
}

const USUAL_CROSSFADE_SEC = 5;

/** Plays a silent video in `box`, lap after lap. */
export function createBackdropVideo(box: HTMLElement, video: BackdropVideo, owner: BackdropOwner): BackdropPicture {
  const { host, eachFrame, log, name, facts } = owner;
  const crossfadeSec = video.loopCrossfadeSec > 0 ? video.loopCrossfadeSec : USUAL_CROSSFADE_SEC;
  const removed = new AbortController();
  const laps: Lap[] = [];
  const secondTries = createSecondTries();

  let live = createLap();
  let playing = false;
  let stopFrames: (() => void) | null = null;
  let tryingAgain: ReturnType<typeof setTimeout>;
  live.element.style.opacity = '1';
  box.append(live.element);

  const loop = createLoopController(
    {
      live: () => live,
      createLap,
      promote(lap) {
        live = lap;
        if (lap.element.error) fail();
      },
      play: ({ element }) => void play(element),
      isArmed: () => true,
      intendedPlaying: () => playing,
      soundLeadSec: 0,
      // A lap of a decoration is nothing to tell; its elements' health is.
      log: silentLog,
    },
    {
      startTime: 0,
      endTime: null,
      loopBlend: 'equal-gain',
      // A longer one would outlast the next lap.
      fadeSecOf: (lapSec) => Math.min(crossfadeSec, lapSec / 2),
    },
  );

  function createLap(): Lap {
    const element = document.createElement('video');
    loadMedia(element, video, host.staticPreview ? video.poster : null);
    element.classList.add('audio-background-media');
    element.muted = true;
    Object.assign(element.style, { objectFit: video.fit, opacity: '0' });
    const lap: Lap = { element, setShare: () => undefined, crossTo: () => undefined };
    const ownRole = laps.length === 0 ? 'bg-video' : 'bg-loop-clone';
    const role = name === 'engine.group-background' ? 'group-bg' : ownRole;
    watchMediaHealth({ element, role, log, until: removed.signal, meta: () => facts });
    laps.push(lap);

    const on = (event: string, hear: () => void) =>
      element.addEventListener(event, () => lap === live && hear(), { signal: removed.signal });
    on('ended', () => loop.onEnded());
    on('error', () => {
      if (video.still && element.videoWidth === 0) element.poster = video.still;
      fail();
    });
    on('loadeddata', () => {
      if (hasPicture(element)) owner.onShown({ width: element.videoWidth, height: element.videoHeight });
      // It was read, and there is none.
      else giveUp();
    });
    return lap;
  }

  function fail() {
    const waitMs = secondTries.afterFailure(live.element);
    clearTimeout(tryingAgain);
    if (waitMs === null) giveUp();
    else tryingAgain = setTimeout(loadAgain, waitMs, live.element);
  }

  function giveUp() {
    log.warn(`${name}.video-failed`, { ...facts, code: live.element.error?.code ?? null });
    owner.onFailed?.();
  }

  /** From the second at which it failed. */
  function loadAgain(element: HTMLMediaElement) {
    const { currentTime } = element;
    element.load();
    element.currentTime = currentTime;
    if (playing) void play(element);
  }

  async function play(element: HTMLMediaElement) {
    const refusal = await refusedPlay(element);
    if (refusal) log.warn(`${name}.play-rejected`, { ...facts, reason: refusal.name });
  }

  function pause() {
    playing = false;
    stopFrames?.();
    stopFrames = null;
    loop.onPause();
    for (const { element } of laps) element.pause();
  }

  return {
    loaded: () => readyToPlay(live.element),
    play() {
      if (playing || host.staticPreview) return;
      playing = true;
      stopFrames = eachFrame((elapsedMs) => {
        loop.onFrame(elapsedMs);
        return playing;
      });
      loop.onResume();
      void play(live.element);
    },
    pause,
    remove() {
      removed.abort();
      clearTimeout(tryingAgain);
      pause();
      loop.close();
      for (const { element } of laps) releaseMediaElement(element);
    },
  };
}
