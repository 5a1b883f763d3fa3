/*
 * Previews the slide that Next would bring on air, as a picture with its title, in a large or a
 * compact form. The size is kept in the playback store, not in this component, so it outlasts an
 * unmount. At the end of the playlist the same frame stays and holds the closing words instead.
 */
import { slideWords } from '../../../../../../shared/playback/slide-words';
import { IconButton } from '../../../../kit/controls/icon-button';
import { Spell } from '../../../../window/spelling/spelling';
import { displayTitleOf } from '../../facts/slide-facts';
import { stagePictures } from '../../facts/thumbnails';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { upNextSlide } from '../../state/selectors';
import { SlideThumb } from '../slide-thumb';

/** What Next brings on air. */
export function UpNext() {
  const { setUpNextCompact } = usePlayback();
  const isCompact = usePlaybackStore((state) => state.upNextCompact);
  const next = usePlaybackStore(upNextSlide);
  // With two pictures the front one lies inside the back one and carries the words. With one
  // picture, front is undefined and the back carries them, so they are never drawn twice.
  const [back, front] = stagePictures(next);
  const words = next && slideWords(next);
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
        <SlideThumb className="next-slide-thumbnail qx-up-next-thumb" {...back} words={front ? null : words}>
          {front && <SlideThumb className="qx-up-next-front" {...front} words={words} />}
          {!next && !isCompact && <End />}
        </SlideThumb>
        <div className="qx-up-next-title">{next ? displayTitleOf(next) : isCompact && <End />}</div>
      </div>
    </section>
  );
}

/**
 * Without a next slide this appears exactly once: in the picture when large, beside it when
 * compact.
 */
const End = () => (
  <span className="qx-up-next-end">
    <Spell>End of playlist</Spell>
  </span>
);
