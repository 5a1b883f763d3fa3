/*
 * Plays a song through nodes, an engine and an output made for it, and answers the operator's
 * controls from them. Opening loads the files of the chosen mix; Play settles the mixer and the
 * mix before the engine begins; later changes of the slide come in through follow. These steps
 * share the current play, so follow replaces it before anything is tuned from it. One flag gates
 * the reports, one keeps a late load from opening a closed song, and one lets a pause win over a
 * Play that still waits.
 */
import { reasonOf } from '../../../shared/log';
import type { StripItem } from '../../../shared/playback/song-on-air';
import { liveMix, liveSwitched } from '../../../shared/songs/live/over-slide';
import { sameLiveGroups } from '../../../shared/songs/live/same-live';
import { playedItems } from '../../../shared/songs/lyrics/pages/placed-page';
import { songEndHoldAllowed } from '../../../shared/songs/on-air/end-hold';
import { tempoPercentOf } from '../../../shared/timing/key-tempo';
import type { PitchEngine } from '../../pitch/pitch-engine';
import { pageCueSounds, SWELL_URL } from '../../song/cues/page-cue-sounds';
import { createSongNodes } from '../../song/graph/song-nodes';
import type { CueAudition } from '../../song/song-controls';
import { createStripQueue } from '../../song/strip/strip-queue';
import { createSongEngine } from '../../song/transport/song-engine';
import type { PlayerContext } from '../protocol';
import { createMixSwitch, membersOf } from './mix-switch';
import { NOT_DOWNLOADED, UNPLAYABLE } from './sentences';
import type { MusicListener, SongMusic } from './song-music';
import { createSongOutput } from './song-output';
import { itemsOf, type SongPlay } from './song-play';

/** Sounds a song in this window, on an engine of its own. */
export function createHeardSong(
  context: Pick<PlayerContext, 'audioContext' | 'bus' | 'log'>,
  first: SongPlay,
  pitch: PitchEngine,
  listener: MusicListener,
): SongMusic {
  const { audioContext, bus, log } = context;
  // The engine is made further down, from nodes that need this output, so it is read only when the
  // function is called; a call during construction would throw.
  const output = createSongOutput(context, { level: 1, isSounding: () => engine.isPlaying });
  const nodes = createSongNodes(audioContext, {
    output: output.main,
    placedOutput: output.placed,
    openOutputs: () => bus.openOutputs,
    pitch,
    swellUrl: SWELL_URL,
  });
  const engine = createSongEngine({
    nodes,
    log,
    cueSounds: pageCueSounds,
    ended: listener.ended,
    failed(reason) {
      sayUnplayable(reason);
      listener.failed(UNPLAYABLE);
    },
  });
  const strip = createStripQueue(engine);
  const mixes = createMixSwitch(engine, log);
  let play = first;
  let isOpen = false;
  let isClosed = false;
  /** The last word on it was Play: whatever has been opened by then plays. */
  let isToPlay = false;
  // Kept here as well as in the engine, because a newly opened song has to be given it again.
  let audition: CueAudition = { click: false, calls: false };

  function sayUnplayable(reason: string) {
    isOpen = false;
    log.warn('engine.song.load-failed', { slideId: play.slideId, songId: play.song.download.song.id, reason });
  }

  // The pads are moved only by what their own offset leaves over: with the song at 3 and the pads
  // at 1, by 2.
  function tune() {
    engine.setKeyTempo(play.keyOffset, tempoPercentOf(play.rate));
    engine.transposePads(play.keyOffset - play.padKeyOffset);
  }

  function setPads() {
    engine.setPadFile(play.song.padUrl);
    engine.setTalkPadLevel(play.song.padLevel);
    engine.setEndHold(songEndHoldAllowed(play.transition));
  }

  /** An order may still name a section that an update took out of the song: the engine counts without it. */
  const played = (items: readonly StripItem[]) => playedItems(play.song.download.song, items);

  // Only an explicit false switches the Full mixer off; an arrangement that says nothing has it
  // on.
  const isSwitchedOff = ({ song }: SongPlay) => song.content.arrangement.fullMixer === false;
  /** As the last Play found it: with the Full mixer, the Simple mix makes other levels of the same faders. */
  let fullMixer = !isSwitchedOff(first);

  const mixHeard = ({ song, live }: SongPlay) => liveSwitched(liveMix(song.content.arrangement, live), { fullMixer });

  // Answers null once the song is loaded, otherwise the sentence for the operator. The load is
  // begun first and awaited last, so that key, pads and cues are set while it is under way.
  async function open(): Promise<string | null> {
    const on = mixes.first(play);
    if (!on) return NOT_DOWNLOADED;
    const { download } = play.song;
    const loading = engine.load({
      song: download.song,
      items: played(itemsOf(play)),
      mix: mixHeard(play),
      on,
      open: membersOf(download),
    });
    // The engine has forgotten the song before, and takes these for the one that it opens.
    tune();
    setPads();
    engine.setCueAudition(audition);
    try {
      await loading;
    } catch (failure) {
      // A load that fails after the close is not logged.
      if (!isClosed) sayUnplayable(reasonOf(failure));
      return UNPLAYABLE;
    }
    // If the song was closed during the load, it stays shut and its reports go on answering null.
    isOpen = !isClosed;
    return null;
  }

  function pause() {
    isToPlay = false;
    engine.pause();
  }

  const controls: SongMusic['controls'] = {
    tapStrip: (itemId) => strip.tap(itemId, played(itemsOf(play))),
    tapPad: () => strip.tapPad(played(itemsOf(play)), play.song.padUrl),
    setOrder: (order) => strip.take({ ...order, items: played(order.items) }),
    // This window decides on its pads by itself.
    setPad: () => undefined,
    releasePad: engine.releasePad,
    leaveCues: engine.leaveCues,
    setCueAudition(next) {
      audition = next;
      engine.setCueAudition(next);
    },
    pad: whileOpen(() => ({
      afterItemId: engine.padAfterItemId,
      holding: engine.isHoldingPad,
      asked: engine.isPadAsked,
      next: strip.padIsNext,
      played: engine.playedPadAfterIds,
      returning: engine.padReturn,
    })),
    lock: whileOpen(() => (engine.fixedItemCount > 0 ? strip.liveLock(itemsOf(play)) : null)),
    mix: whileOpen(() => ({ heard: engine.mix, onPlay: mixes.onPlay(play) })),
  };

  // Checks at each call, not when the controls are built, so one report turns from null to its
  // value as the song opens, and back after a failure or the close.
  function whileOpen<Report>(read: () => Report): () => Report | null {
    return () => (isOpen ? read() : null);
  }

  return {
    source: engine,
    abilities: {
      levelFader: () => output.fader,
      setPlacement: ({ main }) => output.setPlacement(main),
      setRouting: engine.setRouting,
    },
    controls,
    open,
    async play(countInBars) {
      isToPlay = true;
      // One flag says on and the other says off, so they are equal just when the mixer has changed
      // since the last Play: both true means that it was on and is now switched off. While the
      // engine plays, the change waits for a later Play.
      if (fullMixer === isSwitchedOff(play) && !engine.isPlaying) {
        fullMixer = !fullMixer;
        engine.setMix(mixHeard(play));
      }
      const switching = mixes.open(play);
      if (switching) {
        await switching;
        // The song has been opened anew.
        engine.setCueAudition(audition);
      }
      // A pause during the wait above has cleared the flag, and the song then stays silent.
      if (isToPlay) engine.play(countInBars);
    },
    pause,
    seek: engine.seek,
    // Compares the new play with the one before and passes on only what differs. Songs,
    // transitions and arrangements are compared by identity, so an equal copy counts as a change;
    // the live groups go through a comparison of their own.
    follow(next, how) {
      const before = play;
      play = next;
      const isSameKey = next.keyOffset === before.keyOffset && next.padKeyOffset === before.padKeyOffset;
      if (!isSameKey || next.rate !== before.rate) tune();
      if (next.song !== before.song || next.transition !== before.transition) setPads();
      const isSameMix =
        next.song.content.arrangement === before.song.content.arrangement && sameLiveGroups(next.live, before.live);
      // Set again, a mix that is still easing in would jump.
      if (!isSameMix) engine.setMix(mixHeard(next), how);
    },
    takeOwnOrder: (saved) => strip.takeOwnOrder(played(saved)),
    // The flags are set before the pause, so a load that ends later finds the song closed. The
    // engine's dispose is handed to the output rather than called here.
    close() {
      isClosed = true;
      isOpen = false;
      pause();
      output.close(engine.dispose);
    },
  };
}
