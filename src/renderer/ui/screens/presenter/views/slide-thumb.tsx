import type { CSSProperties, ReactNode } from 'react';
import { Icon } from '../../../kit/controls/icon';
import { SongPosterCaptions } from '../../../kit/preview/song-poster-captions';
import { MediaPlaceholder } from '../../../kit/rows/slide-row';
import { useVideoPoster } from '../../../kit/stills/use-stills';
import type { ThumbSource } from '../facts/thumbnails';

/** The small picture of a slide, the same wherever it stands. */
export function SlideThumb({
  source,
  className,
  children,
}: {
  readonly source: ThumbSource;
  readonly className: string;
  readonly children?: ReactNode;
}) {
  const isSong = source.type === 'song';
  return (
    <span className={`${className} ${isSong ? 'qx-preview-overlay-host' : ''}`.trimEnd()} style={groundOf(source)}>
      <Face source={source} />
      {isSong && source.text && <SongPosterCaptions text={source.text} />}
      {children}
    </span>
  );
}

function Face({ source }: { readonly source: ThumbSource }) {
  const isVideo = source.type === 'video';
  const frame = useVideoPoster(isVideo ? source.fileId : null, isVideo ? source.value : null);
  if (source.type === 'placeholder') return <MediaPlaceholder />;
  if (source.type === 'icon') return <Icon name={source.value} />;
  if (isVideo && !frame) return <Icon name="film" />;
  const picture = source.type === 'image' ? source.value : source.type === 'song' ? source.still : frame;
  return picture && <img src={picture} alt="" />;
}

/** Under the picture, or in its place. */
function groundOf(source: ThumbSource): CSSProperties | undefined {
  const background = source.type === 'fill' ? source.value : source.type === 'song' ? source.fill : null;
  return background ? { background } : undefined;
}
