/*
 * Draws the card of a single slide. The media type decides between a picture card and a sound
 * card, and both leave the slide's own file, with its title, issue, download and pills, to the
 * same section. A sound with something to see gets a second section above that one, for its
 * backdrop. The line about the running service goes under whichever section comes first.
 */
import { playbackFaultLine } from '../../../../../../shared/customer-copy/files';
import { toFileUrl } from '../../../../../../shared/files/file-url';
import {
  audioBackgroundDisplay,
  type BackdropDisplay,
  hasAudioBackground,
} from '../../../../../../shared/playlists/editor/backdrop-display';
import { ownPictureUrl, unmeasuredAudio, unpicturedVideo } from '../../../../../../shared/playlists/editor/slide-media';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { cardTitle } from '../../../../../../shared/playlists/editor/slide-title';
import { DEFAULT_FILL_COLOUR } from '../../../../../../shared/slides/look/background-value';
import { backgroundColourTitle } from '../../../../../../shared/slides/look/colour-presets';
import { textOverlayOf } from '../../../../../../shared/slides/look/text-overlay';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { Words } from '../../../../kit/faces/words';
import { useAudioLength, useVideoPoster } from '../../../../kit/stills/use-stills';
import { Spell } from '../../../../window/spelling/spelling';
import { UNAVAILABLE_SLIDE } from '../../copy';
import { usePlaylists } from '../../editor';
import { leadingPills, settingPills } from '../../facts/card-pills';
import { useIsLoading, usePlacedFile, useSlideDownload, useSlideIssue } from '../../placed-files';
import { CARD_LOADING, PosterLoading, SlideSection, SlideWordsColumn } from './card-parts';
import type { FaceProps } from './face';

/** A picture, a film, a colour, or a sound with what is seen behind it. */
export const SlideFace = (props: FaceProps) =>
  props.row.media_type === 'audio' ? <SoundFace {...props} /> : <PictureFace {...props} />;

function PictureFace({ row, live }: FaceProps) {
  // Where there is no film to capture, the hook below is still called, with undefined, because
  // hooks must run in the same order at each render.
  const film = unpicturedVideo(row);
  const captured = useVideoPoster(film?.fileId, film?.url);
  const isLoading = useIsLoading(row);
  // A background slide looks up the empty key, as does a slide without a background type; neither
  // has an entry, so no badge is drawn. A type of "image" gives "Background Image".
  const backdrop = BACKDROP_BADGES[row.slide_type === 'background' ? '' : (row.audio_background_type ?? '')];
  return (
    <>
      <OwnSection
        row={row}
        picture={
          <div>
            <div className="qx-poster" style={{ backgroundColor: fillOf(row) }}>
              <ReadablePicture
                sources={[fileUrlOf(row.preview_image_path), captured, ownPictureUrl(row)]}
                retry={row.availability_status}
                fit={row.image_fit}
                otherwise={!isLoading && row.slide_type !== 'background' && <Icon name="image" />}
                words={textOverlayOf(row)}
              />
              {isLoading && <PosterLoading />}
              {backdrop && (
                <span className="qx-on-picture">
                  <Spell>{backdrop}</Spell>
                </span>
              )}
            </div>
          </div>
        }
        tile={<ProductTile row={row} />}
      />
      {live}
    </>
  );
}

/** Copied out of a slideshow, a slide may have no colour of its own: it stands on black. */
const fillOf = ({ background_color: colour, slide_type: type, group_id: slideshow }: SlideRow): string | undefined =>
  colour ?? (type === 'background' && !slideshow ? DEFAULT_FILL_COLOUR : undefined);

/**
 * Types without an entry, such as a colour, get no badge.
 */
const BACKDROP_BADGES: Readonly<Record<string, string | undefined>> = {
  image: 'Background Image',
  video: 'Background Video',
};

/**
 * Draws the backdrop first, if there is one, then the sound itself. The live line is placed twice
 * under opposite conditions, so that it follows the first section in both cases and is drawn once.
 */
function SoundFace({ row, live }: FaceProps) {
  const sound = unmeasuredAudio(row);
  // Called for its effect alone: the answer isn't used here, and the call can't be made
  // conditional.
  useAudioLength(sound?.fileId, sound?.url);
  const backdrop = useSoundBackdrop(row);
  // Stock sounds take their picture from the preview; others prefer the thumbnail stored as a path
  // to the one given as a URL.
  const own = row.stock ? row.preview_image_path : (row.thumbnail_path ?? row.thumbnail_url);
  return (
    <>
      {backdrop && <BackdropSection row={row} backdrop={backdrop} />}
      {backdrop && live}
      <OwnSection
        row={row}
        isSound
        picture={
          <ReadablePicture
            className="qx-slide-tile"
            sources={[fileUrlOf(own)]}
            retry={row.availability_status}
            otherwise={
              <span className="qx-slide-tile">
                <Icon name="music" />
              </span>
            }
          />
        }
      />
      {!backdrop && live}
    </>
  );
}

/** The slide's own file: its name, what keeps it from playing, and what was set. */
function OwnSection({
  row,
  picture,
  tile,
  isSound = false,
}: {
  readonly row: SlideRow;
  readonly picture: React.ReactNode;
  /**
   * Stands before the words; a sound card passes none, since its picture is already of that size.
   */
  readonly tile?: React.ReactNode;
  readonly isSound?: boolean;
}) {
  const flags = usePlaylists((state) => state.flags);
  const issue = useSlideIssue(row);
  // Null while nothing is being fetched. A number takes away the missing look and the issue's
  // text, since the download is what mends them.
  const percent = useSlideDownload(row);
  const isLoading = useIsLoading(row);
  // The variant belongs to the file's own title, so it is dropped under a title that the operator
  // has typed, and while the slide still waits for its song.
  const variant = row.custom_title || row.awaits_song ? null : row.variant_title;
  // Only these two statuses give the card its missing look; another issue shows as text alone. A
  // missing file that is 40 per cent downloaded no longer counts as missing, because percent isn't
  // null.
  const isGone = issue?.status === 'missing' || issue?.status === 'missing_local';
  // The issue's reason comes first, with a general text where it is blank. Only a slide without an
  // issue falls back on the line about its playback fault.
  return (
    <SlideSection
      picture={picture}
      isSound={isSound}
      missing={isGone && percent === null}
      percent={percent}
      pills={[...leadingPills(row), ...settingPills(row, flags)]}
      identity={
        <>
          {tile}
          <SlideWordsColumn
            title={isLoading ? <Spell>{CARD_LOADING}</Spell> : cardTitle(row)}
            lines={[variant]}
            issue={issue ? issue.reason || UNAVAILABLE_SLIDE : playbackFaultLine(row.playback_fault)}
            percent={percent}
          />
        </>
      }
    />
  );
}

function ProductTile({ row }: { readonly row: SlideRow }) {
  // Stock slides get no product picture: their only source is null.
  const source = row.stock ? null : fileUrlOf(row.thumbnail_path ?? row.thumbnail_url);
  return <ReadablePicture className="qx-slide-tile" sources={[source]} retry={row.availability_status} />;
}

/** What is seen while a sound plays; null for nothing, and until its file is known. */
function useSoundBackdrop(row: SlideRow): BackdropDisplay | null {
  const { audio_background_type: type, audio_background_id: id } = row;
  // Only an image or a video refers to a file. For a colour, or for no background at all, the hook
  // is asked with null instead of being skipped.
  const read = usePlacedFile(type === 'image' || type === 'video' ? id : null);
  if (!read) return null;
  // A background that has been set wins over the words. They are drawn over it all the same, since
  // the section below reads the overlay itself.
  if (hasAudioBackground(row)) {
    return audioBackgroundDisplay(row, read, backgroundColourTitle);
  }
  // Words alone stand on black.
  return textOverlayOf(row) && WORDS_ALONE;
}

/**
 * Stands in for a background where there are only words. Its fill keeps the placeholder icon away,
 * and as no file is behind it, it can't be missing.
 */
const WORDS_ALONE: BackdropDisplay = {
  title: { copy: 'Text' },
  subtitle: '',
  fill: '#000000',
  thumbnailUrl: null,
  pillText: 'Background Colour',
  kind: 'color',
  objectFit: null,
  pills: [],
  missing: false,
};

/**
 * Draws what the room sees during a sound, with the slide's words over it. Words alone give the
 * pills "Background Colour" and "Text", in that order.
 */
function BackdropSection({ row, backdrop }: { readonly row: SlideRow; readonly backdrop: BackdropDisplay }) {
  const overlay = textOverlayOf(row);
  // Also a colour takes the image icon; only a video differs.
  const icon = backdrop.kind === 'video' ? 'film' : 'image';
  const words = overlay ? [{ icon: 'font', text: 'Text' }] : [];
  return (
    <SlideSection
      picture={
        <div>
          <div className="qx-poster" style={{ backgroundColor: backdrop.fill ?? undefined }}>
            <ReadablePicture
              sources={[backdrop.thumbnailUrl]}
              fit={backdrop.objectFit}
              otherwise={backdrop.fill ? null : <Icon name={icon} />}
              words={overlay}
            />
          </div>
        </div>
      }
      missing={backdrop.missing}
      pills={[{ icon, text: backdrop.pillText }, ...backdrop.pills, ...words]}
      identity={<SlideWordsColumn title={<Words of={backdrop.title} />} lines={[backdrop.subtitle]} />}
    />
  );
}

/**
 * Null passes through, so callers can list a path that may be absent among their sources without a
 * check.
 */
export const fileUrlOf = (path: string | null): string | null => path && toFileUrl(path);
