/*
 * Joins the parts that deal with the playing song into one object for the session, the channels
 * and the other features. What a play has come to lives in the session's live record, which is
 * read afresh at each call; this closure itself keeps only the count to return to when a crossfade
 * is called off. Saves and arrivals hold state of their own, which is dropped together with that
 * count when a play ends.
 */
import { isStandaloneSongSlideId } from '../../../../shared/songs/slide/unstored-slide-ids';
import type { SongControls } from '../../channels/ports';
import type { SessionInView, SongOnAir } from '../../session/ports/features';
import { NO_SONG_ON_AIR, type SongOnAirRecord } from '../../session/state/live-session';
import type { SongChanges } from '../playback-features';
import { createArrivals } from './arrivals';
import { createEngineReports } from './engine-reports';
import { createLiveControls } from './live-controls';
import { createSaves, type SavePorts } from './saves';
import { changeRecord, songInPlay } from './song-in-play';
import { slideLengthSec } from './song-length';

export type SongOnAirPorts = SavePorts;

/**
 * The multitrack song that plays now: what its engine tells of it, what the operator changes of it, and what is saved or
 * downloaded meanwhile. Nothing of one play reaches the next, not of the same slide either, but what is stored.
 */
export function createSongOnAir(ports: SongOnAirPorts): SongOnAir & SongControls & SongChanges {
  const { session } = ports;
  const saves = createSaves(ports);
  const arrivals = createArrivals(ports);
  // The engine may still order items that a save has taken out, so its reports are given the
  // replaced items too.
  const { takeOrder, takePad, takeLock, takeMix } = createEngineReports({
    ...ports,
    replacedItems: saves.replacedItems,
  });
  /** The count in force when a counted crossfade began. */
  let countBeforeFade: SongOnAirRecord['countIn'] = null;

  function forgetPlay(): void {
    saves.forget();
    arrivals.forget();
    countBeforeFade = null;
  }

  return {
    ...createLiveControls(session),
    takeOrder,
    takePad,
    takeLock,
    takeMix,
    takeSave(...save) {
      // Taken before the save, so that the answer names just the keys that this save has made
      // missing.
      const before = arrivals.missingPadKeys();
      saves.takeSave(...save);
      return arrivals.missingPadKeys().filter((key) => !before.includes(key));
    },
    takeFullMixer: saves.takeFullMixer,
    takeMixes: arrivals.takeMixes,
    padLanded: arrivals.padLanded,
    missingPadKeys: arrivals.missingPadKeys,

    isOnAir: (slideId) => isSongOnAir(session.live(), slideId),
    inService(slideId) {
      const live = session.live();
      return live?.tag === 'playlist' && isSongOnAir(live, slideId);
    },
    standaloneFollowing(arrangementId) {
      const playing = songInPlay(session);
      const follows = playing?.content.sourceId === arrangementId && isStandaloneSongSlideId(playing.slide.id);
      return follows ? playing.slide.id : null;
    },

    lengthOf: (slide, fileDurationSec) =>
      slideLengthSec(slide, fileDurationSec, session.live()?.song ?? NO_SONG_ON_AIR),
    leaving() {
      // Both get their turn at leaving before the play is forgotten, since forgetting drops what
      // they hold.
      saves.leaving();
      arrivals.leaving();
      forgetPlay();
      session.changeSong(NO_SONG_ON_AIR);
    },
    ended: forgetPlay,

    countIn(slideId, bars) {
      changeRecord(session, { countIn: slideId !== null && bars > 0 ? { slideId, bars } : null });
    },
    countFade(slideId, bars) {
      // A crossfade without a count leaves the present count alone, and the one to go back to as
      // well.
      if (bars === 0) return;
      countBeforeFade = session.live()?.song.countIn ?? null;
      changeRecord(session, { countIn: { slideId, bars } });
    },
    fadeCalledOff: () => changeRecord(session, { countIn: countBeforeFade }),
    releasePad() {
      // True keeps the session on this slide: Next has let the pad go instead of moving on.
      const isHolding = session.live()?.song.pad?.holding === true;
      if (isHolding) session.push('playback:song-pad-release', {});
      return isHolding;
    },
  };
}

function isSongOnAir(live: SessionInView | null, slideId: string): boolean {
  const slide = live?.slides[live.currentIndex];
  return slide?.id === slideId && slide.song !== undefined;
}
