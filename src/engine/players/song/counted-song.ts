/*
 * Follows a song by a clock alone, so that a window without its sound still knows the position and
 * notices the end. Play, seek and pause steer the clock and, with it, a watch that looks at the
 * position frame by frame. Controls that need real sound answer null or do nothing.
 */
import type { PlayerContext } from '../protocol';
import { createSongPlanClock } from './plan-clock';
import type { MusicListener, SongMusic } from './song-music';
import { itemsOf, type SongPlay } from './song-play';

/** Goes along with a song that another window sounds: it opens no file and makes no sound. */
export function createCountedSong(
  { eachFrame }: Pick<PlayerContext, 'eachFrame'>,
  first: SongPlay,
  listener: Pick<MusicListener, 'ended'>,
): SongMusic {
  const clock = createSongPlanClock(first.song.download, itemsOf(first));
  clock.setRate(first.rate);
  let play = first;
  let stopWatch: () => void = () => undefined;

  // Drops the earlier watch first, so that a repeated Play or a seek can't report one end twice.
  function watchEnd() {
    stopWatch();
    stopWatch = eachFrame(() => {
      const { planDurationSec, planSec } = clock.position;
      // A plan of length 0 has no end to reach: without this check it would be over on the first
      // frame.
      if (planDurationSec === 0 || planSec < planDurationSec) return true;
      listener.ended();
      return false;
    });
  }

  function pause() {
    clock.pause();
    stopWatch();
  }

  return {
    source: clock,
    abilities: { setRateTrim: clock.setTrim },
    controls: {
      setOrder: ({ items }) => clock.setArrangement(items),
      setPad: clock.setPad,
      // The window that sounds the song answers these.
      tapStrip: () => null,
      tapPad: () => null,
      releasePad: () => undefined,
      leaveCues: () => undefined,
      setCueAudition: () => undefined,
      pad: () => null,
      lock: () => null,
      mix: () => null,
    },
    open: async () => null,
    async play(countInBars) {
      clock.play(countInBars);
      watchEnd();
    },
    pause,
    seek(planSec) {
      clock.seek(planSec);
      // The watch ends itself once it has reported the end, so a seek back from there needs a new
      // one.
      if (clock.isPlaying) watchEnd();
    },
    follow(next) {
      // Of the changes to a play, only the tempo moves the clock.
      if (next.rate !== play.rate) clock.setRate(next.rate);
      play = next;
    },
    takeOwnOrder(items) {
      clock.setArrangement(items);
      return { items, origins: {} };
    },
    close: pause,
  };
}
