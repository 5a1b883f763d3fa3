import type { PreparedSong } from '../../../../../../shared/playback/prepared-slide';
import type { SongLive, SongLiveChannel, SongLiveMix } from '../../../../../../shared/playback/song-on-air';
import {
  capoOver,
  withFullMixer,
  withGroup,
  withLyrics,
  withMaster,
  withMix,
  withStem,
} from '../../../../../../shared/songs/live/changes';
import type { LyricDisplayChoice } from '../../../../../../shared/songs/lyrics/lyric-choices';
import type { ArrangementMix } from '../../../../../../shared/songs/mix/channels';
import { ownFullMixerReads } from '../../../../../../shared/songs/mix/full-mixer';
import { isStandaloneSongSlideId } from '../../../../../../shared/songs/slide/unstored-slide-ids';
import { type EditedSong, editSong } from '../../../../window/ports/song-editor-port';
import type { StoreContext } from '../context';
import { selectTransitioning } from '../selectors';
import type { PlaybackState } from '../state';
import type { OwnMoves } from './own-moves';

/**
 * What the operator changes of the song on air, for this play alone. A fader moves at once, and only the slide's own values are
 * left out of what is held; what a tap on the strip does, only the window that sounds the song can decide.
 */
export interface SongActions {
  tapSongStrip(itemId: string): void;
  /** Seconds of the song's own order, as the strip draws it. */
  seekSongStrip(drawnSec: number): void;
  tapSongPad(): void;
  setSongGroup(slideId: string, groupId: string, change: SongLiveChannel): void;
  setSongStem(slideId: string, file: string, change: SongLiveChannel): void;
  takeSongMix(slideId: string, mix: SongLiveMix): void;
  setSongMaster(slideId: string, level: number): void;
  setSongFullMixer(slideId: string, on: boolean): void;
  setSongLyrics(slideId: string, choice: LyricDisplayChoice): void;
  setSongCapo(slideId: string, fret: number): void;
  /** Takes all of this play's changes back. */
  resetSongLive(slideId: string): void;

  setSongControlsOpen(open: boolean): void;
  /** Opens the song's controls, and brings this row of them into view. */
  showSongControl(row: PlaybackState['songControlsAsk']['row']): void;
  /** Opens the Song Editor on the song that plays: later slides don't move it. */
  openSongEditor(): void;
}

export function createSongActions({ api, get, set, call }: StoreContext, moves: OwnMoves): SongActions {
  const { playback } = api;

  const songOf = (slideId: string): PreparedSong | null => {
    const { currentSlide } = get();
    return currentSlide?.id === slideId ? (currentSlide.song ?? null) : null;
  };

  /** The change shows at once where the slide is on air. */
  function change(
    slideId: string,
    changed: (song: PreparedSong, live: SongLive | null) => SongLive | null | undefined,
  ) {
    const song = songOf(slideId);
    const songLive = song ? changed(song, get().songLive) : undefined;
    if (songLive !== undefined) set({ songLive });
  }

  const mix = (slideId: string, changed: (live: SongLive | null, own: ArrangementMix) => SongLive | null) =>
    change(slideId, ({ content }, live) => (content ? changed(live, content.arrangement) : undefined));

  return {
    tapSongStrip: (itemId) => void call(() => playback.tapSongStrip(itemId)),
    seekSongStrip(drawnSec) {
      if (Number.isFinite(drawnSec) && !selectTransitioning(get())) void call(() => playback.seekSong(drawnSec));
    },
    tapSongPad: () => void call(playback.tapSongPad),
    setSongGroup(slideId, groupId, moved) {
      mix(slideId, (live, own) => withGroup(live, own, groupId, moved));
      void moves.send('song', () => playback.setSongGroup(slideId, { groupId, ...moved }));
    },
    setSongStem(slideId, file, moved) {
      mix(slideId, (live, own) => withStem(live, own, file, moved));
      void moves.send('song', () => playback.setSongStem(slideId, { file, ...moved }));
    },
    takeSongMix(slideId, taken) {
      mix(slideId, (live, own) => withMix(live, own, taken));
      void moves.send('song', () => playback.takeSongMix(slideId, taken));
    },
    setSongMaster(slideId, level) {
      mix(slideId, (live, own) => withMaster(live, own, level));
      void moves.send('song', () => playback.setSongMaster(slideId, level));
    },
    setSongFullMixer(slideId, on) {
      change(slideId, (song, live) => {
        const reads = ownFullMixerReads(song);
        return reads === null ? undefined : withFullMixer(live, reads, on);
      });
      void moves.send('song', () => playback.setSongFullMixer(slideId, on));
    },
    setSongLyrics(slideId, choice) {
      change(slideId, ({ display }, live) => withLyrics(live, display, choice));
      void moves.send('song', () => playback.setSongLyrics(slideId, choice));
    },
    setSongCapo(slideId, fret) {
      const content = songOf(slideId)?.content;
      if (content) set({ songCapo: capoOver(fret, content.capoFret) });
      void moves.send('song', () => playback.setSongCapo(slideId, fret));
    },
    resetSongLive(slideId) {
      if (songOf(slideId)) set({ songLive: null, songCapo: null });
      void moves.send('song', () => playback.resetSongLive(slideId));
    },

    setSongControlsOpen: (songControlsOpen) => set({ songControlsOpen }),
    showSongControl(row) {
      set({ songControlsOpen: true, songControlsAsk: { row, count: get().songControlsAsk.count + 1 } });
    },
    openSongEditor() {
      const song = editedSong(get());
      if (song) editSong({ song });
    },
  };
}

/** A saved arrangement that plays on its own is edited itself. Null when there is nothing to edit. */
function editedSong({ songOnAir, currentSlide }: PlaybackState): EditedSong | null {
  if (!songOnAir) return null;
  const { slideId } = songOnAir;
  if (!isStandaloneSongSlideId(slideId)) return { kind: 'slide', slideId };
  const arrangementId = currentSlide?.id === slideId ? currentSlide.song?.content?.sourceId : null;
  return arrangementId ? { kind: 'edit', arrangementId } : null;
}
