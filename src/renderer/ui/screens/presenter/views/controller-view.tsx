/*
 * Draws the whole presenter screen, or only a locked panel when an item can't be played. The
 * components take their data from the playback store themselves, so little is passed down. What is
 * decided here is the layout: the mode classes on the outer element, the sidebar that a single
 * goes without, and the error line under the slide.
 */
import { isNoAudioSlide } from '../facts/slide-facts';
import { useComposeAsSingle, usePlayback, usePlaybackStore } from '../state/playback-context';
import './controller-view.css';
import { PresenterHeader } from './header/presenter-header';
import { PresentationOverlay } from './presentation/presentation-overlay';
import { usePresentationChrome } from './presentation/use-presentation-chrome';
import { PresenterNotes } from './sidebar/presenter-notes';
import './sidebar/sidebar.css';
import { SlideList } from './sidebar/slide-list';
import { UpNext } from './sidebar/up-next';
import { SlideInfo } from './slide-info';
import { SongControls } from './song/song-controls';
import { AdvanceOverlay } from './stage/advance-overlay';
import { BufferingOverlay } from './stage/buffering-overlay';
import { CountInBox } from './stage/count-in-box';
import { CountdownBox } from './stage/countdown-box';
import { LiveStageView } from './stage/live-stage-view';
import { LockedPanel } from './stage/locked-panel';
import './stage/stage.css';
import { ControlsBar } from './transport/controls-bar';
import { useFocusGuard } from './use-keys';

/** The screen that a service is run from. */
export function ControllerView() {
  const lockedMessage = usePlaybackStore((state) => state.lockedMessage);
  // Called before the choice below, so the guard works for the locked panel too and the hooks keep
  // their order.
  useFocusGuard(usePlayback());
  // The panel replaces the presenter entirely: Presenter is unmounted, and whatever its components
  // hold in local state starts afresh when the message is cleared.
  return lockedMessage ? <LockedPanel message={lockedMessage} /> : <Presenter />;
}

/**
 * Turns the state into class names that the style sheets can hang on. With no current slide the
 * comparisons for image and background are simply false.
 */
function Presenter() {
  const isSingle = useComposeAsSingle();
  const isPresenting = usePlaybackStore((state) => state.mode === 'presentation');
  const isImage = usePlaybackStore((state) => state.currentSlide?.mediaType === 'image');
  const isBackground = usePlaybackStore((state) => state.currentSlide?.slideType === 'background');
  const isSilent = usePlaybackStore((state) => isNoAudioSlide(state.currentSlide));
  const error = usePlaybackStore((state) => state.error);
  // Read once and used for both the cursor class and the overlay, so the two appear and go
  // together.
  const showsChrome = usePresentationChrome();
  // Conditions that fail leave false or another empty entry, which the filter drops before
  // joining. A single picture gets both single-media-mode and single-image-mode; the same picture
  // in a playlist gets neither.
  const look = [
    'playback-presenter qx-presenter',
    isSingle && 'single-media-mode',
    isSingle && isImage && 'single-image-mode',
    isSingle && isBackground && 'single-background-mode',
    isPresenting && 'presentation-active',
    isSilent && 'current-slide-no-audio',
    showsChrome && 'cursor-visible',
  ];
  // The buffering, countdown and count-in boxes are children of the stage view, while
  // AdvanceOverlay is its sibling. For a single the sidebar is not hidden but left out, so its
  // song controls, notes and lists are not mounted at all.
  return (
    <div className={look.filter(Boolean).join(' ')} data-part="presenter">
      <PresenterHeader />
      <div className="qx-presenter-content">
        <main className="qx-presenter-main">
          <div className="qx-current-slide">
            <LiveStageView>
              <BufferingOverlay />
              <CountdownBox />
              <CountInBox />
            </LiveStageView>
            <ControlsBar />
            <AdvanceOverlay />
          </div>
          <SlideInfo />
          {error && (
            <div role="alert" className="qx-presenter-error">
              {error}
            </div>
          )}
        </main>
        {!isSingle && (
          <aside className="qx-presenter-sidebar qx-groups qx-scroll">
            <SongControls />
            <UpNext />
            <PresenterNotes />
            <SlideList />
          </aside>
        )}
      </div>
      <PresentationOverlay visible={showsChrome} />
    </div>
  );
}
