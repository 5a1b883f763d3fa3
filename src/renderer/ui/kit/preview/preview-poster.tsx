/*
 * Chooses what stands in a preview's place: a one-line button, the audio player, the playing
 * video, or a poster that may be pressed. The order of the choices matters, as the first that fits
 * is returned. It never fetches an address itself: a press calls onPlay, and the owner answers
 * with loading and later expandedSrc. What it does remember is the still that failed to load and
 * the measured size of the one that did. The face reports both back, and they decide whether the
 * still is drawn and where the words over it go.
 */
import { type ReactNode, useState } from 'react';
import { FILE_MISSING_COPY } from '../../../../shared/customer-copy/files';
import type { ImageFit } from '../../../../shared/slides/look/appearance';
import type { PictureSize, TextOverlay } from '../../../../shared/slides/look/text-overlay';
import { useSpell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { NearPicture } from '../faces/near-picture';
import { sizeOf } from '../faces/readable-picture';
import { SlideWords } from '../faces/slide-words';
import { AudioMiniPlayer, type AudioMiniPlayerProps } from './audio-mini-player';
import { PreviewMedia } from './stage/preview-media';

export interface PreviewPosterProps
  extends Pick<
    AudioMiniPlayerProps,
    | 'posterUrl'
    | 'title'
    | 'onPlay'
    | 'onPause'
    | 'durationSeconds'
    | 'durationFormatted'
    | 'previewLabel'
    | 'hideTime'
    | 'fileId'
    | 'mediaRef'
  > {
  /** A colour, where there is no still. */
  readonly posterFill?: string | null | undefined;
  /** How a still takes its place; it fills it by itself. */
  readonly posterFit?: ImageFit | null | undefined;
  /** The glyph of what has neither. */
  readonly posterFallback?: 'video' | 'image' | undefined;
  readonly mediaType?: 'video' | 'audio';
  /** What plays now. */
  readonly expandedSrc?: string | null | undefined;
  readonly onExpandedEnded?: () => void;
  readonly onExpandedError?: () => void;
  /**
   * Handed on to the playing video alone; a sound doesn't get it.
   */
  readonly splitTrack?: boolean;
  /** A second preview of a list: one line until it is pressed. */
  readonly collapsed?: boolean;
  /** Its address is being asked for. */
  readonly loading?: boolean;
  /**
   * Adds a class and a warning sign over the poster. It doesn't keep the poster from being
   * pressed.
   */
  readonly missing?: boolean;
  readonly missingReason?: string;
  /** A slide's words over it, as the room sees them. */
  readonly words?: TextOverlay | null;
  /** They have the whole slide, and not its picture alone. */
  readonly areWordsWide?: boolean;
  /** What else is drawn over the picture. */
  readonly overlay?: ReactNode;
}

/** What a file looks like, and its preview in the same place. Its owner finds the address, and asks leave to play it. */
export function PreviewPoster(props: PreviewPosterProps) {
  const {
    expandedSrc,
    mediaType = 'video',
    onPlay,
    collapsed = false,
    words,
    areWordsWide = false,
    title,
    fileId,
  } = props;
  // Holds the address and not just a yes or no, so a new posterUrl is tried at once although the
  // last one failed.
  const [unreadable, setUnreadable] = useState<string | null>(null);
  const [size, setSize] = useState<PictureSize | null>(null);
  const still = props.posterUrl && props.posterUrl !== unreadable ? props.posterUrl : null;

  // Made once and used over both the poster and the playing video, so the words stay when the
  // picture starts to move. Words are set within the picture's measured shape, or over the whole
  // slide if they are wide or there is no still.
  const overlay = (
    <>
      {words && <SlideWords overlay={words} picture={still && !areWordsWide ? size : null} />}
      {props.overlay}
    </>
  );

  // Once there is an address the bar gives way to the full preview. Without onPlay there would be
  // nothing to press, so collapsed then has no effect.
  if (collapsed && !expandedSrc && onPlay) return <CollapsedBar {...props} onPlay={onPlay} />;
  // Comes before the look at expandedSrc, so a sound has the same player with and without an
  // address. Were they two branches, the button would be made anew and lose the focus. Words and
  // overlay aren't drawn for a sound.
  if (mediaType === 'audio') {
    return (
      <AudioMiniPlayer
        {...pick(props)}
        src={expandedSrc}
        posterUrl={still}
        onEnded={props.onExpandedEnded}
        onError={props.onExpandedError}
      />
    );
  }
  if (expandedSrc) {
    return (
      <div className="qx-poster" data-file-id={fileId}>
        <PreviewMedia
          kind="video"
          controls
          src={expandedSrc}
          poster={still ?? undefined}
          splitTrack={props.splitTrack ?? false}
          mediaRef={props.mediaRef}
          onEnded={props.onExpandedEnded}
          onError={props.onExpandedError}
        />
        {overlay}
      </div>
    );
  }
  const face = <PosterFace {...props} {...{ still, overlay }} onShown={setSize} onUnreadable={setUnreadable} />;
  // Nothing to show and nothing to press. A still that can't be read counts as none, so a poster
  // that had just that disappears when it fails.
  if (!still && !props.posterFill && !props.posterFallback && !onPlay) return null;
  // Without the second class a space would be left at the end.
  const look = `qx-poster ${props.missing ? 'qx-poster-missing' : ''}`.trimEnd();
  if (!onPlay) return <div className={look}>{face}</div>;
  return <PlayablePoster {...{ look, face, title, fileId, onPlay }} loading={props.loading ?? false} />;
}

/**
 * The whole poster is one button, so what is laid over the face shouldn't be a button itself.
 * While loading, the spinner takes the place of the word, and the name read aloud stays the same.
 */
function PlayablePoster({
  look,
  face,
  title,
  fileId,
  loading,
  onPlay,
}: {
  readonly look: string;
  readonly face: ReactNode;
  readonly title: string | null | undefined;
  readonly fileId: string | undefined;
  readonly loading: boolean;
  readonly onPlay: () => void;
}) {
  const name = useSpell()('Preview');
  return (
    <button
      type="button"
      className={look}
      aria-label={title ? `${name} ${title}` : name}
      data-file-id={fileId}
      onClick={onPlay}
    >
      {face}
      {loading ? (
        <span className="qx-spinner" />
      ) : (
        <span className="qx-on-picture">
          <Icon name="play" />
          {name}
        </span>
      )}
    </button>
  );
}

/**
 * A still goes before a colour, and a colour before a glyph. Words, overlay and warning sign come
 * after them and so lie in front. The size can't be known before the image has loaded, which is
 * why it is reported from there.
 */
function PosterFace({
  still,
  posterFill,
  posterFit,
  posterFallback,
  missing = false,
  missingReason = FILE_MISSING_COPY.onDisk,
  overlay,
  onShown,
  onUnreadable,
}: PreviewPosterProps & {
  readonly still: string | null;
  readonly onShown: (size: PictureSize) => void;
  readonly onUnreadable: (address: string) => void;
}) {
  const reason = useSpell()(missingReason);
  return (
    <>
      {still ? (
        <NearPicture
          src={still}
          style={fitted(posterFit)}
          onLoad={({ currentTarget }) => onShown(sizeOf(currentTarget))}
          onError={() => onUnreadable(still)}
        />
      ) : posterFill ? (
        <span className="qx-poster-fill" style={{ backgroundColor: posterFill }} />
      ) : (
        posterFallback && <Icon name={posterFallback === 'video' ? 'film' : 'image'} />
      )}
      {overlay}
      {missing && <i className="fa-solid fa-triangle-exclamation" role="img" title={reason} aria-label={reason} />}
    </>
  );
}

/**
 * Without a fit no inline style is set, and the style sheet decides.
 */
const fitted = (fit: ImageFit | null | undefined) => (fit ? { objectFit: fit } : undefined);

/**
 * Disabled while loading, so a second press can't ask for the address again.
 */
function CollapsedBar({
  mediaType = 'video',
  loading = false,
  fileId,
  onPlay,
}: PreviewPosterProps & { readonly onPlay: () => void }) {
  const spell = useSpell();
  // Loading takes the place of either wording, but the music or play glyph still depends on the
  // kind of media.
  const words = mediaType === 'audio' ? 'Play audio' : 'Preview';
  return (
    <Button
      variant="ghost"
      className="qx-w-100"
      data-media-type={mediaType}
      data-file-id={fileId}
      disabled={loading}
      onClick={onPlay}
    >
      {loading ? <span className="qx-spinner" /> : <Icon name={mediaType === 'audio' ? 'music' : 'play'} />}
      <span>{spell(loading ? 'Loading...' : words)}</span>
    </Button>
  );
}

/**
 * Names what the audio player takes, so that words, overlay and the like don't reach it. The
 * poster's address is left out, since the caller passes the still that has been checked. hideTime
 * gets a definite false, as the player's type has no place for an explicit undefined.
 */
const pick = ({
  title,
  onPlay,
  onPause,
  durationSeconds,
  durationFormatted,
  previewLabel,
  hideTime,
  fileId,
  mediaRef,
}: PreviewPosterProps) => ({
  title,
  onPlay,
  onPause,
  durationSeconds,
  durationFormatted,
  previewLabel,
  fileId,
  mediaRef,
  hideTime: hideTime ?? false,
});
