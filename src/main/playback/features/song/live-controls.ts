import type { SongLive } from '../../../../shared/playback/song-on-air';
import {
  capoOver,
  withFullMixer,
  withGroup,
  withLyrics,
  withMaster,
  withMix,
  withStem,
} from '../../../../shared/songs/live/changes';
import {
  readLyricDisplayChoice,
  readSongLiveFullMixer,
  readSongLiveGroup,
  readSongLiveMaster,
  readSongLiveMix,
  readSongLiveStem,
} from '../../../../shared/songs/live/read-changes';
import { readCapoFret } from '../../../../shared/songs/lyrics/lyric-display';
import { ownFullMixerReads } from '../../../../shared/songs/mix/full-mixer';
import type { SongControls } from '../../channels/ports';
import type { SessionForFeatures } from '../../session/ports/features';
import { mediaElapsedOf } from '../../timing/time-source';
import { changeRecord, type SongInPlay, songInPlay } from './song-in-play';

/**
 * What the operator changes of the song for this play: it never reaches the slide. Taps are the engine's to decide, which
 * sounds the song. What isn't meant for the song on air, or can't be read, does nothing.
 */
export type LiveControls = Pick<
  SongControls,
  | 'tapStrip'
  | 'tapPad'
  | 'seekDrawn'
  | 'setGroup'
  | 'setStem'
  | 'takeStartingMix'
  | 'setMaster'
  | 'setFullMixer'
  | 'setLyrics'
  | 'setCapo'
  | 'resetLive'
>;

export function createLiveControls(session: SessionForFeatures): LiveControls {
  /** A song that isn't on this computer has nothing to set. */
  function playable(slideId: string): SongInPlay | null {
    const playing = songInPlay(session);
    return playing?.slide.id === slideId && playing.song.download ? playing : null;
  }

  /** A control that reads what is sent, and answers this play's next record; `undefined` leaves it as it is. */
  const control =
    <Change>(
      read: (sent: unknown) => Change | null,
      next: (playing: SongInPlay, change: Change) => SongLive | null | undefined,
    ) =>
    (slideId: string, sent: unknown) => {
      const playing = playable(slideId);
      const change = playing && read(sent);
      const live = playing && change !== null ? next(playing, change) : undefined;
      if (live === undefined) return;
      changeRecord(session, { live });
      session.broadcast();
    };

  return {
    tapStrip(itemId) {
      if (songInPlay(session)) session.push('playback:song-strip-tap', { itemId });
    },
    tapPad() {
      if (songInPlay(session)?.song.padUrl) session.push('playback:song-pad-tap', {});
    },
    seekDrawn(drawnSec) {
      const playing = songInPlay(session);
      if (!playing || playing.live.crossfade || !Number.isFinite(drawnSec)) return;
      const { slide, content, record } = playing;
      if (record.order) {
        changeRecord(session, { order: null });
        const order = { items: content.arrangement.items, origins: {} };
        session.push('playback:song-own-order', { slideId: slide.id, order });
        session.retime();
      }
      session.seek(mediaElapsedOf(slide, drawnSec));
    },

    setGroup: control(readSongLiveGroup, ({ record, content }, { groupId, change }) =>
      withGroup(record.live, content.arrangement, groupId, change),
    ),
    setStem: control(readSongLiveStem, ({ record, content }, { file, change }) =>
      withStem(record.live, content.arrangement, file, change),
    ),
    setMaster: control(readSongLiveMaster, ({ record, content }, level) =>
      withMaster(record.live, content.arrangement, level),
    ),
    setFullMixer: control(readSongLiveFullMixer, ({ record, song }, on) => {
      const reads = ownFullMixerReads(song);
      return reads === null ? undefined : withFullMixer(record.live, reads, on);
    }),
    setLyrics: control(readLyricDisplayChoice, ({ record, song }, choice) =>
      withLyrics(record.live, song.display, choice),
    ),
    takeStartingMix: control(readSongLiveMix, ({ slide, record, content }, mix) => {
      const live = withMix(record.live, content.arrangement, mix);
      // The windows ease into a whole mix; the state that follows would set it at once.
      session.push('playback:song-mix-taken', { slideId: slide.id, live, capo: record.capo });
      return live;
    }),
    setCapo(slideId, fret) {
      const playing = playable(slideId);
      if (!playing || typeof fret !== 'number' || readCapoFret(fret) !== fret) return;
      changeRecord(session, { capo: capoOver(fret, playing.content.capoFret) });
      session.broadcast();
    },
    resetLive(slideId) {
      const record = playable(slideId)?.record;
      if (!record || (record.live === null && record.capo === null)) return;
      changeRecord(session, { live: null, capo: null });
      session.broadcast();
    },
  };
}
