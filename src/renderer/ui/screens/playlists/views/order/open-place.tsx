import { useEffect, useRef } from 'react';
import { Icon } from '../../../../kit/controls/icon';
import { usePlaylists } from '../../editor';
import { gapOf } from '../../facts/insert-place';

/** The gap that a slide is being chosen for; null while none is. */
export const useOpenGap = (): number | null =>
  usePlaylists(({ picker, slides }) => (picker?.place ? gapOf(slides, picker.place) : null));

/** The place that what is being chosen will take. */
export function OpenPlace({ isAtEnd }: { readonly isAtEnd: boolean }) {
  const element = useRef<HTMLDivElement>(null);
  const hasOthers = usePlaylists(({ slides }) => slides.length > 0);
  // It answers a promise, which an effect mustn't.
  useEffect(() => void element.current?.scrollIntoView({ block: 'center', behavior: 'smooth' }), []);
  const chain = hasOthers && (
    <div className="qx-gap">
      <span className="qx-chain qx-chain-dashed" />
    </div>
  );
  return (
    <div ref={element} className="qx-order-card qx-open-place" data-part="row">
      {isAtEnd && chain}
      <div className="qx-slide-section">
        <div>
          <div className="qx-poster">
            <Icon name="plus" />
          </div>
        </div>
      </div>
      {!isAtEnd && chain}
    </div>
  );
}
