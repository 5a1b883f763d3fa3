/*
 * Draws the buttons for previous, play or pause, and next, with their looks taken from the
 * playback store and their presses sent to the context. Composed as a single, it drops the steps
 * to other slides, but next stays while a pad holds, since it is then the way on into the song.
 */
import { Button, type ButtonProps } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { useSpell } from '../../../../window/spelling/spelling';
import { useKeyHint } from '../../state/key-hints';
import { useComposeAsSingle, usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectPadHolds } from '../../state/selectors';

/** Back, play and on. A song that holds on its pad goes on into the music instead. */
export function TransportButtons({
  size,
  className = 'main-controls',
}: {
  readonly size?: ButtonProps['size'];
  /**
   * Takes the place of the default class and is not added to it.
   */
  readonly className?: string;
}) {
  const { previous, togglePlayPause, next } = usePlayback();
  // Before there is a snapshot it counts as not playing, so the button offers play.
  const isPlaying = usePlaybackStore(({ snapshot }) => snapshot?.isPlaying ?? false);
  const padHolds = usePlaybackStore(selectPadHolds);
  const isSingle = useComposeAsSingle();
  const spell = useSpell();
  const previousHint = useKeyHint('previous', 'Previous');
  const playHint = useKeyHint('play', 'Play/Pause');
  // The hint, the spoken label and the class change together with the pad; the command and the
  // handler remain those of next.
  const nextHint = useKeyHint('next', padHolds ? 'Continue' : 'Next');
  return (
    <div className={className}>
      {!isSingle && (
        <Button
          variant="ghost"
          size={size}
          className="playback-nav-btn"
          data-cmd="previous"
          title={previousHint}
          aria-label={spell('Previous slide')}
          onClick={previous}
        >
          <Icon name="backward-step" />
        </Button>
      )}
      <Button
        variant="primary"
        size={size}
        className="playback-play-btn"
        data-cmd="play-pause"
        title={playHint}
        aria-label={spell(isPlaying ? 'Pause' : 'Play')}
        onClick={togglePlayPause}
      >
        <Icon name={isPlaying ? 'pause' : 'play'} />
      </Button>
      {(!isSingle || padHolds) && (
        <Button
          variant="ghost"
          size={size}
          className={`playback-nav-btn ${padHolds ? 'is-continue' : ''}`.trimEnd()}
          data-cmd="next"
          title={nextHint}
          aria-label={spell(padHolds ? 'Continue' : 'Next slide')}
          onClick={next}
        >
          <Icon name="forward-step" />
        </Button>
      )}
    </div>
  );
}
