import { fadeLeadSec, fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import { type KeyShiftShortfall, keyShiftLatency } from '../key-shift/key-shift-messages';
import type { KeyStages, LentStage } from '../key-shift/key-stages';
import type { SongPath } from '../routing/song-path';
import { keyTempoTuning } from './key-tempo-tuning';

/** The way of a song's two buses: straight on, or through a key stage while the song has another key or tempo. */
export interface KeyPath {
  /** The speed of the deck, as a multiple of the recorded one. */
  readonly rate: number;
  /** By how many output frames every sound is held back. */
  readonly latency: number;
  /** Settles once they are on their way to be heard, or can't be: then the song goes on as recorded. */
  setKeyTempo(keyOffset: number, tempoPercent: number): Promise<void>;
  /** For a moment of silence: what then sounds is level again, or goes straight on as recorded. */
  realign(): void;
  close(): void;
}

export interface KeyPathHost {
  isSounding(): boolean;
  setRate(rate: number, fromFrame: number): void;
  /** There is no stage, or it has died. */
  unavailable(reason: string): void;
  starved(shortfall: KeyShiftShortfall): void;
}

/**
 * The key stage on a song's way. It is silent for as long as it holds every sound back: while it arrives, the music still
 * goes straight on, as fast as it was recorded.
 */
type Stage =
  | { readonly is: 'none' }
  | { readonly is: 'arriving'; readonly lent: LentStage; readonly heardFromFrame: number }
  | { readonly is: 'heard'; readonly lent: LentStage };

const NONE: Stage = { is: 'none' };

/** What the page says has reached every part of the audio thread by then. */
const TOLD_SEC = 0.02;
const AT_ONCE = 0;

export function createKeyPath(
  context: BaseAudioContext,
  stages: KeyStages,
  path: Pick<SongPath, 'layout' | 'buses' | 'connectBuses'>,
  host: KeyPathHost,
): KeyPath {
  const { pitched, unpitched } = path.buses;
  const channels = path.layout?.channels ?? 2;
  const straight = new GainNode(context);
  const held = new GainNode(context, { gain: 0 });
  for (const way of [straight, held]) path.connectBuses(way);
  let isStraight = false;
  setStraight(true);

  const holdFrames = keyShiftLatency(context.sampleRate);
  let wanted = { keyOffset: 0, tempoPercent: 0 };
  let rate = 1;
  let stage = NONE;
  let preparing: Promise<boolean> | null = null;
  let closed = false;
  // The first change of key is then heard at once.
  void prepare();

  /** Answers whether a stage can be had. */
  function prepare(): Promise<boolean> {
    preparing ??= stages.ready(channels).then((reason) => {
      preparing = null;
      if (reason !== null && !closed) host.unavailable(reason);
      return reason === null;
    });
    return preparing;
  }

  function frameIn(seconds: number): number {
    return Math.round((context.currentTime + fadeLeadSec(context) + seconds) * context.sampleRate);
  }

  function stageNow(): Stage {
    if (stage.is === 'arriving' && frameIn(0) >= stage.heardFromFrame) stage = { is: 'heard', lent: stage.lent };
    return stage;
  }

  /** Out of use it is taken off, for silence takes its time, too. */
  function setStraight(isUsed: boolean) {
    if (isUsed === isStraight) return;
    isStraight = isUsed;
    for (const bus of [pitched, unpitched]) isUsed ? bus.connect(straight) : bus.disconnect(straight);
  }

  function isAsRecorded(): boolean {
    return wanted.keyOffset === 0 && wanted.tempoPercent === 0;
  }

  /** The one way to another speed or pitch: the deck and the key stage turn on the same frame. */
  function play(keyOffset: number, tempoPercent: number, fromFrame: number) {
    const tuning = keyTempoTuning(keyOffset, tempoPercent);
    if (stage.is !== 'none') stage.lent.tune(tuning, fromFrame);
    if (tuning.rate !== rate) host.setRate(tuning.rate, fromFrame);
    rate = tuning.rate;
  }

  function goStraight(edgeSec: number) {
    stage = NONE;
    setStraight(true);
    fadeTo(context, held.gain, 0, 0);
    fadeTo(context, straight.gain, 0, 0);
    fadeTo(context, straight.gain, 1, edgeSec);
    play(0, 0, AT_ONCE);
  }

  function goHeld(lent: LentStage) {
    stage = { is: 'heard', lent };
    setStraight(false);
    fadeTo(context, held.gain, 1, 0);
  }

  /** Puts a stage on the way; false when none lies ready. */
  function enter(): boolean {
    const lent = stages.lend(channels, {
      failed(reason) {
        goStraight(SOFT_EDGE_SEC);
        host.unavailable(reason);
      },
      starved: host.starved,
    });
    if (!lent) return false;
    pitched.connect(lent.node, 0, 0);
    unpitched.connect(lent.node, 0, 1);
    lent.node.connect(held);
    if (host.isSounding()) arrive(lent);
    else goHeld(lent);
    return true;
  }

  function arrive(lent: LentStage) {
    const readyInSec = holdFrames / context.sampleRate + TOLD_SEC;
    fadeTo(context, straight.gain, 0, SOFT_EDGE_SEC, readyInSec);
    fadeTo(context, held.gain, 1, SOFT_EDGE_SEC, readyInSec);
    stage = { is: 'arriving', lent, heardFromFrame: frameIn(readyInSec + SOFT_EDGE_SEC) };
    play(wanted.keyOffset, 0, AT_ONCE);
  }

  function giveBack() {
    if (stage.is === 'none') return;
    pitched.disconnect(stage.lent.node);
    unpitched.disconnect(stage.lent.node);
    stage.lent.giveBack();
    stage = NONE;
  }

  return {
    get rate() {
      return rate;
    },
    get latency() {
      return stageNow().is === 'heard' ? holdFrames : 0;
    },
    async setKeyTempo(keyOffset, tempoPercent) {
      wanted = { keyOffset, tempoPercent };
      while (stage.is === 'none') {
        if (closed || isAsRecorded()) return;
        if (!enter() && !(await prepare())) return;
      }
      const now = stageNow();
      const inForceFrom = now.is === 'arriving' ? now.heardFromFrame : frameIn(TOLD_SEC);
      play(wanted.keyOffset, wanted.tempoPercent, host.isSounding() ? inForceFrom : AT_ONCE);
    },
    realign() {
      if (stage.is === 'none') return;
      if (isAsRecorded()) {
        giveBack();
        goStraight(0);
      } else {
        goHeld(stage.lent);
        stage.lent.realign();
        play(wanted.keyOffset, wanted.tempoPercent, AT_ONCE);
      }
    },
    close() {
      closed = true;
      giveBack();
      for (const node of [straight, held]) node.disconnect();
    },
  };
}
