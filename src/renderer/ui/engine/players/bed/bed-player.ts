/*
 * Keeps two audio elements in turn, one sounding and one holding the queue's next track. Time
 * updates of the sounding one start a seam near its end: the two swap roles, their shares cross,
 * and once the fade is over the element left behind is paused and given the track after. Failures
 * take the same path with a fade of zero. Pausing, fading and the level work on the sound as a
 * whole, apart from the shares. `playing` holds what the bed was last asked to do, and `crossing`
 * guards both elements during a seam.
 */
import type { BedTrackReport } from '../../../../../shared/ipc/playback-reports';
import type { BedTrack } from '../../../../../shared/playback/prepared-slide';
import { round } from '../../../../../shared/rounding';
import type { SoundPlacement } from '../../bus/channel-map';
import { createMediaHealthWatchers } from '../../health/media-health';
import { startSessionHealth } from '../../health/window-health';
import { seamThreshold } from '../../media/loop-plan';
import { setMediaSource } from '../../media/media-source';
import { crossGain, setGain, softEndMs } from '../../media/ramp-gain';
import { createPlayerEmitter } from '../emitter';
import { answerOf, readyToPlay, refusedPlay, releaseMediaElement } from '../media/media-element';
import { NotSeekable } from '../not-seekable';
import type { LevelFader, PlayerContext, SlidePlayer } from '../protocol';
import type { Bed } from './bed';
import { createTickGaps, readinessOf, recordSeam, watchAudioContext } from './bed-diary';
import { createBedQueue, shuffled } from './bed-queue';
import { createBedSound } from './bed-sound';

/**
 * Plays a bed without end: each track crosses into the next, and a single one into itself. Tracks that fail are left
 * out; nothing of it ever reaches the slides as an error.
 */
export interface BedPlayer extends SlidePlayer {
  levelFader(): LevelFader;
  setPlacement(placement: SoundPlacement): void;
  /** Answers how many of the tracks were new. */
  appendTracks(tracks: readonly BedTrack[]): number;
  teardown(reason?: string): void;
}

export interface BedPlayerOptions {
  readonly placement?: SoundPlacement;
  /** The slideshow whose bed it is. */
  readonly group?: {
    readonly id: string;
    /** Hears which track of a pool sounds from now on. */
    onBedTrack(track: BedTrackReport): void;
  };
}

/** Two elements take turns: while one sounds, the other holds the next track ready, for as long as a whole track. */
interface Half {
  readonly element: HTMLAudioElement;
  /**
   * The gain that seams alone move, between 0 and 1.
   */
  readonly share: AudioParam;
  url: string | null;
}

/** What a track still has to play once its seam is over. */
const SEAM_MARGIN_SEC = 2;
const LOGGED_FADE_SEC = 0.05;

export function createBedPlayer(
  { audioContext, bus, log, host }: PlayerContext,
  bed: Bed,
  { placement, group }: BedPlayerOptions = {},
): BedPlayer {
  const groupId = group?.id ?? null;
  const queue = createBedQueue(bed.isPool ? shuffled(bed.tracks) : bed.tracks);
  const sound = createBedSound(audioContext, bus, { level: bed.level, placement: placement?.main ?? 'mono' });
  const health = createMediaHealthWatchers();
  const ticks = createTickGaps();
  const tornDown = new AbortController();

  // The first track starts at its full share, as there is nothing for it to cross with.
  let active = createHalf(1);
  let idle = createHalf(0);
  let playing = false;
  let entered = false;
  // True from the swap until `settle`. Meanwhile `idle` is the half that is fading out, not a free
  // one.
  let crossing = false;
  /** Of the sounding track, since one last sounded. */
  let failures = 0;
  let endSeam: ReturnType<typeof recordSeam> | null = null;
  let settling: ReturnType<typeof setTimeout>;
  // A pending stop of the elements. `run` clears it, or a resume soon after a pause would be cut
  // off by the stop of that pause.
  let silencing: ReturnType<typeof setTimeout>;

  watchAudioContext(audioContext, log);
  const seat = startSessionHealth({
    log,
    host,
    contribute: () => ({
      groupId,
      worstTickGapMs: ticks.takeWorstMs(),
      playing,
      paused: active.element.paused,
      readyState: active.element.readyState,
      msSinceTick: ticks.sinceTickMs(),
    }),
  });

  // The halves swap roles, so the listeners compare with `active` when an event comes, not when
  // they are added.
  function createHalf(share: 0 | 1): Half {
    const element = new Audio();
    element.preload = 'auto';
    const half: Half = { element, share: sound.addElement(element, share), url: null };
    health.watch({ element, role: 'bed', log, meta: () => ({ groupId }) });
    const on = (name: string, hear: () => void) => element.addEventListener(name, hear, { signal: tornDown.signal });
    on('error', () => {
      // A seam looks for itself, once it is over.
      if (crossing) return;
      // A failed track that sounds is left at once; one that only waits is taken out of the way
      // before its seam.
      if (half === active) skipTrack();
      else passOverNext();
    });
    on('playing', () => {
      if (half === active) failures = 0;
    });
    on('timeupdate', () => {
      if (half !== active || element.paused) return;
      ticks.tick();
      const { currentTime, duration } = element;
      if (currentTime >= seamSecOf(duration)) cross(fadeSecOf(duration));
    });
    // Only a track that doesn't know its length gets here. There is nothing left to cross with.
    on('ended', () => half === active && cross(0));
    return half;
  }

  // At most half of the track, so that its fade in and its fade out don't overlap: a crossfade of
  // 8 s stays 8 for a track of 60 s, but becomes 5 for one of 10 s.
  const fadeSecOf = (durationSec: number) => Math.min(bed.crossfadeSec, durationSec / 2);
  const seamSecOf = (durationSec: number) => seamThreshold(durationSec, fadeSecOf(durationSec), SEAM_MARGIN_SEC);

  // A track that is already open is only rewound, which spares a new load; this is how a single
  // track goes round. An element with an error gets its source set again even for the same
  // address.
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
    // During a seam the idle half still sounds, and a new source would break it off. `settle`
    // calls this again afterwards.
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
    // From here on `active` is the arriving half and `idle` the leaving one. The next lines count
    // on it, and on the queue having advanced.
    [active, idle] = [idle, active];
    if (queue.current) open(active, queue.current);
    tellTrack();
    crossGain(audioContext, active.share, 1, fadeSec);
    crossGain(audioContext, idle.share, 0, fadeSec);
    // A bed at rest can cross too, when its track fails. It then changes tracks without starting
    // to play.
    if (playing) {
      endSeam = recordSeam(idle.element, active.element, fadeSec);
      void play('seam');
    }
    if (fadeSec > 0) settling = setTimeout(settle, fadeSec * 1000);
    else settle();
  }

  function settle() {
    // Must come first: both `cross` and `warmNext` do nothing while a seam is on.
    crossing = false;
    idle.element.pause();
    if (endSeam) {
      log.event('engine.bed.seam-gap', { groupId, ...endSeam() });
      logTrack('seam');
    }
    endSeam = null;
    // The error listener keeps still during a seam, so a failure of the arriving track is caught
    // here.
    if (active.element.error) skipTrack();
    else warmNext();
  }

  function skipTrack() {
    // Ends the round when nothing plays. With three tracks, failures one to three each move on;
    // the fourth makes 4 > 3, is logged as the end and crosses no more. A track that plays sets
    // the count back to 0.
    if (failures > queue.length) return;
    log.warn('engine.bed.track-failed', { groupId, trackId: queue.current?.id ?? null });
    failures += 1;
    if (failures > queue.length) log.warn('engine.bed.all-tracks-failed', { groupId, tracks: queue.length });
    else cross(0);
  }

  function passOverNext() {
    // Read before the queue passes over the track, as `next` is a different one afterwards.
    const trackId = queue.next?.id ?? null;
    if (!queue.passOverNext()) return;
    log.warn('engine.bed.track-failed', { groupId, trackId });
    warmNext();
  }

  async function play(reason: 'entry' | 'resume' | 'seam') {
    const { element } = active;
    const readiness = readinessOf(element);
    // A resume is logged only if the element lacks the data to go on; entries and seams are logged
    // regardless.
    if (reason !== 'resume' || readiness.readyState < HTMLMediaElement.HAVE_FUTURE_DATA) {
      log.event('engine.bed.play', { groupId, reason, ...readiness });
    }
    const refusal = await refusedPlay(element);
    if (refusal) log.warn('engine.bed.play-rejected', { groupId, reason: refusal.name });
  }

  function logTrack(reason: 'start' | 'seam') {
    const { currentTime, duration } = active.element;
    const known = Number.isFinite(duration);
    log.event('engine.bed.track-now', {
      groupId,
      reason: known ? reason : 'no-metadata',
      id: queue.current?.id ?? null,
      index: queue.index,
      queueLength: queue.length,
      durationSec: known ? round(duration, 1) : null,
      level: sound.fader.level(),
      secondsToSeam: known ? round(Math.max(0, seamSecOf(duration) - currentTime), 1) : null,
    });
  }

  async function run() {
    playing = true;
    clearTimeout(silencing);
    // `playing` stays true even with an empty queue, which lets `appendTracks` start the bed once
    // tracks arrive.
    if (!queue.current || failures > queue.length) return;
    const reason = entered ? 'resume' : 'entry';
    entered = true;
    await play(reason);
    // A pause may have come while the element was starting; the sound must then stay off.
    if (!playing) return;
    sound.sound(true);
    if (reason === 'entry' && !active.element.paused) logTrack('start');
  }

  /** The sound goes first: an element that stops in mid-sound clicks. */
  function rest(silent: () => void) {
    playing = false;
    ticks.rest();
    sound.sound(false);
    // Only the latest rest counts: a teardown soon after a pause puts its release in place of the
    // pause's stop.
    clearTimeout(silencing);
    silencing = setTimeout(silent, softEndMs(audioContext));
  }

  function pause() {
    rest(() => {
      active.element.pause();
      // In the middle of a seam the leaving half is still running as well.
      idle.element.pause();
      if (!crossing) return;
      // Half a seam can't be taken up again: the bed rests on the track that was arriving.
      clearTimeout(settling);
      setGain(audioContext, active.share, 1);
      setGain(audioContext, idle.share, 0);
      settle();
    });
  }

  function fade(to: 0 | 1, seconds: number, delaySec = 0) {
    sound.fade(to, seconds, delaySec);
    // The layer puts its level right now and then, which is nothing to tell.
    if (seconds <= LOGGED_FADE_SEC && delaySec === 0) return;
    log.event('engine.bed.fade-scheduled', {
      groupId,
      direction: to === 1 ? 'in' : 'out',
      target: to,
      seconds: round(seconds, 2),
      delaySeconds: round(delaySec, 2),
    });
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
      // Comes before the release, so that no event of the elements can start another track.
      tornDown.abort();
      log.event('engine.bed.unmounted', { reason, groupId, track: queue.current?.id ?? null });
      if (endSeam) log.event('engine.bed.seam-gap', { groupId, ...endSeam('aborted') });
      seat.stop();
      health.detachAll();
      clearTimeout(settling);
      rest(() => {
        for (const { element } of [active, idle]) releaseMediaElement(element);
        sound.close();
      });
    },
    time: () => ({ kind: 'media', currentSec: active.element.currentTime, durationSec: Number.POSITIVE_INFINITY }),
    on: createPlayerEmitter().on,
    levelFader: () => sound.fader,
    setPlacement: ({ main }) => sound.setPlacement(main),
    appendTracks(tracks) {
      // Asked before the append, which may give an empty queue its first current track.
      const waits = !queue.current;
      const added = queue.append(tracks);
      if (added === 0) return 0;
      if (!waits) {
        // The bed goes on as it is, but the new tracks may have changed which one comes next.
        warmNext();
        return added;
      }
      enter();
      if (playing) void run();
      return added;
    },
  };
}
