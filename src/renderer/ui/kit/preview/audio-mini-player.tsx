/*
 * Plays one sound in a single line: a button, a bar to seek by, and the time. The owner gives and
 * takes the address, and without one the button merely asks for it through onPlay. With one, the
 * media element is mounted and its events drive the button, the position and the length, while
 * presses and keys act on the element through a ref. The button is the same in both states, so it
 * keeps the focus while the address comes and goes.
 */
import { type KeyboardEvent, type MouseEvent, useRef, useState } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import './audio-mini-player.css';
import { PreviewMedia } from './stage/preview-media';

export interface AudioMiniPlayerProps {
  /** What plays; without one the player waits to be started. */
  readonly src?: string | null | undefined;
  /**
   * Drawn before the button; without it there is no picture and no gap kept for one.
   */
  readonly posterUrl?: string | null | undefined;
  readonly title?: string | null | undefined;
  /**
   * Used until the sound tells its own length.
   */
  readonly durationSeconds?: number | null | undefined;
  readonly durationFormatted?: string | null | undefined;
  readonly onPlay?: (() => void) | undefined;
  /** For an owner who then takes the address away. */
  readonly onPause?: (() => void) | undefined;
  readonly onEnded?: (() => void) | undefined;
  readonly onError?: (() => void) | undefined;
  /** Under the time: what one hears. */
  readonly previewLabel?: string | null | undefined;
  readonly hideTime?: boolean;
  readonly mediaRef?: ((element: HTMLMediaElement | null) => void) | undefined;
  readonly fileId?: string | undefined;
}

/**
 * How far one press of an arrow key moves, in seconds.
 */
const STEP_SEC = 5;

/** Its owner decides what plays. */
export function AudioMiniPlayer({
  src,
  posterUrl,
  title,
  durationSeconds,
  durationFormatted,
  onPlay,
  onPause,
  onEnded,
  onError,
  previewLabel,
  hideTime = false,
  mediaRef,
  fileId,
}: AudioMiniPlayerProps) {
  const spell = useSpell();
  const element = useRef<HTMLMediaElement | null>(null);
  // An address counts as playing before the element has said so, so the button offers Pause while
  // the sound still loads.
  const [isPlaying, setIsPlaying] = useState(Boolean(src));
  const [positionSec, setPositionSec] = useState(0);
  const [loadedSec, setLoadedSec] = useState<number | null>(null);
  const [shown, setShown] = useState(src);
  // Another address begins anew, but the button stays, and with it the focus: the next key pauses what this one began.
  if (shown !== src) {
    setShown(src);
    setIsPlaying(Boolean(src));
    setPositionSec(0);
    setLoadedSec(null);
  }
  // The sound's own length goes before the one the owner gave; 0 means that neither is known.
  const lengthSec = loadedSec ?? durationSeconds ?? 0;
  // At 30 of 120 seconds this is 0.25, a bar filled to 25%. The limit of 1 keeps the bar within
  // its track if the position runs beyond the length given.
  const share = lengthSec > 0 ? Math.min(1, positionSec / lengthSec) : 0;

  function seek(wanted: number) {
    if (!element.current) return;
    // With 120 seconds, 123 becomes 120 and -2 becomes 0. While the length is unknown there is no
    // upper limit.
    const seconds = Math.max(0, lengthSec > 0 ? Math.min(wanted, lengthSec) : wanted);
    element.current.currentTime = seconds;
    // Set at once, so the bar moves without waiting for the element's next time update.
    setPositionSec(seconds);
  }

  function seekTo({ clientX, currentTarget }: MouseEvent<HTMLElement>) {
    const { left, width } = currentTarget.getBoundingClientRect();
    // A press 50 pixels into a bar of 200 is a quarter, so 30 of 120 seconds. A bar without width
    // or a sound without length has no place to point at.
    if (width > 0 && lengthSec > 0) seek(((clientX - left) / width) * lengthSec);
  }

  function seekByKey(event: KeyboardEvent) {
    const steps: Partial<Record<string, number>> = {
      ArrowRight: positionSec + STEP_SEC,
      ArrowUp: positionSec + STEP_SEC,
      ArrowLeft: positionSec - STEP_SEC,
      ArrowDown: positionSec - STEP_SEC,
      Home: 0,
      End: lengthSec,
    };
    const wanted = steps[event.key];
    // Other keys go on untouched, so Tab still leaves the bar.
    if (wanted === undefined) return;
    // Otherwise the arrows, Home and End would scroll what lies around the bar as well.
    event.preventDefault();
    seek(wanted);
  }

  // The owner's onPause is called from here alone: a pause that the element reports by itself
  // changes the button and isn't passed on. Going on with a sound doesn't call onPlay either,
  // since the address is already there.
  function toggle() {
    if (!src) onPlay?.();
    else if (isPlaying) {
      element.current?.pause();
      // While it loads, it pauses without a word.
      setIsPlaying(false);
      onPause?.();
    } else element.current?.play().catch(() => setIsPlaying(false));
  }

  const word = spell(isPlaying ? 'Pause' : 'Play');
  // The owner's ready text is used while no length in seconds is known; with neither, it reads
  // 0:00.
  const length = lengthSec > 0 || !durationFormatted ? minutesAndSeconds(lengthSec) : durationFormatted;
  const bar = <div className="playback-progress-filled" style={{ width: `${share * 100}%` }} />;
  return (
    <div className="qx-audio-player" data-media-type="audio" data-file-id={fileId}>
      {posterUrl && (
        <span className="qx-row-thumb">
          <img src={posterUrl} alt={title ?? ''} loading="lazy" />
        </span>
      )}
      <Button
        variant="ghost"
        size="sm"
        className="qx-close"
        title={word}
        aria-label={title ? `${word} ${title}` : word}
        onClick={toggle}
      >
        <Icon name={isPlaying ? 'pause' : 'play'} />
      </Button>
      {src ? (
        <div
          className="qx-seek-bar"
          role="slider"
          tabIndex={0}
          aria-label={spell('Seek')}
          aria-valuemin={0}
          aria-valuemax={Math.round(lengthSec)}
          aria-valuenow={Math.round(positionSec)}
          aria-valuetext={minutesAndSeconds(positionSec)}
          onClick={seekTo}
          onKeyDown={seekByKey}
        >
          {bar}
        </div>
      ) : (
        <div className="qx-seek-bar disabled">{bar}</div>
      )}
      <span className="qx-detail">
        {!hideTime && (
          <div>
            {minutesAndSeconds(positionSec)} / {length}
          </div>
        )}
        {previewLabel && <div>{spell(previewLabel)}</div>}
      </span>
      {src && (
        <PreviewMedia
          kind="audio"
          src={src}
          mediaRef={(playing) => {
            // Null comes through here too when the element goes, so that neither this player nor
            // its owner holds on to it.
            element.current = playing;
            mediaRef?.(playing);
          }}
          onPlay={() => setIsPlaying(true)}
          onPause={() => setIsPlaying(false)}
          onEnded={() => {
            setIsPlaying(false);
            onEnded?.();
          }}
          onError={() => {
            setIsPlaying(false);
            onError?.();
          }}
          onDurationChange={({ currentTarget: { duration } }) => {
            // An element's duration is NaN before it is known and infinite for an endless stream;
            // then the length given by the owner stays.
            if (Number.isFinite(duration) && duration > 0) setLoadedSec(duration);
          }}
          onTimeUpdate={({ currentTarget }) => setPositionSec(currentTarget.currentTime)}
        />
      )}
    </div>
  );
}

/** "62:05" */
export function minutesAndSeconds(seconds: number | null | undefined): string {
  // 3725.9 becomes 3725, which is 62 minutes and 5 seconds. Null, NaN and infinity give 0:00, as
  // does a negative number, and there is no place for hours.
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(Number(seconds))) : 0;
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
