import { type CSSProperties, type ReactNode, useState } from 'react';

/** The first of some pictures that can be read, else what stands for it: never a broken one. */
export function ReadablePicture({
  sources,
  retry = '',
  fit,
  className,
  otherwise = null,
}: {
  readonly sources: readonly (string | null)[];
  /** A change of it tries them all again: a file that was put back has the same address. */
  readonly retry?: string | null;
  readonly fit?: CSSProperties['objectFit'] | null | undefined;
  readonly className?: string;
  readonly otherwise?: ReactNode;
}) {
  const [unreadable, setUnreadable] = useState<readonly string[]>([]);
  const attempt = (source: string) => `${retry}\n${source}`;
  const source = sources.find((url) => url !== null && !unreadable.includes(attempt(url)));
  if (!source) return otherwise;
  return (
    <img
      className={className}
      src={source}
      alt=""
      decoding="async"
      draggable={false}
      style={fit ? { objectFit: fit } : undefined}
      onError={() => setUnreadable([...unreadable, attempt(source)])}
    />
  );
}
