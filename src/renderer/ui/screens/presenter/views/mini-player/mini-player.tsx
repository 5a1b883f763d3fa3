/*
 * Keeps the running service visible and controllable in a small bar: a thumbnail, the title,
 * transport, progress and volume. MiniPlayer builds one goBack function and hands it to the
 * thumbnail, the title, the expand button and the playlist strip, so they return to the presenter
 * by the same path. Where the bar stands inside another surface, that path first goes through
 * leaveHost. The parts below subscribe to the store themselves, so a tick of the clock redraws
 * Progress and not the whole bar.
 */
import type { KeyboardEvent } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { displayTitleOf } from '../../facts/slide-facts';
import { slideThumbnailSource } from '../../facts/thumbnails';
import { clockOf } from '../../facts/time/clock';
import { formatCountdown, formatTime } from '../../facts/time/times';
import { STAGE_ERROR_MESSAGE } from '../../stage/failure-latch';
import { useLogicalPosition, usePlayback, usePlaybackStore } from '../../state/playback-context';
import { isSingleSession } from '../../state/selectors';
import { SlideThumb } from '../slide-thumb';
import { BufferingOverlay } from '../stage/buffering-overlay';
import { StageErrorSurface } from '../stage/stage-error-surface';
import { useCountdown } from '../stage/use-countdown';
import { SeekBar } from '../transport/seek-bar';
import { TransportButtons } from '../transport/transport-buttons';
import { VolumeControl } from '../transport/volume-control';
import './mini-player.css';

/**
 * One constant, so that the controls that lead back are announced with the same words.
 */
const RETURN = 'Return to full playback view';

/** The service, while the operator works on another screen. All of it leads back. */
export function MiniPlayer({
  leaveHost,
}: {
  /** Out of the surface that it stands in, which may ask first. */
  readonly leaveHost?: (then: () => void) => void;
}) {
  const { returnToFull, miniClose } = usePlayback();
  // In a single session the bar gets its own class and the strip about the playlist is left out.
  const isSingle = usePlaybackStore(isSingleSession);
  // This picks between the error sentence and null for the surface over the thumbnail. The
  // thumbnail button itself still leads back after a failure.
  const hasFailed = usePlaybackStore((state) => state.stageError);
  const slide = usePlaybackStore((state) => state.currentSlide);
  const spell = useSpell();
  // With a host, returnToFull is handed over as a callback and not called here, so the surface
  // decides when, or whether, it runs. Without one it runs at once. The cross follows the same
  // split: inside a host it goes back as well, and only without a host does it call miniClose.
  const goBack = () => (leaveHost ? leaveHost(returnToFull) : returnToFull());
  return (
    <div className={`qx-mini-player ${isSingle ? 'qx-mini-single' : ''}`.trimEnd()} data-part="mini-player">
      <div className="qx-mini-now">
        <button
          type="button"
          className="qx-mini-thumb"
          data-cmd="mini-thumb"
          aria-label={spell(RETURN)}
          onClick={goBack}
        >
          <SlideThumb className="qx-mini-thumb-face" source={slideThumbnailSource(slide)}>
            <BufferingOverlay mini />
            <StageErrorSurface mini sentence={hasFailed ? STAGE_ERROR_MESSAGE : null} />
          </SlideThumb>
        </button>
        <Title onReturn={goBack} />
      </div>
      <div className="qx-mini-centre">
        <TransportButtons size="sm" className="mini-transport qx-mini-transport" />
        <Progress />
      </div>
      <div className="qx-mini-end">
        <VolumeControl variant="mini" />
        <Button
          variant="ghost"
          size="sm"
          data-cmd="return-to-full"
          title={spell('Return to full view')}
          aria-label={spell(RETURN)}
          onClick={goBack}
        >
          <Icon name="expand" />
        </Button>
        <Button
          variant="ghost"
          size="sm"
          className="mini-close-btn"
          data-cmd="mini-close"
          title={spell('Close')}
          aria-label={spell('Close mini player')}
          onClick={leaveHost ? goBack : miniClose}
        >
          <Icon name="xmark" />
        </Button>
      </div>
      <NowPlaying />
      {!isSingle && <AwarenessStrip onReturn={goBack} />}
    </div>
  );
}

/**
 * A div in the role of a button, so what a real button brings along is supplied by hand: tabIndex
 * for the focus and a key handler for the press. While a countdown runs, it adds a class and a
 * further line with the label and the time left.
 */
function Title({ onReturn }: { readonly onReturn: () => void }) {
  const title = usePlaybackStore((state) => displayTitleOf(state.currentSlide));
  const position = useLogicalPosition();
  const countdown = useCountdown();
  const spell = useSpell();

  function pressed(event: KeyboardEvent): void {
    // Enter and the space bar are what a native button answers to. Other keys pass through
    // untouched.
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Without this the space bar would also scroll whatever lies around the bar.
    event.preventDefault();
    onReturn();
  }

  return (
    <div
      className={`qx-mini-title ${countdown ? 'qx-mini-transitioning' : ''}`.trimEnd()}
      role="button"
      tabIndex={0}
      aria-label={spell(RETURN)}
      onClick={onReturn}
      onKeyDown={pressed}
    >
      <div className="qx-line">{title}</div>
      <div className="qx-line">{position && `${position.number} / ${position.total}`}</div>
      {countdown && (
        <div className="qx-mini-countdown" aria-hidden="true">
          <Icon name="right-left" /> <Spell>{countdown.label}</Spell> <b>{formatCountdown(countdown.remainingSec)}</b>
        </div>
      )}
    </div>
  );
}

function Progress() {
  // Text, not seconds, is selected, so this redraws when the shown time changes and not at every
  // update of the clock.
  const elapsed = usePlaybackStore((state) => formatTime(clockOf(state).elapsedSec));
  const total = usePlaybackStore((state) => formatTime(clockOf(state).totalSec));
  return (
    <div className="qx-mini-progress">
      <span>{elapsed}</span>
      <SeekBar />
      <span>{total}</span>
    </div>
  );
}

/** Spoken as slides change while the presenter is out of sight. */
function NowPlaying() {
  // A slide titled Welcome at place 3 of 12 is spoken as "Now playing: Welcome. Slide 3 of 12."
  // Without a position the second sentence is dropped. Because the region is atomic, the whole
  // text is read even if only the number has changed.
  const title = usePlaybackStore((state) => displayTitleOf(state.currentSlide));
  const position = useLogicalPosition();
  return (
    <div className="visually-hidden" aria-live="polite" aria-atomic="true">
      {`Now playing: ${title}.${position ? ` Slide ${position.number} of ${position.total}.` : ''}`}
    </div>
  );
}

/** Nobody forgets that a playlist runs. */
function AwarenessStrip({ onReturn }: { readonly onReturn: () => void }) {
  // Without a playlist or with an empty title, the strip says just that a playlist is playing,
  // with no colon after it.
  const title = usePlaybackStore((state) => state.playlist?.title);
  const spell = useSpell();
  return (
    <button
      type="button"
      className="mini-awareness-strip qx-awareness-strip"
      data-cmd="return-to-full"
      aria-label={spell(RETURN)}
      onClick={onReturn}
    >
      <Icon name="list" />
      <span>
        <Spell>Playlist playing</Spell>
        {title && `: ${title}`}
      </span>
      <Icon name="chevron-right" />
    </button>
  );
}
