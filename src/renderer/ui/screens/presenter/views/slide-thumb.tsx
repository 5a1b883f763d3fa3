/*
 * Draws a slide's small picture in layers: a background taken from the source, then the picture or
 * a sign in its place, then a song's captions, then whatever the caller passes as children. The
 * kind of source decides what each layer holds, so a source without a picture still shows an icon,
 * a placeholder or its bare background.
 */
import type { CSSProperties, ReactNode } from 'react';
import type { ImageFit } from '../../../../../shared/slides/look/appearance';
import type { TextOverlay } from '../../../../../shared/slides/look/text-overlay';
import { Icon } from '../../../kit/controls/icon';
import { ReadablePicture } from '../../../kit/faces/readable-picture';
import { SongPosterCaptions } from '../../../kit/preview/song-poster-captions';
import { MediaPlaceholder } from '../../../kit/rows/slide-row';
import { useVideoPoster } from '../../../kit/stills/use-stills';
import type { ThumbSource } from '../facts/thumbnails';

interface FaceProps {
  readonly source: ThumbSource;
  /** As the room sees it; absent fills the place. */
  readonly fit?: ImageFit;
  readonly words?: TextOverlay | null;
}

/** The small picture of a slide, the same wherever it stands. */
export function SlideThumb({
  className,
  children,
  ...face
}: FaceProps & {
  readonly className: string;
  readonly children?: ReactNode;
}) {
  const { source } = face;
  const isSong = source.type === 'song';
  return (
    <span className={`${className} ${isSong ? 'qx-preview-overlay-host' : ''}`.trimEnd()} style={groundOf(source)}>
      <Face {...face} />
      {isSong && source.text && <SongPosterCaptions text={source.text} />}
      {children}
    </span>
  );
}

function Face({ source, fit, words = null }: FaceProps) {
  const isVideo = source.type === 'video';
  // Hooks must run on every render, so other kinds of source ask with two nulls instead of
  // skipping the call.
  const frame = useVideoPoster(isVideo ? source.fileId : null, isVideo ? source.value : null);
  const picture = source.type === 'image' ? source.value : source.type === 'song' ? source.still : frame;
  return <ReadablePicture sources={[picture]} fit={fit} words={words} otherwise={signOf(source)} />;
}

/** What stands for a picture that there is none of. */
function signOf(source: ThumbSource): ReactNode {
  if (source.type === 'placeholder') return <MediaPlaceholder />;
  if (source.type === 'icon') return <Icon name={source.value} />;
  // An image, a song or a fill gets false here, which React draws as nothing.
  return source.type === 'video' && <Icon name="film" />;
}

/** Under the picture, or in its place. */
function groundOf(source: ThumbSource): CSSProperties | undefined {
  // A song can have both a still and a fill: the still is the picture, and the fill lies behind
  // it.
  const background = source.type === 'fill' ? source.value : source.type === 'song' ? source.fill : null;
  return background ? { background } : undefined;
}
