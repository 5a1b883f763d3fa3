import type { PreparedSlide } from '../../shared/playback/prepared-slide';
import type { SlideDescriptor } from '../../shared/slides/describe';
import type { SlideSound } from '../bus/channel-map';

/** What chooses a slide's player. */
export type MediaKind = SlideDescriptor['headline'];

/** What a prepared slide is played as: the headline that its document has. */
export function mediaKindOf({ slideType, mediaType, audioBackground, textContent }: PreparedSlide): MediaKind {
  if (slideType === 'group') return 'slideshow';
  switch (mediaType) {
    case 'stems':
      return 'song';
    case 'video':
    case 'audio':
    case 'image':
      return mediaType;
    default:
      return audioBackground && !textContent ? 'music' : 'color';
  }
}

/** What a slide sounds like where it plays. */
export function soundOf(slide: PreparedSlide): SlideSound {
  const headline = mediaKindOf(slide);
  return { headline, sounding: soundingOf(slide, headline), splitTrack: slide.splitTrack };
}

/** A bed silences the slide's own sound; a slideshow's bed is heard under those of its slides that have none. */
function soundingOf(slide: PreparedSlide, headline: MediaKind): SlideSound['sounding'] {
  if (slide.audioBackground) return 'background';
  if (headline === 'song' || headline === 'video' || headline === 'audio') return 'primary';
  return slide.groupBackground?.audio ? 'background' : null;
}
