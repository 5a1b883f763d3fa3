import { useEffect, useRef } from 'react';
import { createTextOverlayElement } from '../../../../../../engine/players/still/text-overlay';
import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import { IconButton } from '../../../../kit/controls/icon-button';
import { Spell } from '../../../../window/spelling/spelling';
import { displayTitleOf } from '../../facts/slide-facts';
import { queueThumbnailSource } from '../../facts/thumbnails';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { upNextSlide } from '../../state/selectors';
import { SlideThumb } from '../slide-thumb';

/** What Next brings on air. */
export function UpNext() {
  const { setUpNextCompact } = usePlayback();
  const isCompact = usePlaybackStore((state) => state.upNextCompact);
  const next = usePlaybackStore(upNextSlide);
  return (
    <section>
      <div className="qx-section-head">
        <h3 className="qx-caption">
          <Spell>Up Next</Spell>
        </h3>
        <IconButton
          icon={isCompact ? 'expand' : 'compress'}
          label={isCompact ? 'Show larger Up Next' : 'Show smaller Up Next'}
          size="sm"
          className="qx-edge-end"
          data-cmd="up-next-size"
          onClick={() => setUpNextCompact(!isCompact)}
        />
      </div>
      <div className={`qx-up-next ${isCompact ? 'compact' : ''}`.trimEnd()}>
        <SlideThumb className="next-slide-thumbnail qx-up-next-thumb" source={queueThumbnailSource(next)}>
          {next ? <Words slide={next} /> : !isCompact && <End />}
        </SlideThumb>
        <div className="qx-up-next-title">{next ? displayTitleOf(next) : isCompact && <End />}</div>
      </div>
    </section>
  );
}

const End = () => (
  <span className="qx-up-next-end">
    <Spell>End of playlist</Spell>
  </span>
);

/** Set as on the stage, at the picture's size. */
function Words({ slide }: { readonly slide: PreparedSlide }) {
  const place = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    const words = createTextOverlayElement(slide);
    if (words) place.current?.append(words);
    return () => words?.remove();
  }, [slide]);
  return <span ref={place} />;
}
