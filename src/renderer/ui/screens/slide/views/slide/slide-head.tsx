/*
 * Builds the header of the slide panel and the way out of it. The title, subtitle and thumbnail
 * come from `slidePanelHeader`, which is given the row and, where the backdrop leads, a
 * description of that backdrop. The row's `group_id` decides the way out: a slide of its own can
 * close the panel, and one in a slideshow gets a button that selects the slideshow.
 */
import { audioBackgroundDisplay } from '../../../../../../shared/playlists/editor/backdrop-display';
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import { backgroundColourTitle } from '../../../../../../shared/slides/look/colour-presets';
import { wordsOf } from '../../../../../../shared/words/wording';
import { Icon } from '../../../../kit/controls/icon';
import { VideoFormatLabel } from '../../../../kit/file-card/file-card';
import { ItemHeader } from '../../../../kit/item/item-header';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../../playlists/editor';
import { usePlacedFile } from '../../../playlists/placed-files';
import { backdropFileId, isVisualFirst } from '../../facts/backdrop';
import { slidePanelHeader } from '../../facts/panel-header';
import { useOpenSlide } from './open-slide';

/** What is open, and the way out: to the running order, or to the slideshow that the slide belongs to. */
export function SlideHead() {
  const { row, form } = useOpenSlide();
  const { closePanel } = usePlaylistsStore();
  const spell = useSpell();
  const leads = isVisualFirst(row, form);
  // Asks for a file only when the backdrop leads; otherwise the hook still runs, with null.
  const file = usePlacedFile(leads ? backdropFileId(form) : null);
  // The second argument has three states: null when the backdrop doesn't lead, 'pending' while its
  // file has not been found, and the finished display after that.
  const { title, subtitle, thumbnail, videoFormat, compact } = slidePanelHeader(
    row,
    leads ? (file ? audioBackgroundDisplay(form, file, backgroundColourTitle) : 'pending') : null,
  );
  // A grouped slide gets no `onClose`, so the header and the back button never both offer a way
  // out.
  return (
    <>
      <ItemHeader
        title={'copy' in title ? spell(title.copy) : wordsOf(title)}
        variantTitle={subtitle}
        thumbnail={thumbnail}
        compact={compact}
        onClose={row.group_id === null ? closePanel : undefined}
      >
        {videoFormat && <VideoFormatLabel />}
      </ItemHeader>
      {row.group_id !== null && <BackToSlideshow slideId={row.id} slideshowId={row.group_id} />}
    </>
  );
}

function BackToSlideshow({ slideId, slideshowId }: { readonly slideId: string; readonly slideshowId: string }) {
  const { select } = usePlaylistsStore();
  const slides = usePlaylists((state) => runningOrder(state.slides).childrenOf(slideshowId));
  // `findIndex` counts from 0, so the slide at index 2 of five reads "Slide 3 of 5".
  const place = slides.findIndex(({ id }) => id === slideId) + 1;
  return (
    <button type="button" className="qx-back-row" onClick={() => select({ kind: 'slide', id: slideshowId })}>
      <Icon name="chevron-left" />
      <Spell>Back to slideshow</Spell>
      <span className="qx-back-place">
        <Spell>{`Slide ${place} of ${slides.length}`}</Spell>
      </span>
    </button>
  );
}
