/*
 * Lays out the editing side of the playlists screen: the open playlist with its head, notices and
 * slides, a stub's notice, a loading sign, or a hint when there is none of these. The top
 * component chooses by ids from the store, while the parts below read what they need from the same
 * store themselves. Edits and playback are calls on that store, so no playlist data is passed down
 * apart from whether there are slides.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { CLOUD_PLAYLISTS_COPY, PLAYLIST_EDITOR_COPY } from '../../../../../../shared/customer-copy/playlists';
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import { counted } from '../../../../../../shared/words/counted';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Menu } from '../../../../kit/menus/menu';
import { MenuDivider, MenuItem } from '../../../../kit/menus/menu-item';
import { stills } from '../../../../kit/stills/stills';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { isLive, usePlaylists, usePlaylistsStore } from '../../editor';
import { playlistTotal } from '../../facts/playlist-length';
import { StubView } from '../cloud/stub-view';
import { SlideList } from '../order/slide-list';
import { EditorNotices } from './notices';
import { useEditorKeys } from './use-editor-keys';
import './editor.css';

/** The open playlist, or what to do while there is none. */
export function Editor() {
  // Selecting the id alone keeps this component from rendering again at each edit of the playlist.
  // The id also keys the scroll area, so another playlist gets a new one that starts at the top.
  const playlistId = usePlaylists(({ playlist }) => playlist?.id);
  // Opening is independent of what is already shown: the loading sign is added beside an open
  // playlist or stub and doesn't replace it. It only holds back the hint to select a playlist.
  const isOpening = usePlaylists(({ openingId }) => openingId !== null);
  const stubId = usePlaylists(({ currentStub }) => currentStub?.server_id);
  const { posterCaptured, cloud } = usePlaylistsStore();
  // Changes the wording of the loading sign alone; a download with no openingId set shows nothing
  // here.
  const isDownloading = useStore(cloud.state, ({ downloading }) => downloading !== null);
  // Whatever onSaved returns becomes the effect's cleanup, so it is run when the editor unmounts
  // or posterCaptured changes identity.
  useEffect(() => stills.onSaved(posterCaptured), [posterCaptured]);
  useEditorKeys();
  return (
    <>
      {playlistId ? (
        <section className="qx-editor">
          <EditorHead />
          <div className="qx-order-scroll qx-scroll" key={playlistId}>
            <EditorNotices />
            <SlideList />
          </div>
        </section>
      ) : (
        !stubId && !isOpening && <NothingOpen />
      )}
      {stubId && <StubView key={stubId} />}
      {isOpening && (
        <div className="qx-editor-loading" role="status">
          <span className="qx-spinner" />
          <Spell>{isDownloading ? CLOUD_PLAYLISTS_COPY.downloadingPlaylist : 'Loading…'}</Spell>
        </div>
      )}
    </>
  );
}

function NothingOpen() {
  return (
    <section className="qx-empty qx-editor-empty">
      <Icon name="list" />
      <h2 className="qx-title">
        <Spell>Select a playlist</Spell>
      </h2>
      <p>
        <Spell>Choose a playlist from the list or create a new one</Spell>
      </p>
    </section>
  );
}

/**
 * Shows the title, the size of the playlist and its actions. Save to cloud returns a promise that
 * is dropped, so its course is shown elsewhere from the cloud's state. The add button opens the
 * picker with its place set to the end of the order.
 */
function EditorHead() {
  const spell = useSpell();
  const store = usePlaylistsStore();
  const title = usePlaylists(({ playlist }) => playlist?.title);
  const slides = usePlaylists((state) => state.slides);
  // Counts the cards of the running order and not the raw slides, so the number follows what
  // runningOrder makes of them. The same count decides whether the play button is the main one.
  const count = runningOrder(slides).cards.length;
  return (
    <header className="qx-editor-head">
      <div className="qx-editor-title">
        <h1 className="qx-title qx-line">{title}</h1>
        <div className="qx-detail qx-line">
          <Spell>{`${counted(count, 'slide')} • ${playlistTotal(slides).label}`}</Spell>
        </div>
      </div>
      <Button
        variant="text"
        className="qx-save-to-cloud"
        title={spell('Save to cloud')}
        onClick={() => void store.cloud.save()}
      >
        <Icon name="cloud-arrow-up" />
        <span>
          <Spell>Save to cloud</Spell>
        </span>
      </Button>
      <Menu
        trigger={<Icon name="gear" />}
        triggerClassName="qx-btn btn-theme-icon"
        triggerLabel={spell('Playlist options')}
        align="end"
      >
        <MenuItem icon="pen" onClick={store.openEditDialog}>
          <Spell>Edit details</Spell>
        </MenuItem>
        <MenuItem icon="copy" onClick={store.openDuplicateDialog}>
          <Spell>Duplicate</Spell>
        </MenuItem>
        <MenuDivider />
        <MenuItem icon="trash" danger onClick={store.confirmDeletePlaylist}>
          <Spell>Delete playlist</Spell>
        </MenuItem>
      </Menu>
      <Button variant="ghost" onClick={() => store.openPicker({ place: { kind: 'end' } })}>
        <Icon name="plus" />
        <span>
          <Spell>{PLAYLIST_EDITOR_COPY.addSlide}</Spell>
        </span>
      </Button>
      <PlayButtons hasSlides={count > 0} />
    </header>
  );
}

/** Play; and while the playlist is on air, what becomes of its edits. */
function PlayButtons({ hasSlides }: { readonly hasSlides: boolean }) {
  // Moves through three states: off air it offers Play, on air without changes it is a disabled
  // sign, and on air with changes it offers Revert and Apply.
  const store = usePlaylistsStore();
  const isOnAir = usePlaylists(isLive);
  const counts = usePlaylists(({ liveDiff }) => liveDiff?.counts);
  // An empty playlist only loses the primary look; the button can still be pressed, and
  // startPlayback has to deal with having no slides.
  if (!isOnAir) {
    return (
      // On an empty playlist the one main action is to fill it.
      <Button variant={hasSlides ? 'primary' : 'ghost'} onClick={store.startPlayback}>
        <Icon name="play" />
        <span>
          <Spell>Play</Spell>
        </span>
      </Button>
    );
  }
  // No diff yet and a diff of zero changes look the same, so Revert and Apply appear once there is
  // something to act on.
  if (!counts || counts.total === 0) {
    return (
      <Button variant="ghost" disabled>
        <Icon name="circle-play" />
        <span>
          <Spell>Playing…</Spell>
        </span>
      </Button>
    );
  }
  // The label counts upcoming changes while the buttons depend on the total. With a total of 3 and
  // 2 upcoming, the number in the label is 2; with a total of 3 and none upcoming it reads "Apply
  // changes" with no number.
  return (
    <>
      <Button variant="ghost" onClick={store.revertLiveChanges}>
        <Spell>Revert</Spell>
      </Button>
      <Button variant="primary" onClick={store.applyLiveChanges}>
        <Spell>{counts.upcoming > 0 ? `Apply ${counted(counts.upcoming, 'change')}` : 'Apply changes'}</Spell>
      </Button>
    </>
  );
}
