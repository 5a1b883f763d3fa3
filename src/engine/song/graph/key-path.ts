import { fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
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

  /** Out of use it is taken off, for silence takes its time, too. */
  function setStraight(isUsed: boolean) {
    if (isUsed === isStraight) return;
    isStraight = isUsed;
    for (const bus of [pitched, unpitched]) isUsed ? bus.connect(straight) : bus.disconnect(straight);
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
    setStraight(true);
    fadeTo(context, held.gain, 0, 0);
    fadeTo(context, straight.gain, 0, 0);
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
    pitched.connect(stage.node, 0, 0);
    unpitched.connect(stage.node, 0, 1);
    stage.node.connect(held);
    if (host.isSounding()) {
      // The stage is silent for one hold: until then the music goes straight on.
      const readyInSec = holdFrames / context.sampleRate + START_SLACK_SEC;
      fadeTo(context, straight.gain, 0, SOFT_EDGE_SEC, readyInSec);
      fadeTo(context, held.gain, 1, SOFT_EDGE_SEC, readyInSec);
    } else {
      setStraight(false);
      fadeTo(context, held.gain, 1, 0);
    }
    return stage;
  }

  function giveBack() {
    if (!lent) return;
    pitched.disconnect(lent.node);
    unpitched.disconnect(lent.node);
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
      if (isAsRecorded()) {
        giveBack();
        goStraight(0);
      } else {
        setStraight(false);
        lent.realign();
      }
    },
    close() {
      closed = true;
      giveBack();
      lent = null;
      for (const node of [straight, held]) node.disconnect();
    },
  };
}
