import type { GroupBackground, PreparedSlide } from '../../shared/playback/prepared-slide';

/** The background that a slide shares with its neighbours, under the key that tells one group from another. */
export interface SharedBackground {
  readonly key: string;
  readonly background: GroupBackground;
}

/** Null for a slide that stands alone, or whose group has neither a picture nor a bed. */
export function sharedBackgroundOf(slide: PreparedSlide): SharedBackground | null {
  const { groupId, sharedBackgroundGroup } = slide;
  const background = groupId ? backgroundOfSlideshow(slide) : backdropOfPads(slide);
  const key = groupId || sharedBackgroundGroup;
  return key && background ? { key, background } : null;
}

function backgroundOfSlideshow({ slideType, groupBackground }: PreparedSlide): GroupBackground | null {
  // A slideshow's own row holds its background as stored, and never plays.
  if (slideType === 'group' || !groupBackground) return null;
  return groupBackground.visual.type === 'none' && !groupBackground.audio ? null : groupBackground;
}

/** The pads of one bridge share a picture; their sound is their own. */
function backdropOfPads({ audioBackdrop }: PreparedSlide): GroupBackground | null {
  if (!audioBackdrop) return null;
  const visual = { mediaUrl: null, color: null, fit: null, loopCrossfade: 0, title: null, thumbnailUrl: null };
  switch (audioBackdrop.kind) {
    case 'color':
      return { visual: { ...visual, type: 'color', color: audioBackdrop.colour }, audio: null };
    case 'image': {
      const { mediaUrl, fit, thumbnailUrl = null } = audioBackdrop;
      return { visual: { ...visual, type: 'image', mediaUrl, fit, thumbnailUrl }, audio: null };
    }
    case 'video': {
      const { mediaUrl, loopCrossfadeSec: loopCrossfade } = audioBackdrop;
      return { visual: { ...visual, type: 'video', mediaUrl, fit: 'contain', loopCrossfade }, audio: null };
    }
  }
}
