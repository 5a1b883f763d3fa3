/*
 * Joins a song's sound, or the clock that stands in for it, to its lyrics behind one player. What
 * is to be played is held in `play`; a change of key, rate, content or pad replaces it through
 * `change`, which tells the music first and then the words. `prepare` opens the music, and a start
 * waits on that same promise, so start, pause and seek may come while it is still opening.
 * Teardown is final: nothing takes `phase` out of 'closed'.
 */
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { sameStripOrder } from '../../../shared/songs/strip/strip-order';
import { rateOf } from '../../../shared/timing/media-time';
import { sameList } from '../../../shared/values/lists/same-list';
import type { PitchEngine } from '../../pitch/pitch-engine';
import type { LiveChange, SongControls } from '../../song/song-controls';
import { createPlayerEmitter } from '../emitter';
import type { PlayerContext, SlidePlayer } from '../protocol';
import { createAbsentSongPlayer } from './absent-song-player';
import { createCountedSong } from './counted-song';
import { createHeardSong } from './heard-song';
import { itemsOf, type PlayableSong, type SongPlay, songPlayOf } from './song-play';
import { createSongWords } from './song-words';

/**
 * Plays a multitrack song with its words. A muted window opens no file: there a clock keeps time with the window that is
 * heard, and the words follow that.
 */
export function createSongPlayer(context: PlayerContext, slide: PreparedSlide, pitchEngine: PitchEngine): SlidePlayer {
  const first = songPlayOf(slide);
  if (!first) return createAbsentSongPlayer(slide.song?.durationSec);

  const emitter = createPlayerEmitter();
  const listener = {
    ended: () => emitter.emit('ended'),
    failed(sentence: string) {
      // `failure` is declared further down, so the listener must not be called while the music is
      // still being created.
      failure = sentence;
      emitter.emit('error', sentence);
    },
  };
  const music = context.host.muted
    ? createCountedSong(context, first, listener)
    : createHeardSong(context, first, pitchEngine, listener);
  const { source } = music;
  const words = createSongWords(context, source);
  let play = first;
  let opening: Promise<void> | null = null;
  let phase: 'opening' | 'open' | 'closed' = 'opening';
  let failure: string | null = null;
  let countInBars = 0;
  /** The song has been started or moved since it was last stopped: where it is means something. */
  let isPlaced = false;
  /** The last word on it, also while it still opens. */
  let isToPlay = false;

  async function open() {
    failure = await music.open();
    // A teardown may come during the wait; showing words after it would put a new layer into a
    // slot that has been left.
    if (phase === 'closed' || failure !== null) return;
    phase = 'open';
    words.show(play);
  }

  function change(next: SongPlay, how?: LiveChange) {
    play = next;
    music.follow(next, how);
    // While the song opens, only `play` is kept; `open` then shows the latest one.
    if (phase === 'open') words.show(next);
  }

  function changeSong(changes: Partial<PlayableSong>) {
    change({ ...play, song: { ...play.song, ...changes } });
  }

  async function start() {
    isToPlay = true;
    isPlaced = true;
    words.pin(null);
    words.follow();
    await opening;
    // A pause, stop or teardown during the wait has cleared `isToPlay`, so a late opening cannot
    // set the song playing.
    if (isToPlay && failure === null) await music.play(countInBars);
  }

  function moveTo(planSec: number) {
    isPlaced = true;
    music.seek(planSec);
    words.draw();
  }

  function pause() {
    isToPlay = false;
    music.pause();
  }

  function stop() {
    pause();
    isPlaced = false;
    words.rest();
  }

  const song: SongControls = {
    ...music.controls,
    setOrder(order) {
      // Told again, an order must not take back what a tap has made of it since.
      if (!sameList(order.items, source.arrangement, (a, b) => a.id === b.id)) music.controls.setOrder(order);
    },
    setLive: (live, capo, how) => change({ ...play, live, capo }, how),
    setCountIn(bars) {
      // Read only when the music is next told to play; a song already playing is not touched.
      countInBars = bars;
    },
    restOnPage(planSec, page) {
      // The page is pinned after the move, whereas `seek` and `start` let go of a pinned page
      // first.
      moveTo(planSec);
      words.pin(page);
    },
    countInBeat: () => source.countInBeat,
    heardPlanSec: () => (isPlaced ? source.heardPlanSec : null),
    applyContent(saved) {
      // The song goes on from the files that it has opened.
      const next = songPlayOf(saved, play.song.download);
      if (!next) return null;
      // Must be read before `change`, which replaces `play`.
      const before = itemsOf(play);
      const items = itemsOf(next);
      // Whether it ends what was changed for this play, the session says next.
      change({ ...next, live: play.live, capo: play.capo });
      if (sameStripOrder(items, before)) return null;
      // Null tells the caller that the saved order now holds; otherwise it gets the order that the
      // music kept instead.
      const order = music.takeOwnOrder(items);
      words.draw();
      return sameStripOrder(order.items, items) ? null : order;
    },
    takeMixes(packageFileId, mixes) {
      const { download } = play.song;
      // Mixes of another package file are passed over.
      if (download.fileId === packageFileId) changeSong({ download: { ...download, mixes } });
    },
    takePad: (padUrl) => changeSong({ padUrl }),
  };

  return {
    ...music.abilities,
    async prepare() {
      opening = open();
      await opening;
    },
    async preload() {
      await opening;
    },
    async start(atSec) {
      if (atSec !== undefined) moveTo(atSec);
      await start();
      // A failed opening is told again at each such start; `resume` does not repeat it.
      if (failure !== null) emitter.emit('error', failure);
    },
    pause,
    resume: () => void start(),
    async seek(toSec) {
      words.pin(null);
      moveTo(toSec);
    },
    stop,
    teardown() {
      // Set before the rest, so that an opening still under way shows no words.
      phase = 'closed';
      stop();
      words.close();
      music.close();
      emitter.clear();
    },
    time() {
      const { planSec: currentSec, planDurationSec } = source.position;
      // A plan length of 0 is told as endless, so that the song does not seem to be over at once.
      return { kind: 'plan', currentSec, durationSec: planDurationSec || Number.POSITIVE_INFINITY };
    },
    on: emitter.on,
    // Key and rate go in one change, so the music follows once and the words are drawn anew at
    // most once.
    applyLiveKeyTempo: (keyOffset, rate) => change({ ...play, keyOffset, rate: rateOf({ playbackRate: rate }) }),
    setPlaybackRate: (rate) => change({ ...play, rate: rateOf({ playbackRate: rate }) }),
    setLyricKey: (keyOffset) => change({ ...play, keyOffset }),
    setTalkPadLevel: (padLevel) => changeSong({ padLevel }),
    song,
  };
}
