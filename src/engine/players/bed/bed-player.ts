import type { BedTrackReport } from '../../../shared/ipc/playback-reports';
import type { BedTrack } from '../../../shared/playback/prepared-slide';
import type { SoundPlacement } from '../../bus/channel-map';
import { watchMediaHealth } from '../../health/media-health';
import { crossTo, fadeTo } from '../../media/fade-to';
import type { LevelFader } from '../../media/level-fader';
import { seamThreshold } from '../../media/loop-plan';
import { setMediaSource } from '../../media/media-source';
import { createPlayerEmitter } from '../emitter';
import { answerOf, isBuffering, readyToPlay, refusedPlay } from '../media/media-element';
import { createMediaSound } from '../media/media-sound';
import { createSecondTries } from '../media/second-tries';
import { releaseMediaElement, takeSoundingElement } from '../media/sounding-elements';
import { NotSeekable } from '../not-seekable';
import type { PlayerContext, SlidePlayer } from '../protocol';
import type { Bed } from './bed';
import { createBedDiary } from './bed-diary';
import { createBedQueue, shuffled } from './bed-queue';

/**
 * Plays a bed without end: each track crosses into the next, and a single one into itself. Tracks that fail are left
 * out; nothing of it ever reaches the slides as an error.
 */
export interface BedPlayer extends SlidePlayer {
  levelFader(): LevelFader;
  setPlacement(placement: SoundPlacement): void;
  fadeIn(seconds: number): void;
  fadeOut(seconds: number, delaySec: number): void;
  /** Answers how many of the tracks were new. */
  appendTracks(tracks: readonly BedTrack[]): number;
  teardown(reason?: string): void;
}

/** The slideshow whose bed it is. */
export interface BedGroup {
  readonly id: string;
  /** Hears which track of a pool sounds from now on. */
  onBedTrack(track: BedTrackReport): void;
}

/** Two elements take turns: while one sounds, the other holds the next track ready, for as long as a whole track. */
interface Half {
  readonly element: HTMLMediaElement;
  readonly share: AudioParam;
  url: string | null;
}

/** What a track still has to play once its seam is over. */
const SEAM_MARGIN_SEC = 2;

export function createBedPlayer(context: PlayerContext, bed: Bed, group?: BedGroup): BedPlayer {
  const { audioContext, bus, log } = context;
  const groupId = group?.id ?? null;
  const queue = createBedQueue(bed.isPool ? shuffled(bed.tracks) : bed.tracks);
  // The layer's own: its fades and the operator's level never undo one another.
  const fadeGain = new GainNode(audioContext);
  fadeGain.connect(bus.input);
  const sound = createMediaSound(audioContext, { level: bed.level, output: fadeGain });
  const diary = createBedDiary({ ...context, groupId, queue, sounding: () => active.element });
  const tornDown = new AbortController();
  const secondTries = createSecondTries();

  let active = createHalf(1);
  let idle = createHalf(0);
  let playing = false;
  let entered = false;
  let crossing = false;
  /** Of the sounding track, since one last sounded. */
  let failures = 0;
  /** Nothing sounds any more, whatever comes. */
  let isOver = false;
  let settling: ReturnType<typeof setTimeout>;
  let tryingAgain: ReturnType<typeof setTimeout>;

  function createHalf(share: 0 | 1): Half {
    const element = takeSoundingElement(audioContext, 'audio');
    element.preload = 'auto';
    const half: Half = { element, share: sound.addElement(element, share), url: null };
    watchMediaHealth({ element, role: 'bed', log, until: tornDown.signal, meta: () => ({ groupId }) });
    const on = (name: string, hear: () => void) => element.addEventListener(name, hear, { signal: tornDown.signal });
    on('error', () => {
      // A seam looks for itself, once it is over.
      if (crossing || isOver) return;
      if (half === active) skipTrack();
      else if (!allFailed()) passOverNext();
    });
    on('durationchange', () => {
      // A file without any sound would end as soon as it begins, over and over: it fails instead.
      if (element.duration === 0) setMediaSource(element, null);
    });
    on('playing', () => {
      if (half === active) failures = 0;
    });
    on('timeupdate', () => {
      if (half !== active || element.paused) return;
      diary.tick();
      const { currentTime, duration } = element;
      if (currentTime >= seamSecOf(duration)) cross(fadeSecOf(duration));
    });
    // Only a track that doesn't know its length gets here. There is nothing left to cross with.
    on('ended', () => half === active && cross(0));
    return half;
  }

  const allFailed = () => failures > queue.length;

  const fadeSecOf = (durationSec: number) => Math.min(bed.crossfadeSec, durationSec / 2);
  const seamSecOf = (durationSec: number) => seamThreshold(durationSec, fadeSecOf(durationSec), SEAM_MARGIN_SEC);

  function open(half: Half, { url }: BedTrack) {
    if (half.url !== url || half.element.error) {
      half.url = url;
      setMediaSource(half.element, url);
    } else if (half.element.currentTime > 0) {
      half.element.currentTime = 0;
    }
  }

  function enter() {
    tellTrack();
    if (queue.current) open(active, queue.current);
    warmNext();
  }

  function warmNext() {
    if (queue.next && !crossing) open(idle, queue.next);
  }

  function tellTrack() {
    if (!bed.isPool) return;
    const { id = '', key = null } = queue.current ?? {};
    group?.onBedTrack({ groupId: group.id, id, key });
  }

  function cross(fadeSec: number) {
    if (crossing || !queue.next) return;
    crossing = true;
    queue.advance();
    [active, idle] = [idle, active];
    if (queue.current) open(active, queue.current);
    tellTrack();
    crossTo(audioContext, active.share, 1, fadeSec);
    crossTo(audioContext, idle.share, 0, fadeSec);
    if (playing) {
      diary.seamBegins(idle.element, fadeSec);
      void play('seam');
    }
    if (fadeSec > 0) settling = setTimeout(settle, fadeSec * 1000);
    else settle();
  }

  function settle() {
    crossing = false;
    idle.element.pause();
    if (diary.seamEnds()) tellSound('seam');
    if (active.element.error) skipTrack();
    // A track shorter than the seam that brought it in.
    else if (active.element.ended) cross(0);
    else warmNext();
  }

  function skipTrack() {
    if (!allFailed()) diary.trackFailed(queue.current?.id ?? null);
    failures += 1;
    if (allFailed()) tryLater();
    else cross(0);
  }

  /** A disk that can't be read for a moment fails all tracks at once. */
  function tryLater() {
    const waitMs = secondTries.afterFailure(active.element);
    clearTimeout(tryingAgain);
    if (waitMs !== null) {
      tryingAgain = setTimeout(() => cross(0), waitMs);
      return;
    }
    isOver = true;
    diary.allTracksFailed();
  }

  function passOverNext() {
    const trackId = queue.next?.id ?? null;
    if (!queue.passOverNext()) return;
    diary.trackFailed(trackId);
    warmNext();
  }

  async function play(reason: 'entry' | 'resume' | 'seam') {
    diary.playAsked(reason);
    const refusal = await refusedPlay(active.element);
    if (refusal) diary.playRefused(refusal);
  }

  function tellSound(reason: 'start' | 'seam') {
    diary.trackSounds(reason, sound.fader.level(), seamSecOf(active.element.duration));
  }

  async function run() {
    playing = true;
    sound.callOffEnd();
    if (!queue.current || isOver) return;
    const reason = entered ? 'resume' : 'entry';
    entered = true;
    await play(reason);
    if (!playing) return;
    sound.begin();
    if (reason === 'entry' && !active.element.paused && !isBuffering(active.element)) tellSound('start');
  }

  function rest(silent: () => void) {
    playing = false;
    diary.rest();
    sound.end(silent);
  }

  function pause() {
    rest(() => {
      active.element.pause();
      idle.element.pause();
      if (!crossing) return;
      // Half a seam can't be taken up again: the bed rests on the track that was arriving.
      clearTimeout(settling);
      fadeTo(audioContext, active.share, 1, 0);
      fadeTo(audioContext, idle.share, 0, 0);
      settle();
    });
  }

  function fade(to: 0 | 1, seconds: number, delaySec = 0) {
    fadeTo(audioContext, fadeGain.gain, to, seconds, delaySec);
    diary.fadeScheduled(to, seconds, delaySec);
  }

  return {
    async prepare() {
      if (!queue.current) log.warn('engine.bed.no-downloaded-tracks', { groupId });
      enter();
    },
    async preload() {
      if (queue.current) await readyToPlay(active.element);
    },
    async start() {
      await Promise.race([run(), answerOf(active.element)]);
    },
    pause,
    resume: () => void run(),
    async seek() {
      throw new NotSeekable('BedPlayer');
    },
    fadeIn: (seconds) => fade(1, seconds),
    fadeOut: (seconds, delaySec) => fade(0, seconds, delaySec),
    stop: pause,
    teardown(reason = 'unknown') {
      if (tornDown.signal.aborted) return;
      tornDown.abort();
      diary.close(reason);
      clearTimeout(settling);
      clearTimeout(tryingAgain);
      rest(() => {
        for (const { element } of [active, idle]) releaseMediaElement(element);
        sound.close();
        fadeGain.disconnect();
      });
    },
    time: () => ({ kind: 'media', currentSec: active.element.currentTime, durationSec: Number.POSITIVE_INFINITY }),
    on: createPlayerEmitter().on,
    levelFader: () => sound.fader,
    setPlacement: ({ main }) => sound.graph.setPlacement(main),
    appendTracks(tracks) {
      const waits = !queue.current;
      const added = queue.append(tracks);
      if (added === 0) return 0;
      if (waits) {
        enter();
        if (playing) void run();
      } else {
        warmNext();
      }
      return added;
    },
  };
}
