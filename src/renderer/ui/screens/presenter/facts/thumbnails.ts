import { packagedImage } from '../../../../../shared/packaged-image';
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { slideWords } from '../../../../../shared/playback/slide-words';
import { type ImageFit, resolveImageFit } from '../../../../../shared/slides/look/appearance';
import type { SongPackage } from '../../../../../shared/songs/package/manifest';
import { bedOf, groupVisualOf } from './slide-facts';

/** The small picture of a slide. */
export type ThumbSource =
  | { readonly type: 'fill'; readonly value: string }
  | { readonly type: 'image'; readonly value: string }
  /** A frame of it is taken. */
  | { readonly type: 'video'; readonly value: string; readonly fileId: string }
  | { readonly type: 'icon'; readonly value: string }
  | { readonly type: 'placeholder' }
  | {
      readonly type: 'song';
      readonly still: string | null;
      readonly fill: string | null;
      readonly text: Pick<SongPackage, 'title' | 'author' | 'ccli' | 'copyright'> | null;
    };

type Rung = ThumbSource | null;

const BLACK: ThumbSource = { type: 'fill', value: '#000' };
const FILM: ThumbSource = { type: 'icon', value: 'film' };
const PICTURES: ThumbSource = { type: 'icon', value: 'images' };
const PICTURE: ThumbSource = { type: 'icon', value: 'image' };
const PLACEHOLDER: ThumbSource = { type: 'placeholder' };

const image = (value: string | null | undefined): Rung => (value ? { type: 'image', value } : null);
const fill = (value: string | null | undefined): Rung => (value ? { type: 'fill', value } : null);

/** What plays now: a slide's own cover says more than what lies behind it. */
export function slideThumbnailSource(slide: PreparedSlide | null): ThumbSource {
  if (!slide) return BLACK;
  return (
    songPoster(slide) ??
    (slide.groupIsEntry || slide.transparentBackground ? sharedPicture(slide) : null) ??
    entryBedArtwork(slide) ??
    (slide.slideType === 'background' ? (fill(slide.backgroundColor) ?? BLACK) : null) ??
    image(slide.thumbnailUrl) ??
    (slide.mediaType === 'audio' ? backdropPicture(slide) : null) ??
    (slide.mediaType === 'image' ? image(slide.mediaUrl) : null) ??
    takenFrame(slide) ??
    (slide.mediaType === 'audio' ? PLACEHOLDER : BLACK)
  );
}

/** What the stage will show: the picture behind a slide first, and the sign of its kind rather than black. */
export function queueThumbnailSource(slide: PreparedSlide | null): ThumbSource {
  if (!slide) return BLACK;
  const isGroup = slide.isGroupChild || slide.groupIsEntry;
  return (
    songPoster(slide) ??
    (isGroup ? sharedPicture(slide) : null) ??
    entryBedArtwork(slide) ??
    (isGroup && !slide.thumbnailUrl ? PICTURES : null) ??
    (slide.slideType === 'background' ? (fill(slide.backgroundColor) ?? BLACK) : null) ??
    (slide.mediaType === 'audio' && slide.audioBackdrop
      ? (backdropPicture(slide) ?? (slide.audioBackdrop.kind === 'video' ? FILM : PICTURE))
      : null) ??
    // A pad's own colour, and words, which have the stage to themselves.
    (slide.mediaType === 'audio' ? (fill(slide.backgroundColor) ?? (slideWords(slide) && BLACK)) : null) ??
    image(slide.thumbnailUrl) ??
    takenFrame(slide) ??
    (slide.mediaType === 'video' && slide.mediaUrl ? FILM : null) ??
    (slide.mediaType === 'image' ? image(slide.mediaUrl) : null) ??
    (slide.mediaType === 'audio' ? PLACEHOLDER : BLACK)
  );
}

/** A picture as it is placed on the stage. */
export interface StagePicture {
  readonly source: ThumbSource;
  readonly fit: ImageFit;
}

/** All that a slide brings on stage, from the back: a slideshow's slide stands before what they all share. */
export function stagePictures(slide: PreparedSlide | null): readonly [StagePicture, StagePicture?] {
  if (!slide?.isGroupChild && !slide?.groupIsEntry) return [ownPicture(slide)];
  const fit = resolveImageFit(groupVisualOf(slide)?.fit, 'cover');
  if (slide.groupIsEntry) return [{ source: queueThumbnailSource(slide), fit }, NOTHING];
  const own = slide.transparentBackground ? NOTHING : ownPicture({ ...slide, isGroupChild: false });
  return [{ source: sharedPicture(slide) ?? BLACK, fit }, own];
}

/** Of a slide that is words alone: they have the whole stage. */
const NOTHING: StagePicture = { source: { type: 'fill', value: 'transparent' }, fit: 'contain' };

function ownPicture(slide: PreparedSlide | null): StagePicture {
  const source = queueThumbnailSource(slide);
  const backdrop = slide?.audioBackdrop;
  if (backdrop?.kind === 'image') return { source, fit: resolveImageFit(backdrop.fit, 'cover') };
  // A film is never cut off.
  return { source, fit: slide?.mediaType === 'image' ? resolveImageFit(slide.imageFit) : 'contain' };
}

function songPoster({ song, audioBackdrop: backdrop }: PreparedSlide): Rung {
  if (!song) return null;
  const text = song.download?.song ?? null;
  if (!backdrop) return { type: 'song', still: null, fill: null, text };
  if (backdrop.kind === 'color') return { type: 'song', still: null, fill: backdrop.colour, text };
  const picture = backdrop.kind === 'image' ? backdrop.mediaUrl : null;
  return { type: 'song', still: backdrop.thumbnailUrl || picture, fill: null, text };
}

/** What all slides of a slideshow stand over. */
function sharedPicture(slide: PreparedSlide): Rung {
  const visual = groupVisualOf(slide);
  if (visual?.type === 'color') return fill(visual.color);
  return image(visual?.thumbnailUrl) ?? (visual?.type === 'image' ? image(visual.mediaUrl) : null);
}

/** A slideshow that is only music shows the music's own picture. */
function entryBedArtwork(slide: PreparedSlide): Rung {
  const bed = slide.groupIsEntry ? bedOf(slide) : null;
  if (!bed || (groupVisualOf(slide)?.type ?? 'none') !== 'none') return null;
  const artwork = 'artworkImage' in bed ? bed.artworkImage : null;
  return artwork ? { type: 'image', value: packagedImage(artwork) } : PLACEHOLDER;
}

function backdropPicture({ audioBackdrop: backdrop }: PreparedSlide): Rung {
  if (!backdrop) return null;
  if (backdrop.kind === 'color') return fill(backdrop.colour);
  return image(backdrop.thumbnailUrl) ?? (backdrop.kind === 'image' ? image(backdrop.mediaUrl) : null);
}

/** Only a plain file of this computer can be drawn and read back, and its frame is kept by the file's id. */
function takenFrame({ mediaType, mediaUrl, fileId }: PreparedSlide): Rung {
  if (mediaType !== 'video' || !fileId || !mediaUrl?.startsWith('file:')) return null;
  return { type: 'video', value: mediaUrl, fileId };
}
