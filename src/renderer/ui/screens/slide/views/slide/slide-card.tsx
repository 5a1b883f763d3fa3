/*
 * Draws the card for a slide's media, in one form for a slide with a file and another for a plain
 * colour. Row, form and file state come from `useOpenSlide`. The file card gathers a poster
 * picture, a preview source and a callback for the media element, then hands all of them to a
 * single poster component. Because the fit, words and levels are read from the form, the poster
 * follows the fields as they are edited. Full playback goes through `doors.play` with the row's
 * id.
 */
import { useEffect, useState } from 'react';
import { playbackFaultLine } from '../../../../../../shared/customer-copy/files';
import { toFileUrl } from '../../../../../../shared/files/file-url';
import {
  slideHasPreviewClip,
  slidePosterIsPlayable,
  unpicturedVideo,
} from '../../../../../../shared/playlists/editor/slide-media';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import type { ImageFit } from '../../../../../../shared/slides/look/appearance';
import { textOverlayOf } from '../../../../../../shared/slides/look/text-overlay';
import { FileCard, FilePlayRow, fileInfoRowShown } from '../../../../kit/file-card/file-card';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { setPreviewLevels } from '../../../../kit/preview/stage/preview-output';
import { usePosterPreview } from '../../../../kit/preview/use-card-previews';
import { useVideoPoster } from '../../../../kit/stills/use-stills';
import { useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists } from '../../../playlists/editor';
import { slideFileFacts, slidePreviewSource } from '../../facts/file-facts';
import type { SlideForm } from '../../facts/form/slide-form';
import { useSlideStore } from '../../state/slide-store';
import { ChangeMedia } from './change-media';
import { EnginePoster } from './engine-poster';
import { useOpenSlide } from './open-slide';

/** A slide's own file: how the room will see it, its preview in the same place, and the way to play it there. */
export function MediaCard() {
  const { row, file, form, previews } = useOpenSlide();
  const { doors } = useSlideStore();
  const spell = useSpell();
  // The first listed issue for this slide gives the reason; with none listed it stays undefined.
  const reason = usePlaylists(({ issues }) => issues.find(({ slideId }) => slideId === row.id)?.reason);
  const poster = useSlidePoster(row, form.imageFit);
  const isPicture = row.media_type === 'image';
  const isAway = file === 'away';
  // An away file is explained by its issue, or by the stock line when none is listed. The playback
  // fault is only looked at when the file is not away.
  const line = isAway ? (reason ?? 'File unavailable') : playbackFaultLine(row.playback_fault);
  const isPlayable = slidePosterIsPlayable(row);
  const source = isPlayable ? slidePreviewSource(row) : null;
  // Called on every render, with a null source for a slide that can't play, because a hook may not
  // be skipped.
  const preview = usePosterPreview(previews, source);
  const mediaRef = useFormLevels(form);
  const facts = slideFileFacts(row, form.keyOffset);
  // A playable slide without a preview source goes to `EnginePoster`. One with a source, or one
  // that isn't playable, goes to `PreviewPoster`.
  const Poster = isPlayable && !source ? EnginePoster : PreviewPoster;
  // Props written after a spread win: `badges` replaces the one from `facts`, so an away file
  // shows none, and `title` replaces any title in `preview`. Keep the spreads first.
  return (
    <FileCard
      {...facts}
      badges={isAway ? [] : facts.badges}
      fileId={row.file_id ?? ''}
      className="qx-steps-back"
      reason={line && spell(line)}
      infoRow={isAway || fileInfoRowShown(row.stock, poster.posterUrl !== null)}
      poster={
        <Poster
          {...preview}
          {...(row.file_id && { fileId: row.file_id })}
          title={facts.title}
          mediaType={row.media_type === 'audio' ? 'audio' : 'video'}
          {...poster}
          posterFallback={isPicture ? 'image' : 'video'}
          durationSeconds={row.duration_seconds}
          previewLabel={slideHasPreviewClip(row) ? 'Preview' : null}
          splitTrack={form.splitTrack}
          missing={isAway}
          {...(reason && { missingReason: reason })}
          words={textOverlayOf(form)}
          mediaRef={mediaRef}
        />
      }
    >
      {file === 'here' && <FilePlayRow label={isPicture ? 'Preview' : 'Play'} onPlay={() => void doors.play(row.id)} />}
      <ChangeMedia />
    </FileCard>
  );
}

/** A colour has no file to tell of. */
export function ColourCard() {
  const { row, form } = useOpenSlide();
  const { doors } = useSlideStore();
  // With no colour set, a slide of its own falls back to black, while one inside a slideshow is
  // see-through.
  const empty = row.group_id === null ? '#000000' : 'transparent';
  return (
    <article className="qx-card qx-steps-back">
      <PreviewPoster posterFill={form.background_color ?? empty} words={textOverlayOf(form)} />
      <FilePlayRow label="Preview" onPlay={() => void doors.play(row.id)} />
      <ChangeMedia />
    </article>
  );
}

/** How a slide looks in small: as the room sees it, else by the picture of its item, which fills the card. */
function useSlidePoster(row: SlideRow, fit: ImageFit) {
  const film = unpicturedVideo(row);
  const taken = useVideoPoster(film?.fileId, film?.url);
  // `||` also passes over an empty string, so the order is preview image, then the still taken
  // from the video, then the item's thumbnail.
  const own = toFileUrl(row.preview_image_path) || taken;
  const posterUrl = own || toFileUrl(row.thumbnail_path ?? row.thumbnail_url) || null;
  // The chosen fit goes along only with the first two pictures; a thumbnail gets null.
  return { posterUrl, posterFit: own ? fit : null };
}

/** A preview sounds as loud as the fields say, while they are moved. */
function useFormLevels({ volume, splitTrack, leftVolume, rightVolume }: SlideForm) {
  const hasMixer = usePlaylists((state) => state.flags.splitTrackMixerEnabled);
  // Held in state and not in a ref, so that the effect runs again when another media element is
  // mounted.
  const [element, setElement] = useState<HTMLMediaElement | null>(null);
  useEffect(() => {
    if (!element) return;
    // The form counts in percent, but a media element takes 0 to 1 and throws outside that range:
    // 80 becomes 0.8.
    element.volume = volume / 100;
    // With the mixer, the left level stays at 1 and only the right follows its field: a
    // `rightVolume` of 40 gives 1 and 0.4.
    if (hasMixer) setPreviewLevels(element, 1, rightVolume / 100);
    else if (splitTrack) setPreviewLevels(element, leftVolume / 100, rightVolume / 100);
  }, [element, volume, hasMixer, splitTrack, leftVolume, rightVolume]);
  // The setter serves as a callback ref, which React calls with the element on mount and with null
  // on unmount.
  return setElement;
}
