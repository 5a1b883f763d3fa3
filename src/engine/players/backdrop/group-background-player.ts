import type { BedTrackReport } from '../../../shared/ipc/playback-reports';
import type { GroupBackground, GroupVisual } from '../../../shared/playback/prepared-slide';
import { resolveImageFit } from '../../../shared/slides/look/appearance';
import { bedOfGroup } from '../bed/bed';
import { type BedPlayer, createBedPlayer } from '../bed/bed-player';
import { createPlayerEmitter } from '../emitter';
import { NotSeekable } from '../not-seekable';
import type { GroupLayerPlayer, PlayerContext } from '../protocol';
import { drawBackdrop, type PictureSource } from './backdrop-picture';

export interface GroupBackgroundOptions {
  readonly descriptor: GroupBackground;
  /** The slideshow's id, or the key that the slides share. */
  readonly groupId: string;
  /** Hears which track of a pool the bed plays from now on. */
  onBedTrack(track: BedTrackReport): void;
}

/**
 * Builds, into the element that it is given, the picture and the music that all slides of a group play over; null when
 * the group has neither.
 */
export function createGroupBackgroundFactory(
  context: Omit<PlayerContext, 'container'>,
  options: GroupBackgroundOptions,
): (container: HTMLElement) => GroupLayerPlayer | null {
  return (container) => {
    const { visual, audio } = options.descriptor;
    return visual.type === 'none' && !audio ? null : createGroupBackgroundPlayer({ ...context, container }, options);
  };
}

function createGroupBackgroundPlayer(
  context: PlayerContext,
  { descriptor, groupId, onBedTrack }: GroupBackgroundOptions,
): GroupLayerPlayer {
  const { host, eachFrame, log, container } = context;
  const emitter = createPlayerEmitter();
  const source = pictureOf(descriptor.visual);
  const picture =
    source &&
    drawBackdrop(container, source, {
      host,
      eachFrame,
      log,
      name: 'engine.group-background',
      facts: { groupId },
      onShown: (size) => emitter.emit('firstFrame', size),
    });
  // A picture that leaves parts of the stage free still covers what it replaces.
  if (picture) container.style.background = 'var(--qx-stage-ground, #000)';
  // Where a window is a muted mirror, the other one plays the music.
  const bed: BedPlayer | null =
    descriptor.audio && !host.muted
      ? createBedPlayer(context, bedOfGroup(descriptor.audio), { id: groupId, onBedTrack })
      : null;

  return {
    hasVisual: picture !== null,
    async prepare(slide, given) {
      await bed?.prepare(slide, given);
    },
    async preload() {
      await Promise.all([picture?.loaded(), bed?.preload()]);
    },
    async start() {
      picture?.play();
      await bed?.start();
    },
    pause() {
      picture?.pause();
      bed?.pause();
    },
    resume() {
      picture?.play();
      bed?.resume();
    },
    async seek() {
      throw new NotSeekable('GroupBackgroundPlayer');
    },
    fadeIn: (seconds) => bed?.fadeIn(seconds),
    fadeOut: (seconds, delaySec) => bed?.fadeOut(seconds, delaySec),
    stop() {
      picture?.pause();
      bed?.stop();
    },
    teardown() {
      picture?.remove();
      emitter.clear();
      bed?.teardown('group layer torn down');
    },
    time: () => bed?.time() ?? { kind: 'elapsed', currentSec: 0, durationSec: Number.POSITIVE_INFINITY },
    on: emitter.on,
    setPlacement: (next) => bed?.setPlacement(next),
    setBedLevel: (level) => bed?.levelFader().setLevel(level),
    appendTracks: (tracks, forGroupId) =>
      bed && (forGroupId === null || forGroupId === groupId) ? bed.appendTracks(tracks) : 0,
  };
}

function pictureOf({ type, color, mediaUrl, fit, loopCrossfade, thumbnailUrl }: GroupVisual): PictureSource | null {
  if (type === 'color') return { kind: 'color', colour: color ?? '#000000' };
  if (type === 'none' || !mediaUrl) return null;
  const picture = { mediaUrl, fit: resolveImageFit(fit, 'cover') };
  return type === 'image'
    ? { kind: 'image', ...picture }
    : { kind: 'video', ...picture, loopCrossfadeSec: loopCrossfade, poster: thumbnailUrl, still: thumbnailUrl };
}
