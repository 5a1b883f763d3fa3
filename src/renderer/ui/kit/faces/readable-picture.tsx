import { type CSSProperties, type ReactNode, useState } from 'react';
import type { PictureSize, TextOverlay } from '../../../../shared/slides/look/text-overlay';
import { NearPicture } from './near-picture';
import { SlideWords } from './slide-words';

/** The first of some pictures that can be read, else what stands for it: never a broken one. */
export function ReadablePicture({
  sources,
  retry = '',
  fit,
  className,
  otherwise = null,
  words = null,
}: {
  readonly sources: readonly (string | null)[];
  /** A change of it tries them all again: a file that was put back has the same address. */
  readonly retry?: string | null;
  readonly fit?: CSSProperties['objectFit'] | null | undefined;
  readonly className?: string;
  readonly otherwise?: ReactNode;
  /** Stand on it, as the room sees them. */
  readonly words?: TextOverlay | null;
}) {
  const [unreadable, setUnreadable] = useState<readonly string[]>([]);
  const [size, setSize] = useState<PictureSize | null>(null);
  const attempt = (source: string) => `${retry}\n${source}`;
  const source = sources.find((url) => url !== null && !unreadable.includes(attempt(url)));
  return (
    <>
      {source ? (
        <NearPicture
          className={className}
          src={source}
          style={fit ? { objectFit: fit } : undefined}
          onLoad={({ currentTarget }) => setSize(sizeOf(currentTarget))}
          onError={() => setUnreadable([...unreadable, attempt(source)])}
        />
      ) : (
        otherwise
      )}
      {words && <SlideWords overlay={words} picture={source ? size : null} />}
    </>
  );
}

export const sizeOf = ({ naturalWidth: width, naturalHeight: height }: HTMLImageElement): PictureSize => ({
  width,
  height,
});
