/*
 * Draws the first column of the playlists screen: a head with buttons, an optional search field,
 * and one group of rows. The list reads playlists and stubs from the shared playlists store,
 * narrows both by the same trimmed query and puts the title being downloaded from the cloud above
 * them. The rows hold no state of their own: each asks the store whether it is the open one, and a
 * press calls openEditor for a playlist or openStub for a stub. What was typed into the search is
 * the one piece of state that lives here, and it is gone when the list unmounts.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { toFileUrl } from '../../../../../../shared/files/file-url';
import type { SongSlideView } from '../../../../../../shared/playlists/playlist-rows';
import { counted } from '../../../../../../shared/words/counted';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { searchEscapeHandler } from '../../../../kit/controls/search-escape';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { useSongCardDisplay } from '../../../../kit/faces/song-poster';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { type ListedPlaylist, usePlaylists, usePlaylistsStore } from '../../editor';
import { matchesSearch, orderedPlaylists, playlistSearchOffered } from '../../facts/listed-playlist';
import { formatDurationShort } from '../../facts/playlist-length';
import './playlist-list.css';

/** All playlists of this computer, the latest change first. */
export function PlaylistList() {
  const store = usePlaylistsStore();
  // Null is kept apart from an empty array here: both give no rows, but only the empty array may
  // lead to the message that there are no playlists.
  const playlists = usePlaylists((state) => state.playlists);
  const stubs = usePlaylists((state) => state.stubs);
  const [typed, setTyped] = useState('');
  // Only full playlists count towards offering the search; stubs don't, although the query filters
  // them too.
  const isSearchOffered = playlistSearchOffered(playlists?.length ?? 0);
  // Without the field on screen the query must be empty. Otherwise text typed earlier would go on
  // hiding rows after the list had shrunk, with no field left to clear it. Trimming makes "
  // easter " search for "easter", and blanks alone count as no search.
  const query = isSearchOffered ? typed.trim() : '';
  // The order is made before the filter, so a search takes rows out but never rearranges the ones
  // that stay.
  const found = orderedPlaylists(playlists ?? []).filter(
    ({ title, description }) => query === '' || matchesSearch(query, title, description),
  );
  // A stub may have no title. It is matched under the same word that its row shows, so typing
  // "untitled" is compared with what the user reads.
  const foundStubs = stubs.filter(({ title }) => query === '' || matchesSearch(query, title ?? UNTITLED));
  // Stubs count as content: no playlists found and one stub found makes 1, so the rows are drawn
  // and not the empty message. While playlists is null this stays false, whatever the sums say.
  const isEmpty = playlists !== null && found.length + foundStubs.length === 0;
  // Undefined while nothing is being downloaded. A title here opens the rows even when the list is
  // empty, and holds back the invitation to create a first playlist. With a query that finds
  // nothing, both the arriving row and the message about the search are shown.
  const arriving = useStore(store.cloud.state, ({ downloading }) => downloading?.title);
  const spell = useSpell();

  return (
    <section className="qx-first-column qx-playlist-list">
      <header className="qx-playlist-list-head">
        <h2 className="qx-title">Playlists</h2>
        <Button
          variant="text"
          size="sm"
          title={spell('Download from cloud')}
          onClick={() => void store.cloud.openList()}
        >
          <Icon name="cloud-arrow-down" />
          <span>
            <Spell>Cloud</Spell>
          </span>
        </Button>
        <Button variant="tinted" size="sm" onClick={store.openNewPlaylistDialog}>
          <Icon name="plus" />
          <span>
            <Spell>New</Spell>
          </span>
        </Button>
      </header>
      {isSearchOffered && (
        <label className="qx-search">
          <Icon name="magnifying-glass" />
          <input
            type="search"
            className="form-control"
            placeholder={spell('Search playlists...')}
            aria-label={spell('Search playlists')}
            value={typed}
            onChange={({ currentTarget }) => setTyped(currentTarget.value)}
            onKeyDown={searchEscapeHandler({ isEmpty: typed === '', onClear: () => setTyped('') })}
          />
        </label>
      )}
      {(!isEmpty || arriving) && (
        <div className="qx-playlist-rows qx-scroll" role="group" aria-label={spell('Playlists')}>
          {arriving && <ArrivingRow title={arriving} />}
          {foundStubs.map(({ server_id, title, min_app_version }) => (
            <StubRow key={server_id} serverId={server_id} title={title ?? UNTITLED} minVersion={min_app_version} />
          ))}
          {found.map((playlist) => (
            <PlaylistRow key={playlist.id} playlist={playlist} />
          ))}
        </div>
      )}
      {isEmpty && (!arriving || query !== '') && <EmptyList isSearch={query !== ''} />}
    </section>
  );
}

/**
 * Read only while a component renders, which is after the module has been evaluated, so it may
 * stand below the list that uses it.
 */
const UNTITLED = 'Untitled';

/**
 * A row for a playlist that can be opened. Its picture is a song's still, a file's thumbnail or
 * the list icon, in that order of choice.
 */
function PlaylistRow({ playlist }: { readonly playlist: ListedPlaylist }) {
  const { id, title, server_id, slide_count, total_duration_seconds, first_slide_thumbnail: thumbnail } = playlist;
  const store = usePlaylistsStore();
  const spell = useSpell();
  // The row that was pressed answers at once, whatever its slides take.
  const isOpen = usePlaylists((state) => (state.openingId ?? state.playlist?.id) === id);
  // With nothing on air the left side is undefined, which equals no id, so no row gets the mark.
  const isOnAir = usePlaylists(({ onAir }) => onAir?.playlistId === id);
  // When this comes back empty, the separating dot is left out with it and the second line holds
  // the slide count alone.
  const length = formatDurationShort(total_duration_seconds);
  return (
    <button
      type="button"
      className={`shared-slide-row ${isOpen ? 'selected' : ''}`.trimEnd()}
      data-part="row"
      aria-current={isOpen}
      onClick={() => store.openEditor(id)}
    >
      <span className="qx-row-thumb">
        {thumbnail?.kind === 'song' ? (
          <SongThumb song={thumbnail.song} />
        ) : (
          <ReadablePicture sources={[thumbnail && toFileUrl(thumbnail.url)]} otherwise={<Icon name="list" />} />
        )}
        {isOnAir && <span className="qx-on-air" role="img" title={spell('Playing')} aria-label={spell('Playing')} />}
      </span>
      <span className="qx-row-words">
        <div className="qx-synced">
          <span className="qx-line">{title}</span>
          {server_id && (
            <i
              className="fa-solid fa-cloud"
              role="img"
              title={spell('Synced to cloud')}
              aria-label={spell('Synced to cloud')}
            />
          )}
        </div>
        <div className="qx-line">
          <Spell>{counted(slide_count, 'slide')}</Spell>
          {length && ` · ${length}`}
        </div>
      </span>
      <Icon name="chevron-right" />
    </button>
  );
}

/** Only stills that have been taken: a list of many asks for none. */
function SongThumb({ song }: { readonly song: SongSlideView }) {
  const { posterUrl, fill } = useSongCardDisplay(song, { capture: false });
  // Used only when there is a fill; the undefined merely satisfies the style's type, as null is no
  // valid colour there.
  const colour = <span className="qx-row-thumb-fill" style={{ backgroundColor: fill ?? undefined }} />;
  // The poster comes first, then the plain fill colour, then the music icon when the song has
  // neither.
  return <ReadablePicture sources={[posterUrl]} otherwise={fill ? colour : <Icon name="music" />} />;
}

/** A playlist that is still coming from the cloud. */
const ArrivingRow = ({ title }: { readonly title: string }) => (
  <div className="shared-slide-row" data-part="row" aria-disabled="true">
    <span className="qx-row-thumb qx-row-thumb-empty">
      <Icon name="download" />
    </span>
    <span className="qx-row-words">
      <div className="qx-line">{title}</div>
      <div className="qx-line">
        <Spell>{counted(0, 'slide')}</Spell>
      </div>
    </span>
    <span className="qx-spinner" />
  </div>
);

/**
 * A playlist known by its server id that needs a later app version. It remains a button and can be
 * selected, but it leads to openStub and never to the editor.
 */
function StubRow({
  serverId,
  title,
  minVersion,
}: {
  readonly serverId: string;
  readonly title: string;
  readonly minVersion: string;
}) {
  const store = usePlaylistsStore();
  const spell = useSpell();
  // While some playlist is being opened no stub is marked. If a stub is current and playlist 7 is
  // pressed, openingId becomes 7 and that row lights up at once; without this check two rows would
  // look selected until the opening is done.
  const isOpen = usePlaylists(({ openingId, currentStub }) => !openingId && currentStub?.server_id === serverId);
  return (
    <button
      type="button"
      className={`shared-slide-row qx-row-stub ${isOpen ? 'selected' : ''}`.trimEnd()}
      data-part="row"
      aria-current={isOpen}
      title={spell(`Requires app version ${minVersion} or later`)}
      onClick={() => store.openStub(serverId)}
    >
      <span className="qx-row-thumb qx-row-thumb-empty">
        <Icon name="lock" />
      </span>
      <span className="qx-row-words">
        <div className="qx-line">{title}</div>
        <div className="qx-line">
          <Spell>Update the app to use this playlist</Spell>
        </div>
      </span>
      <Icon name="chevron-right" />
    </button>
  );
}

/**
 * Serves two cases: a search without a match gets the words only, an empty list also gets the
 * button to create a playlist. The flag comes from the trimmed query, so a field holding just
 * blanks counts as no search.
 */
function EmptyList({ isSearch }: { readonly isSearch: boolean }) {
  const { openNewPlaylistDialog } = usePlaylistsStore();
  return (
    <div className="qx-empty">
      <Icon name="music" />
      <strong>
        <Spell>No playlists</Spell>
      </strong>
      <p>
        <Spell>{isSearch ? 'No playlists match your search' : 'Create your first playlist to get started'}</Spell>
      </p>
      {!isSearch && (
        <div className="qx-actions">
          <Button variant="primary" size="sm" pill onClick={openNewPlaylistDialog}>
            <Icon name="plus" />
            <span>
              <Spell>Create a playlist</Spell>
            </span>
          </Button>
        </div>
      )}
    </div>
  );
}
