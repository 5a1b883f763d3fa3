/*
 * Draws one song slide as a card: a poster, a column of words, and pills, with the live part
 * placed after the section. The hooks supply three facts about the row (loading, download percent,
 * recorded issue), and these are combined with the song's own display to decide whether the card
 * reads as missing.
 */
import { FILE_MISSING_COPY } from '../../../../../../shared/customer-copy/files';
import { cardTitle } from '../../../../../../shared/playlists/editor/slide-title';
import { songArrangementTitle } from '../../../../../../shared/playlists/editor/song-card';
import type { SongSlideView } from '../../../../../../shared/playlists/playlist-rows';
import { SongPoster, useSongCardDisplay } from '../../../../kit/faces/song-poster';
import { Words } from '../../../../kit/faces/words';
import { Spell } from '../../../../window/spelling/spelling';
import { leadingPills } from '../../facts/card-pills';
import { useIsLoading, useSlideDownload, useSlideIssue } from '../../placed-files';
import { CARD_LOADING, PosterLoading, SlideSection, SlideTile, SlideWordsColumn } from './card-parts';
import type { FaceProps } from './face';
import { fileUrlOf } from './slide-face';

/** A song, as the store's posters show it, with the arrangement that it plays. */
export function SongFace({ row, song, live }: FaceProps & { readonly song: SongSlideView }) {
  const display = useSongCardDisplay(song);
  const isLoading = useIsLoading(row);
  const percent = useSlideDownload(row);
  // A song that is still loading or being downloaded is not called missing. The test is against
  // null because 0 is a real percent: a download that has just begun gives 0, so missing stays
  // false.
  const missing = display.missing && !isLoading && percent === null;
  // A reason recorded for the slide wins over the general words for an undownloaded file.
  const issue = useSlideIssue(row)?.reason ?? (missing ? FILE_MISSING_COPY.notDownloaded : null);
  const artwork = fileUrlOf(song.artworkUrl);
  return (
    <>
      <SlideSection
        picture={
          <div>
            <SongPoster display={display}>{isLoading && <PosterLoading />}</SongPoster>
          </div>
        }
        missing={missing}
        percent={percent}
        pills={[...leadingPills(row), ...display.pills]}
        identity={
          <>
            {artwork && <SlideTile src={artwork} />}
            <SlideWordsColumn
              title={isLoading ? <Spell>{CARD_LOADING}</Spell> : cardTitle(row)}
              lines={[!display.missing && !isLoading && <Words of={songArrangementTitle(song)} />]}
              issue={issue}
              percent={percent}
            />
          </>
        }
      />
      {live}
    </>
  );
}
