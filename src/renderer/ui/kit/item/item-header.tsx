import { type ReactNode, useState } from 'react';
import { Icon } from '../controls/icon';
import { PanelHead } from '../panel/panel';

/** The top of an item's panel: its picture, what it is called, and what its caller adds about it. */
export function ItemHeader({
  thumbnail,
  placeholderGlyph,
  title,
  variantTitle,
  compact = false,
  onClose,
  children,
}: {
  readonly thumbnail?: string | null | undefined;
  /** Takes the place of a picture that isn't there, or can't be read. */
  readonly placeholderGlyph?: string;
  readonly title: string;
  readonly variantTitle?: string | null | undefined;
  readonly compact?: boolean;
  readonly onClose?: (() => void) | undefined;
  readonly children?: ReactNode;
}) {
  const [unreadable, setUnreadable] = useState<string | null>(null);
  const isReadable = thumbnail && (thumbnail !== unreadable || !placeholderGlyph);
  const picture = (isReadable || placeholderGlyph) && (
    <span className={`qx-item-thumb ${compact ? 'compact' : ''}`.trimEnd()}>
      {isReadable ? (
        <img src={thumbnail} alt={title} onError={() => setUnreadable(thumbnail)} />
      ) : (
        <Icon name={placeholderGlyph ?? ''} />
      )}
    </span>
  );
  return (
    <PanelHead
      picture={picture}
      title={title}
      summary={
        (variantTitle || children) && (
          <>
            {variantTitle && <div>{variantTitle}</div>}
            {children}
          </>
        )
      }
      onClose={onClose}
    />
  );
}
