import { memo } from 'react';
import { useStore } from 'zustand';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { IconButton } from '../../../../kit/controls/icon-button';
import { SongStripBlocks } from '../../../../kit/strip/song-strip-blocks';
import { songEditing } from '../../../../window/ports/song-editor-port';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { isSongEditPreviewSession } from '../../state/selectors';
import type { PlaybackState } from '../../state/state';
import './song-strip.css';
import { useOnAirStrip } from './use-on-air-strip';

/** The song on air in the seek bar's place: a press on a section has it play next. */
export function SongStrip() {
  const slideId = usePlaybackStore((state) => state.currentSlide?.id);
  const isSeen = usePlaybackStore((state) => !state.mini);
  return isSeen && <Strip key={slideId} />;
}

function Strip() {
  const { tapSongStrip, seekSongStrip, dismissStripTapHint } = usePlayback();
  const view = useOnAirStrip();
  const isHeld = usePlaybackStore(selectSongHeld);
  const pads = useSongPads();
  if (!view) return null;
  return (
    <div className="qx-song-strip">
      <SongStripBlocks
        view={view}
        {...pads}
        onTapItem={(itemId) => {
          dismissStripTapHint();
          tapSongStrip(itemId);
        }}
        onSeek={isHeld ? seekSongStrip : undefined}
      />
      <EditSong />
      <TapHint />
    </div>
  );
}

/** Asks for the song's pad where it is on this computer, and names it where it isn't. */
export function useSongPads() {
  const { tapSongPad } = usePlayback();
  const isHere = usePlaybackStore((state) => Boolean(state.currentSlide?.song?.padUrl));
  const padKey = usePlaybackStore((state) => state.currentSlide?.song?.padKey ?? null);
  return { onTapPad: isHere ? tapSongPad : undefined, missingPadKey: isHere ? null : padKey };
}

/** The main process holds the slide on air as a song: what is pressed before that does nothing. */
const selectSongHeld = ({ songOnAir, currentSlide }: PlaybackState) =>
  songOnAir !== null && songOnAir.slideId === currentSlide?.id;

/** Drawn apart from the sections, which move many times a second. */
const EditSong = memo(function EditSong() {
  const { openSongEditor } = usePlayback();
  const isHeld = usePlaybackStore(selectSongHeld);
  // The editor is open already, under its own preview.
  const isPreview = usePlaybackStore(isSongEditPreviewSession);
  const name = useSpell()('Edit song');
  if (isPreview) return null;
  return (
    <Button
      variant="ghost"
      className="qx-edit-song"
      data-cmd="edit-song"
      title={name}
      aria-label={name}
      disabled={!isHeld}
      onClick={openSongEditor}
    >
      <Icon name="pen" />
    </Button>
  );
});

const selectTapHintShows = (state: PlaybackState) => !state.stripTapHintDismissed && selectSongHeld(state);

const TapHint = memo(function TapHint() {
  const { dismissStripTapHint } = usePlayback();
  const isShown = usePlaybackStore(selectTapHintShows);
  // Over the editor, a press only moves the editor.
  const isEditing = useStore(songEditing, (editing) => editing !== null);
  if (!isShown || isEditing) return null;
  return (
    <div className="qx-tap-hint" role="note">
      <Icon name="hand-pointer" />
      <Spell>Click a section to play it next</Spell>
      <IconButton icon="xmark" label="Close" size="sm" onClick={dismissStripTapHint} />
    </div>
  );
});
