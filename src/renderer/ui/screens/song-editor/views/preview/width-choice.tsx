/*
 * Offers two widths for the preview, each with a small drawing of the column it gives. While the
 * choice is held it is disabled and shows wide, but the value handed in is left alone, so the
 * earlier choice shows again afterwards.
 */
import { useId } from 'react';
import { PillChoice } from '../../../../kit/controls/choices/tab-pills';

export type PreviewWidth = 'wide' | 'narrow';

/** How much of the editor its preview takes. */
export function WidthChoice({
  value,
  isHeld,
  onChange,
}: {
  readonly value: PreviewWidth;
  /** The mixer needs the room. */
  readonly isHeld: boolean;
  readonly onChange: (width: PreviewWidth) => void;
}) {
  return (
    <PillChoice
      name={useId()}
      label="Preview width"
      options={[
        { value: 'wide', label: 'Wide', icon: <ColumnGlyph share={1 / 2} /> },
        { value: 'narrow', label: 'Narrow', icon: <ColumnGlyph share={1 / 3} /> },
      ]}
      value={isHeld ? 'wide' : value}
      disabled={isHeld}
      onSelect={onChange}
    />
  );
}

/** A window whose right-hand column is filled. */
function ColumnGlyph({ share }: { readonly share: number }) {
  // Half of 17 is 8.5, so the column starts at 12; whichever share is given, its right edge stays
  // at 20.5.
  const width = 17 * share;
  return (
    <svg className="qx-column-glyph" viewBox="0 0 24 18" aria-hidden="true">
      <rect x="1" y="1" width="22" height="16" rx="3.5" />
      <rect x={20.5 - width} y="3.5" width={width} height="11" rx="1.5" />
    </svg>
  );
}
