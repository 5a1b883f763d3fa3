/*
 * Draws the card for the song on a slide, in one of two forms. A song that is on this computer
 * gets a card that can be previewed, played in full, changed or reverted; one that isn't gets only
 * its poster and the way to choose other media. Playing and reverting are addressed by the slide's
 * id, so they act on the slide and not on the bare song file.
 */
import { songSeconds } from '../../../../../../shared/playlists/editor/row-timing';
import { songArrangementTitle } from '../../../../../../shared/playlists/editor/song-card';
import type { SongSlideView } from '../../../../../../shared/playlists/playlist-rows';
import { wordsOf } from '../../../../../../shared/words/wording';
import { ArrangementPoster } from '../../../../kit/arrangements/arrangement-poster';
import { SongArrangementCard } from '../../../../kit/arrangements/song-arrangement-card';
import { IconButton } from '../../../../kit/controls/icon-button';
import { SongPoster, useSongCardDisplay } from '../../../../kit/faces/song-poster';
import { useShellApi } from '../../../../window/shell-api';
import { useSpell } from '../../../../window/spelling/spelling';
import { useSlideStore } from '../../state/slide-store';
import { ChangeMedia } from '../slide/change-media';
import { useOpenSlide } from '../slide/open-slide';

/** The song that a slide plays: half a minute of it in the place of its poster, and the way to play it in full. */
export function SongCard() {
  const { song } = useOpenSlide().row;
  if (!song) return null;
  // A null title means that the song isn't on this computer. The check also narrows the title to a
  // string, which is why it is handed on as a prop of its own.
  return song.title === null ? <MissingSong song={song} /> : <ArrangedSong song={song} title={song.title} />;
}

function ArrangedSong({ song, title }: { readonly song: SongSlideView; readonly title: string }) {
  const { row } = useOpenSlide();
  const { doors, songs } = useSlideStore();
  const { playback } = useShellApi();
  const spell = useSpell();
  // revertsTo both decides whether the revert button is drawn and names the arrangement in its
  // label and in the call.
  const { background, author, ccli, copyright, revertsTo } = song;
  // The name comes in two shapes: one with copy is the app's own wording and is spelled, and the
  // other is put into words by wordsOf.
  const name = songArrangementTitle(song);
  // The poster gets prepare as a callback, so drawing the card doesn't itself prepare the slide
  // for playback.
  return (
    <SongArrangementCard
      className="qx-steps-back"
      fileId={song.packageFileId ?? ''}
      title={'copy' in name ? spell(name.copy) : wordsOf(name)}
      songKey={song.key}
      keyOffset={song.keyOffset}
      durationSec={songSeconds(song)}
      playlistOnly={song.playlistOnly}
      poster={
        <ArrangementPoster
          background={background}
          text={{ title, author, ccli, copyright }}
          prepare={() => playback.prepareSlide(row.id)}
        />
      }
      actions={
        revertsTo && (
          <IconButton
            icon="rotate-left"
            size="sm"
            label={`Revert to “${revertsTo.name}”`}
            onClick={() => void songs.revert(row.id, revertsTo.name)}
          />
        )
      }
      onPlay={() => void doors.play(row.id)}
      change={<ChangeMedia />}
    />
  );
}

/** What is still known of a song that isn't on this computer. */
const MissingSong = ({ song }: { readonly song: SongSlideView }) => (
  <article className="qx-card qx-steps-back">
    <SongPoster display={useSongCardDisplay(song)} />
    <ChangeMedia />
  </article>
);
