/*
 * Draws the top of the presenter: the time, a row of notices and buttons, and beneath them either
 * the song strip or the state cue with the seek bar, never both. Commands come from usePlayback
 * and state from store selectors, so the buttons written here keep no state of their own.
 * SlideCounter is shared with the presentation overlay. It and PresentButton decide for themselves
 * whether to appear, and return null when they shouldn't.
 */
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { useComposeAsSingle, useLogicalPosition, usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectPresentButtonHidden, selectSongStripShown } from '../../state/selectors';
import { SongStrip } from '../song/song-strip';
import { SeekBar } from '../transport/seek-bar';
import { DisplayNotice, OutputNotice } from './display-notice';
import { DisplayPicker } from './display-picker';
import './header.css';
import { StateCue } from './state-cue';
import { TimeDisplay } from './time-display';

/** The clock, the bar, and the ways out. */
export function PresenterHeader() {
  const { minimise, requestExit } = usePlayback();
  // One flag swaps the whole lower part, so while the song strip stands, StateCue and SeekBar are
  // unmounted rather than hidden.
  const isStripShown = usePlaybackStore(selectSongStripShown);
  const spell = useSpell();
  return (
    <header className="qx-presenter-header">
      <TimeDisplay />
      <div className="qx-presenter-actions">
        <SlideCounter />
        <DisplayNotice />
        <OutputNotice />
        <DisplayPicker />
        <PresentButton />
        <Button
          variant="ghost"
          size="sm"
          data-cmd="minimize-to-mini"
          title={spell('Collapse to mini player')}
          aria-label={spell('Collapse to mini player')}
          onClick={minimise}
        >
          <Icon name="chevron-down" />
        </Button>
        <Button
          variant="ghost"
          size="sm"
          data-cmd="exit-playback"
          title={spell('Exit playback')}
          aria-label={spell('Exit playback')}
          onClick={requestExit}
        >
          <Icon name="xmark" />
        </Button>
      </div>
      {isStripShown ? (
        <SongStrip />
      ) : (
        <div className="qx-progress-block">
          <StateCue />
          <SeekBar />
        </div>
      )}
    </header>
  );
}

/** A slideshow counts once. */
export function SlideCounter() {
  const position = useLogicalPosition();
  // The hook stands first in the condition on purpose. After the || it would be skipped whenever
  // there is no position, and React needs the same hooks in the same order at every render.
  if (useComposeAsSingle() || !position) return null;
  return (
    <div className="qx-slide-counter">
      <b>{position.number}</b> / {position.total}
    </div>
  );
}

/** Only where the room would see it: beside an output window there is nothing to present here. */
function PresentButton() {
  const { togglePresentation } = usePlayback();
  // This changes only the word on the button: togglePresentation is called in both modes.
  const isPresenting = usePlaybackStore((state) => state.mode === 'presentation');
  const spell = useSpell();
  // This reads the store too, so it comes after the other hooks, and a new hook belongs above this
  // return.
  if (usePlaybackStore(selectPresentButtonHidden)) return null;
  return (
    <Button
      variant="primary"
      size="sm"
      data-cmd="toggle-presentation"
      title={spell('Present fullscreen (F)')}
      onClick={togglePresentation}
    >
      <Icon name="expand" />
      <span>
        <Spell>{isPresenting ? 'Exit' : 'Present'}</Spell>
      </span>
    </Button>
  );
}
