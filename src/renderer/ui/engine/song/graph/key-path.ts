import { fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import { type KeyShiftShortfall, keyShiftLatency } from '../key-shift/key-shift-messages';
import type { KeyStages, LentStage } from '../key-shift/key-stages';
import type { PathEnds } from '../routing/song-path';
import { keyTempoTuning } from './key-tempo-tuning';

/** The way of a song's two buses: straight on, or through a key stage while the song has another key or tempo. */
export interface KeyPath {
  /** The speed of the deck, as a multiple of the recorded one. */
  readonly rate: number;
  /** By how many output frames every sound is held back. */
  readonly latency: number;
  /** Settles once they are in force, or can't be: then the song goes on as recorded. */
  setKeyTempo(keyOffset: number, tempoPercent: number): Promise<void>;
  /** For a moment of silence: what then sounds is level again, or goes straight on as recorded. */
  realign(): void;
  close(): void;
}

export interface KeyPathHost {
  isSounding(): boolean;
  setRate(rate: number): void;
  /** There is no stage, or it has died. */
  unavailable(reason: string): void;
  starved(shortfall: KeyShiftShortfall): void;
}

/** So much later than the stage's first sound may the way out of it open: the stage hears of its start from the page. */
const START_SLACK_SEC = 0.02;

/** `to` takes both buses, `channels` wide. */
export function createKeyPath(
  context: BaseAudioContext,
  stages: KeyStages,
  { buses, to, channels }: { buses: PathEnds['buses']; to: AudioNode; channels: number },
  host: KeyPathHost,
): KeyPath {
  const straight = new GainNode(context);
  const held = new GainNode(context, { gain: 0 });
  for (const bus of [buses.pitched, buses.unpitched]) bus.connect(straight);
  straight.connect(to);
  held.connect(to);

  const holdFrames = keyShiftLatency(context.sampleRate);
  let wanted = keyTempoTuning(0, 0);
  let rate = 1;
  let lent: LentStage | null = null;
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

  function isAsRecorded(): boolean {
    return wanted.rate === 1 && wanted.pitchScale === 1;
  }

  function setRate(next: number) {
    if (next === rate) return;
    rate = next;
    host.setRate(next);
  }

  function goStraight(edgeSec: number) {
    lent = null;
    fadeTo(context, held.gain, 0, 0);
    fadeTo(context, straight.gain, 1, edgeSec);
    setRate(1);
  }

  function borrow(): LentStage | null {
    const stage = stages.lend(channels, {
      failed(reason) {
        goStraight(SOFT_EDGE_SEC);
        host.unavailable(reason);
      },
      starved: host.starved,
    });
    if (!stage) return null;
    buses.pitched.connect(stage.node, 0, 0);
    buses.unpitched.connect(stage.node, 0, 1);
    stage.node.connect(held);
    const sounds = host.isSounding();
    fadeTo(context, straight.gain, 0, sounds ? SOFT_EDGE_SEC : 0);
    // The stage is silent for one hold.
    if (sounds) fadeTo(context, held.gain, 1, SOFT_EDGE_SEC, holdFrames / context.sampleRate + START_SLACK_SEC);
    else fadeTo(context, held.gain, 1, 0);
    return stage;
  }

  function giveBack() {
    if (!lent) return;
    buses.pitched.disconnect(lent.node);
    buses.unpitched.disconnect(lent.node);
    lent.giveBack();
  }

  return {
    get rate() {
      return rate;
    },
    get latency() {
      return lent ? holdFrames : 0;
    },
    async setKeyTempo(keyOffset, tempoPercent) {
      wanted = keyTempoTuning(keyOffset, tempoPercent);
      while (!lent) {
        if (closed || isAsRecorded()) return;
        lent = borrow();
        if (!lent && !(await prepare())) return;
      }
      lent.tune(wanted);
      setRate(wanted.rate);
    },
    realign() {
      if (!lent) return;
      if (!isAsRecorded()) {
        lent.realign();
        return;
      }
      giveBack();
      goStraight(0);
    },
    close() {
      closed = true;
      giveBack();
      lent = null;
      for (const node of [straight, held]) node.disconnect();
    },
  };
}
