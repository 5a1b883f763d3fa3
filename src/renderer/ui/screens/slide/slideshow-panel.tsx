/*
 * Shows the settings of one slideshow and lets them be changed. The row and its slides come from
 * the playlists store, and what has been typed but may not be stored yet comes from the slide
 * store; both are joined into one form. That form, with the row, the settings and a `change` bound
 * to this slideshow, goes into a context, from which the sections read instead of taking props.
 * The layout depends on whether the slideshow counts as a single entry or is shown in full with
 * its slides.
 */
import { type ReactNode, useEffect } from 'react';
import { useStore } from 'zustand';
import { runningOrder } from '../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../shared/playlists/editor/slide-row';
import { showsAsEntry, slideshowConfig, slideshowHasVisual } from '../../../../shared/slides/slideshow/healed-settings';
import { DropZone } from '../../kit/drops/drop-zone';
import { NotesSection } from '../../kit/panel/notes-section';
import { PanelFoot } from '../../kit/panel/panel-foot';
import { SidePanel } from '../../kit/panel/side-panel';
import { useCardPreviews } from '../../kit/preview/use-card-previews';
import { NO_WORDS, TextOverlayFields } from '../../kit/words/text-overlay-fields';
import { usePlaylists, usePlaylistsStore } from '../playlists/editor';
import { useSlideStore } from './state/slide-store';
import { Backdrop } from './views/backdrop';
import { Children } from './views/slideshow/children';
import { Finish, Rotation, TitleSection } from './views/slideshow/fields';
import { Issues, SlideshowHead } from './views/slideshow/head';
import { Music } from './views/slideshow/music';
import { OpenSlideshowContext, useOpenSlideshow } from './views/slideshow/open-slideshow';

/** The panel beside the running order: several slides over one background and one piece of music, or these alone. */
export function SlideshowPanel({ slideId }: { readonly slideId: string }) {
  // A slide that is no longer in the running order has no row, and then nothing is rendered.
  const row = usePlaylists(({ slides }) => runningOrder(slides).row(slideId));
  return row && <SlideshowSettings row={row} />;
}

function SlideshowSettings({ row }: { readonly row: SlideRow }) {
  const { slideshows } = useSlideStore();
  const { markSlideshowFullView, duplicateSlide, copySlide, confirmDeleteSlide } = usePlaylistsStore();
  const children = usePlaylists(({ slides }) => runningOrder(slides).childrenOf(row.id));
  const isFullView = usePlaylists(({ fullViewIds }) => fullViewIds.has(row.id));
  // Lays the typed fields over the stored row. Only this row's typed entry is subscribed to, so
  // typing for another slide doesn't render this panel again.
  const form = slideshows.shown(
    row,
    useStore(slideshows.typed, (typed) => typed[row.id]),
  );
  // Read from the stored row, not from the form: the choice and order of the sections follow what
  // is stored.
  const settings = slideshowConfig(row);
  const isEntry = showsAsEntry(settings, children, isFullView);
  // It stays a slideshow when its last slide is taken out of it.
  useEffect(() => {
    // Done in an effect because it writes to the store that this component reads while it renders.
    // `isFullView` goes back into `showsAsEntry`, which is how the mark outlasts the last slide.
    if (!isEntry) markSlideshowFullView(row.id);
  }, [isEntry, row.id, markSlideshowFullView]);

  // An entry leads with what it mainly is: the backdrop if it has something to see, otherwise the
  // music. Rotation and finish are left out there, as there are no slides to turn. The keys stay
  // the same in each layout, so React moves a section that changes place and keeps its state.
  const sections: readonly ReactNode[] = isEntry
    ? [
        ...(slideshowHasVisual(settings)
          ? [<Behind key="behind" />, <Music key="music" />]
          : [<Music key="music" />, <Behind key="behind" />]),
        <Words key="words" />,
      ]
    : [
        <Children key="slides" />,
        <Behind key="behind" />,
        <Music key="music" />,
        <Rotation key="rotation" />,
        <Finish key="finish" />,
      ];
  // Takes just the fields that changed; the others are left as they are.
  const change = (changed: Partial<typeof form>) => slideshows.change(row.id, changed);
  return (
    <OpenSlideshowContext value={{ row, children, settings, isEntry, form, change }}>
      <SidePanel label="Slideshow settings">
        <DropZone
          noun="slide"
          text="Images and videos become slides."
          busyTitle="Adding files…"
          onDrop={(files) => slideshows.drop(row, files)}
        >
          <SlideshowHead />
          <div className="qx-panel-body qx-scroll">
            <Issues />
            {sections}
            <TitleSection />
            <NotesSection value={form.presenterNotes} onChange={(presenterNotes) => change({ presenterNotes })} />
            <PanelFoot
              onDuplicate={() => void duplicateSlide(row.id)}
              onCopy={() => void copySlide(row.id)}
              onRemove={() => void confirmDeleteSlide(row.id)}
            />
          </div>
        </DropZone>
      </SidePanel>
    </OpenSlideshowContext>
  );
}

/**
 * The backdrop section, drawn from the form so that a new choice is seen before it is stored. The
 * slideshow's own words are previewed over it only for an entry, since the full layout has no
 * section for editing them. The present backdrop is handed to the picker as the one that a new
 * choice replaces.
 */
function Behind() {
  const { row, form, isEntry } = useOpenSlideshow();
  const { slideshows } = useSlideStore();
  const previews = useCardPreviews('playlists');
  return (
    <Backdrop
      value={form.backdrop}
      words={isEntry ? form : NO_WORDS}
      isSlideshow
      previews={previews}
      onPick={() => slideshows.pickBackdrop(row, form.backdrop)}
      onChange={(backdrop) => slideshows.setBackdrop(row, backdrop)}
    />
  );
}

/**
 * Removing the words writes the empty set of text fields through the same `change`, so backdrop,
 * music and notes stay untouched.
 */
function Words() {
  const { form, change } = useOpenSlideshow();
  return <TextOverlayFields value={form} onChange={change} onRemove={() => change(NO_WORDS)} />;
}
