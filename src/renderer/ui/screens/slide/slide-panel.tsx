/*
 * Shows everything that can be set for the selected slide. The row comes from the playlists store,
 * and from it, its file's state, its form and the flags comes the list of sections to draw. The
 * sections take no props: they read the open slide from a context and send their changes back
 * through its change function, which passes them to the slide store's forms. The context must
 * therefore wrap the head as well as the body.
 */
import { type ComponentType, useEffect, useMemo, useRef } from 'react';
import { runningOrder } from '../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../shared/playlists/editor/slide-row';
import { NotesSection } from '../../kit/panel/notes-section';
import { PanelFoot } from '../../kit/panel/panel-foot';
import { SidePanel } from '../../kit/panel/side-panel';
import { reportPreviews } from '../../kit/preview/stage/preview-reports';
import { useCardPreviews } from '../../kit/preview/use-card-previews';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { usePlaylists, usePlaylistsStore } from '../playlists/editor';
import { useSlideDownload } from '../playlists/placed-files';
import { fileStateOf, type SlideSection, slideSettingsSections } from './facts/sections';
import { useSlideStore } from './state/slide-store';
import { SlideAudio, SlideFill, SlideText, SoundBackdrop } from './views/slide/backdrop-sections';
import { AddAudio } from './views/slide/change-media';
import { OpenSlideContext, useOpenSlide, useSlideForm } from './views/slide/open-slide';
import { ImageDisplay } from './views/slide/picture-sections';
import { ColourCard, MediaCard } from './views/slide/slide-card';
import { SlideHead } from './views/slide/slide-head';
import { Availability, Downloading } from './views/slide/slide-notices';
import { KeyTempo, SplitTrack, Volume } from './views/slide/sound-sections';
import { Loop, Timing } from './views/slide/time-sections';
import { Trim } from './views/slide/trim';
import { SongArrangement } from './views/song/song-arrangement';
import { SongCard } from './views/song/song-card';
import { SongNotice } from './views/song/song-notice';
import { SongSimple } from './views/song/song-simple';

/** The panel beside the running order: all that the selected slide can be told. */
export function SlidePanel({ slideId }: { readonly slideId: string }) {
  // A slide that has left the running order has no row, and the panel then draws nothing. The
  // settings are a component of their own, so their hooks can count on a row.
  const row = usePlaylists(({ slides }) => runningOrder(slides).row(slideId));
  return row && <SlideSettings row={row} />;
}

/**
 * Typed over every section name, so a new name without a component fails to compile. The order
 * here means nothing: the list of sections decides which are drawn and in what order.
 */
const SECTIONS: Readonly<Record<SlideSection, ComponentType>> = {
  songNotice: SongNotice,
  songPreview: SongCard,
  songSimple: SongSimple,
  songArrangement: SongArrangement,
  downloading: Downloading,
  availability: Availability,
  backgroundPreview: ColourCard,
  fileCard: MediaCard,
  backgroundColour: SlideFill,
  audioBackground: SoundBackdrop,
  addAudio: AddAudio,
  slideAudio: SlideAudio,
  textOverlay: SlideText,
  volume: Volume,
  splitTrack: SplitTrack,
  timing: Timing,
  imageFit: ImageDisplay,
  loop: Loop,
  trim: Trim,
  keyTempo: KeyTempo,
  notes: Notes,
  actions: Actions,
};

function SlideSettings({ row }: { readonly row: SlideRow }) {
  const { forms } = useSlideStore();
  // What counts is whether there is a download for this slide at all, not how far it has come.
  const file = fileStateOf(row, useSlideDownload(row) !== null);
  const form = useSlideForm(row);
  const flags = usePlaylists((state) => state.flags);
  const previews = useCardPreviews('playlists');
  const panel = usePreviewReports();
  // Kept the same object until one of its parts changes; otherwise each drawing of the panel would
  // redraw all that reads the context. The change function is tied to this row's id and takes only
  // the fields that differ.
  const slide = useMemo(
    () => ({ row, file, form, previews, change: (change: Partial<typeof form>) => forms.change(row.id, change) }),
    [row, file, form, previews, forms],
  );
  return (
    <OpenSlideContext value={slide}>
      <SidePanel ref={panel} label="Slide settings">
        <SlideHead />
        <div className="qx-panel-body qx-scroll">
          {slideSettingsSections(row, file, form, flags).map((section) => {
            // The capital letter matters: JSX would take a lower-case name for an HTML element.
            const Section = SECTIONS[section];
            return <Section key={section} />;
          })}
        </div>
      </SidePanel>
    </OpenSlideContext>
  );
}

/** For the element whose previews are reported. */
function usePreviewReports() {
  const { reporting } = useShellApi();
  const log = useRendererLog();
  const panel = useRef<HTMLElement>(null);
  // React fills the ref before it runs effects, so the element is there by now. What the call
  // returns becomes the effect's cleanup, run when the panel goes or either dependency changes.
  useEffect(() => (panel.current ? reportPreviews(panel.current, { reporting, log }) : undefined), [reporting, log]);
  return panel;
}

/**
 * Passes on the notes alone, so an edit here leaves the form's other fields as they are.
 */
function Notes() {
  const { form, change } = useOpenSlide();
  return <NotesSection value={form.presenterNotes} onChange={(presenterNotes) => change({ presenterNotes })} />;
}

/**
 * These act on the whole slide through the playlists store and need only its id; the form plays no
 * part.
 */
function Actions() {
  const { row } = useOpenSlide();
  const { duplicateSlide, copySlide, confirmDeleteSlide } = usePlaylistsStore();
  return (
    <PanelFoot
      onDuplicate={() => void duplicateSlide(row.id)}
      onCopy={() => void copySlide(row.id)}
      onRemove={() => void confirmDeleteSlide(row.id)}
    />
  );
}
