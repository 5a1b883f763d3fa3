import { crossTo, fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import type { PitchEngine } from '../../pitch/pitch-engine';
import type { DeckCommand } from '../deck/deck-messages';
import type { SongDeckReport } from '../deck/song-deck';
import type { KeyShiftShortfall } from '../key-shift/key-shift-messages';
import { keyStagesIn } from '../key-shift/key-stages';
import { createPadVoice, type PadVoice } from '../pads/voice/pad-voice';
import { swellIn } from '../pads/voice/swell';
import type { SongOutputLayout } from '../routing/song-output-layout';
import type { CueAudition } from '../song-controls';
import { type BuiltSong, buildSong, type SongBuild } from './built-song';

/**
 * The audio graph of one song: its deck, a gain for each stem, two buses with the key stage behind them, its master, and
 * its place on the device's outputs. It decides nothing: the song engine is its only driver.
 */
export interface SongNodes {
  readonly outputRate: number;
  /** The frame of the output that the graph has got to. */
  readonly currentFrame: number;
  /** By so much what is asked for now may come late: a level moves only then. */
  readonly baseLatencySec: number;
  /** The speed of the deck, as a multiple of the recorded one. */
  readonly rate: number;
  /** By how many output frames everything but the pad is heard later than the deck plays it. */
  readonly keyShiftLatency: number;
  /** How the song lies on the outputs; null on the plain stereo path. */
  readonly laidOut: SongOutputLayout | null;
  /** Why the deck is dead; null while it lives. */
  readonly deckFailure: string | null;
  readonly pad: PadVoice;
  /** One listener, or none. */
  listen(listener: SongNodesListener | null): void;
  /** Lets go of the song before, and then makes the nodes of this one. Settles without them when overtaken. */
  build(song: SongBuild): Promise<void>;
  /** Without a deck, a command is dropped. */
  send(command: DeckCommand): void;
  /** One a stem, in the deck's order. */
  setStemLevels(levels: readonly number[], how?: { readonly easedSec: number }): void;
  setMaster(level: number): void;
  /** How loud the click and the calls are in the band's ears. */
  setMonitorLevel(level: number): void;
  /** Silences the click and the calls, wherever they play. */
  holdCues(held: boolean): void;
  /** Plays the click or the calls to everybody, with the band. */
  setCueAudition(audition: CueAudition): void;
  /** Settles once they are in force, or can't be: then the song goes on as recorded. */
  setKeyTempo(keyOffset: number, tempoPercent: number): Promise<void>;
  /** For a moment of silence: what another key does to the music then starts afresh. */
  realignKeyShift(): void;
  /** Lets the deck be heard; before it starts. */
  openBuses(): void;
  /** Takes the deck's sound away; it may stop once that is over. */
  fadeBuses(seconds: number): void;
  close(): void;
}

export interface SongNodesListener {
  heard(report: SongDeckReport): void;
  /** Another key or tempo can't be had, and the song plays as recorded. */
  keyShiftUnavailable(reason: string): void;
  keyShiftStarved(shortfall: KeyShiftShortfall & GraphFacts): void;
}

interface GraphFacts {
  readonly sampleRate: number;
  readonly channels: number;
  readonly outputs: number;
  readonly baseLatencyMs: number;
}

export interface SongNodesOptions {
  /** Where a song lands that plays in stereo. */
  readonly output: AudioNode;
  /** Where a song lands that has outputs of its own on the device; as `output` when absent. */
  readonly placedOutput?: AudioNode;
  /** How many outputs that reaches; those that the graph itself has open when absent. */
  readonly openOutputs?: () => number;
  readonly pitch: Pick<PitchEngine, 'rubberBandFor'>;
  /** Plays as the music goes into a held Talk pad. */
  readonly swellUrl?: string;
}

/** Wider than this, a song would take too long to render. */
export const WIDEST_LAYOUT = 16;

export function createSongNodes(context: BaseAudioContext, options: SongNodesOptions): SongNodes {
  const { output, placedOutput = output, pitch, swellUrl } = options;
  const { openOutputs = () => context.destination.channelCount } = options;
  const stages = keyStagesIn(context, pitch);
  const pad = createPadVoice(context, output, swellUrl === undefined ? null : swellIn(context, swellUrl));
  const baseLatencySec = context instanceof AudioContext ? context.baseLatency : 0;
  let listener: SongNodesListener | null = null;
  let built: BuiltSong | null = null;
  let builds = 0;
  let master = 1;
  let monitorLevel = 1;
  let cuesHeld = false;
  let audition: CueAudition = { click: false, calls: false };

  function tearDown() {
    builds += 1;
    pad.output(output);
    built?.close();
    built = null;
  }

  function applyCues() {
    // A song whose master is down is off, and so is its click.
    built?.setCueLevel(cuesHeld || master <= 0 ? 0 : monitorLevel);
    built?.setAudition(cuesHeld ? { click: false, calls: false } : audition);
  }

  return {
    pad,
    outputRate: context.sampleRate,
    baseLatencySec,
    get currentFrame() {
      return Math.round(context.currentTime * context.sampleRate);
    },
    get rate() {
      return built?.key.rate ?? 1;
    },
    get keyShiftLatency() {
      return built?.key.latency ?? 0;
    },
    get laidOut() {
      return built?.path.layout ?? null;
    },
    get deckFailure() {
      return built?.deck.failure ?? null;
    },
    listen(next) {
      listener = next;
    },
    async build(song) {
      tearDown();
      const ticket = builds;
      const layout = song.layout && song.layout.channels <= WIDEST_LAYOUT ? song.layout : null;
      const next = await buildSong(context, stages, { ...song, layout }, layout ? placedOutput : output, {
        openOutputs: openOutputs(),
        heard: (report) => listener?.heard(report),
        unavailable: (reason) => listener?.keyShiftUnavailable(reason),
        starved: (shortfall) =>
          listener?.keyShiftStarved({
            ...shortfall,
            sampleRate: context.sampleRate,
            channels: layout?.channels ?? 2,
            outputs: openOutputs(),
            baseLatencyMs: Math.round(baseLatencySec * 1000),
          }),
      });
      if (ticket !== builds) {
        next.close();
        return;
      }
      built = next;
      pad.output(next.path.padInput);
      next.setMaster(master, 0);
      applyCues();
    },
    send: (command) => built?.deck.send(command),
    setStemLevels(levels, how) {
      for (const [stem, gains] of (built?.stems ?? []).entries()) {
        const level = levels[stem] ?? 1;
        for (const { gain } of gains) {
          if (how) crossTo(context, gain, level, how.easedSec);
          else fadeTo(context, gain, level, SOFT_EDGE_SEC);
        }
      }
    },
    setMaster(level) {
      master = level;
      pad.setMaster(level);
      built?.setMaster(level, SOFT_EDGE_SEC);
      applyCues();
    },
    setMonitorLevel(level) {
      monitorLevel = level;
      applyCues();
    },
    holdCues(held) {
      cuesHeld = held;
      applyCues();
    },
    setCueAudition(next) {
      audition = next;
      applyCues();
    },
    setKeyTempo: async (keyOffset, tempoPercent) => built?.key.setKeyTempo(keyOffset, tempoPercent),
    realignKeyShift: () => built?.key.realign(),
    openBuses: () => built?.open(),
    fadeBuses: (seconds) => built?.fade(seconds),
    close() {
      tearDown();
      pad.close();
    },
  };
}
